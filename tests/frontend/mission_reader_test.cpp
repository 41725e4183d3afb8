/*
 * Selects missions and checks what the reader leaves in the global selection: a fault, or a
 * description with either a mission and its teams or the members of a sequence. Lists and damaged
 * files are put in the home before Select is called, which replaces the earlier result.
 */
#include "frontend/game/setup/mission_reader.h"

#include <gmock/gmock.h>

#include "base/text_table.h"
#include "game_test.h"

using testing::EndsWith;

namespace {

class MissionReader : public GameTest {
protected:
    MissionReader() { LoadFrontTexts("fronttxt.txt"); }

    // A mission that the game comes with, in another version or cut short.
    std::string Spoil(std::size_t size, char version) const
    {
        const auto bytes = platform::ReadFile("train\\2loosecorks.zun");
        std::string file(bytes->begin(), bytes->end());
        // The version is the first byte. The reader accepts 14, so the short file in the test
        // below fails for its length and not for its version.
        file[0] = version;
        return file.substr(0, size);
    }
};

TEST_F(MissionReader, ReadsWhateverCanBeChosen)
{
    for (const Faction::Code career : {Faction::Tovan, Faction::Kelmarin}) {
        pilot.career_faction = career;
        for (int type = GameType::Training; type <= GameType::Campaign; ++type) {
            for (const MissionListEntry& mission : LoadMissionList(type)) {
                Select(static_cast<GameType::Code>(type), mission.id);
                EXPECT_EQ(selection.fault, "");
                EXPECT_NE(selection.description, "") << mission.file;
                // Exactly one holds: a mission has teams and no members, a sequence has members
                // and no teams.
                EXPECT_NE(selection.teams == 0, selection.members.empty()) << mission.file;
            }
        }
    }
}

TEST_F(MissionReader, SaysWhatIsWrongAndHoldsNothingOfIt)
{
    // c.zun is listed but never written, and 4 isn't listed, which gives the last two faults.
    home.Put("home/train/tovan.lst", "1\na.zun\nA\n2\nb.zun\nB\n3\nc.zun\nC\n");
    home.Put("home/train/a.zun", Spoil(5000, 14));
    home.Put("home/train/b.zun", Spoil(std::string::npos, 11));
    const struct {
        int mission;
        const char* fault;
    } cases[] = {{1, "home/train/a.zun: it ends too early"},
                 {2, "home/train/b.zun: it has version 11"},
                 {3, "cannot read train\\c.zun: not found in /"},
                 {4, "There is no such mission."}};
    for (const auto& [mission, fault] : cases) {
        // Starting from a failed selection shows that the next fault replaces the old one.
        Select(GameType::Training, 1);
        Select(GameType::Training, mission);
        EXPECT_THAT(selection.fault, testing::HasSubstr(fault));
        EXPECT_TRUE(selection.mission.groups.empty() && selection.teams == 0);
    }
}

TEST_F(MissionReader, ReadsSequences)
{
    home.Put("home/battle/mission.lst", "1\na.seq\nA\n2\nb.seq\nB\n3\nc.seq\nC\n");
    // The first line counts the missions, and the text follows them. The tab, the carriage return
    // and the bytes 93 and 94 vanish from the description, so its first two words run together.
    home.Put("home/battle/a.seq",
             "2\r\n8LampWatch.zun\r\n8lampsout.zun\r\nHold\tthe \x93lane\x94.\r\n");
    // Promises three missions and names two.
    home.Put("home/battle/b.seq", "3\n8lampwatch.zun\n8lampsout.zun\n");
    home.Put("home/battle/c.seq", "none\n");
    Select(GameType::Battle, 1);
    EXPECT_EQ(selection.fault, "");
    EXPECT_THAT(selection.members, testing::ElementsAre("8lampwatch.zun", "8lampsout.zun"));
    EXPECT_EQ(selection.description, "Holdthe lane.\n");
    Select(GameType::Battle, 2);
    EXPECT_THAT(selection.fault, EndsWith("b.seq: one of its missions is missing"));
    Select(GameType::Battle, 3);
    EXPECT_THAT(selection.fault, EndsWith("c.seq: it has no missions"));
}

TEST_F(MissionReader, FindsTheTextsOfATeam)
{
    Select(GameType::Training, 11);
    auto& briefings = selection.mission.briefings;
    for (MissionBriefing& briefing : briefings) briefing.for_team = {};
    EXPECT_EQ(FindMissionBriefing(), -1);
    // Briefings 2 and 5 are for team 3 and 6 is for team 2, so the expected 5 is the team's last
    // one, not the last of all.
    briefings[2].for_team[3] = briefings[5].for_team[3] = briefings[6].for_team[2] = 1;
    pilot.selection.team = 3;
    EXPECT_EQ(FindMissionBriefing(), 5);

    EXPECT_NE(GetDebriefText(true), "");
    EXPECT_NE(GetDebriefText(true), GetDebriefText(false));
}

}  // namespace
