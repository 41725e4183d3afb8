/*
 * Checks how mission lists are parsed, which missions are locked, what a new pilot starts with and
 * what happens without a file. The tests steer LoadMissionList through the globals pilot and
 * selection, which hold the career and the play mode. The fixture clears both after each test, so
 * that none sees another's pilot.
 */
#include "frontend/shared/mission_lists.h"

#include <gmock/gmock.h>

#include "frontend/front_test.h"
#include "frontend/shared/selection.h"
#include "profile/pilot_files.h"
#include "support/built_data.h"

using testing::ElementsAre;

namespace {

class MissionLists : public FrontTest {
protected:
    ~MissionLists() override
    {
        ClearPilot();
        selection = {};
    }

    static std::vector<std::string> Describe(const std::vector<MissionListEntry>& list)
    {
        std::vector<std::string> lines;
        for (const auto& [file, title, section, id, locked] : list)
            lines.push_back(std::to_string(id) + (locked ? " locked " : " ") + file + '|' + title +
                            '|' + section);
        return lines;
    }
};

TEST_F(MissionLists, HoldWhatTheirFilesSay)
{
    const FreshHome home;
    // An id, a file and a title make an entry. A line with slashes is a comment before an id but a
    // file name after it, and a bracketed line is a title after a file, else a section. Names come
    // out in lower case, the marks * and & lock the mission, and 9 is dropped for want of a title.
    home.Put("home/train/tovan.lst", R"(// A comment
1
// Quay.ZUN
[No section]
[Harbour]
7 and more
* 3 7 4Far Out.ZUN
Far Out (solo) (twice)
8
& M12.zun
(Never)
9
4cut.zun
)");
    const auto list = LoadMissionList(GameType::Training);
    EXPECT_THAT(Describe(list), ElementsAre("1 // quay.zun|[No section]|",
                                            "7 locked 4far out.zun|Far Out (solo) (twice)|Harbour",
                                            "8 locked m12.zun|(Never)|Harbour"));
    // Just the last parenthesis goes, and the space before it stays; a title that is nothing else
    // is shown whole.
    EXPECT_EQ(GetShownTitle(list[1]), "Far Out (solo) ");
    EXPECT_EQ(GetShownTitle(list[2]), "(Never)");
}

TEST_F(MissionLists, UnlockWhatTheCareerHasReached)
{
    enum { kSecondMember = 12 };
    // Loads the list anew for each case. A mission that isn't listed counts as locked, so the
    // EXPECT_FALSE lines also prove that 12 is there.
    const auto is_locked = [](PlayMode mode, Faction::Code career) {
        selection.play_mode = mode;
        pilot.career_faction = career;
        for (const MissionListEntry& mission : LoadMissionList(GameType::Training))
            if (mission.id == kSecondMember) return mission.locked;
        return true;
    };
    EXPECT_TRUE(is_locked(PlayMode::Solo, Faction::Tovan));

    pilot.careers[Faction::Tovan].solo_members[kSecondMember].campaign_id = 1;
    EXPECT_FALSE(is_locked(PlayMode::Solo, Faction::Tovan));
    EXPECT_TRUE(is_locked(PlayMode::Host, Faction::Tovan));

    pilot.careers[Faction::Kelmarin].network_members[kSecondMember].campaign_id = 1;
    EXPECT_FALSE(is_locked(PlayMode::Host, Faction::Tovan)) << "one career is enough for all";
}

TEST_F(MissionLists, GiveNewPilotsTheirFirstMissions)
{
    const BuiltDataHome home;
    for (const char* list : {"mission", "tovan"})
        home.Put("home/train/" + std::string(list) + ".lst", "1\na.zun\nA\n");
    // Kelmarin's lists begin with 3 and 4 and Tovan's with 1, so the pair (3, 4) in career 1 shows
    // which lists it came from.
    home.Put("home/train/kelmarin.lst", "3\na.zun\nA\n");
    home.Put("home/combat/tovan.lst", "1\na.zun\nA\n2\nb.zun\nB\n3\nc.zun\nC\n");
    home.Put("home/combat/kelmarin.lst", "4\na.zun\nA\n");
    ASSERT_TRUE(CreatePilot("Issa"));
    const auto get_saved = [](std::size_t career) {
        const auto& saved = pilot.careers[career].selection.mission_id;
        return std::pair(saved[GameType::Training], saved[GameType::Combat]);
    };
    EXPECT_EQ(pilot.selection.mission_id[GameType::Training], 1);
    EXPECT_EQ(pilot.selection.mission_id[GameType::Combat], 3);
    EXPECT_EQ(get_saved(0), std::pair(1, 1));
    EXPECT_EQ(get_saved(1), std::pair(3, 4));
    EXPECT_EQ(get_saved(2), std::pair(1, 0));
}

TEST_F(MissionLists, AskForAMissingFile)
{
    const FreshHome home;
    // Queued beforehand, since the question comes up inside LoadMissionList, which has to be
    // answered before it returns.
    After(500, MakeKey(kEnter));
    After(900, MakeKey(kEscape));
    EXPECT_TRUE(LoadMissionList(GameType::Melee).empty());
}

}  // namespace
