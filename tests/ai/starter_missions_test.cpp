// Every mission of the game, flown by computer pilots alone: what should come of it, when at the
// latest, and why. They may have bad luck, but not often.
#include "support/computer_pilots.h"
#include "world/mission.h"

namespace {

enum class End {
    Won,      // by team 0
    Lost,     // by team 0
    Decided,  // one way or the other
    Fought,   // no goals to meet: every team loses craft
};

struct Expected {
    const char* mission;
    End end;
    int minutes;
    const char* why;
};

void PrintTo(const Expected& expected, std::ostream* out)
{
    *out << expected.mission << ": " << expected.why;
}

constexpr Expected kExpected[] = {
    {"train/2loosecorks", End::Won, 12, "one good fighter against three slow drones"},
    {"train/2squaregrid", End::Won, 12, "most mines sleep, and there are only eleven targets"},
    {"train/8softbite", End::Won, 8, "the ship has no escort until it lies still"},
    {"train/4dustinthejoint", End::Won, 14, "two pairs of drones, asleep among the rocks"},
    {"train/4twoluggers", End::Won, 15, "four fighters clear the way for two pairs of boarders"},
    {"train/4fogsignal", End::Lost, 8, "all fight the first ambush; the second finds the clerks"},
    {"train/4thelongcut", End::Won, 14, "siege rockets break the guns, then the barrier"},
    {"train/4layingthesill", End::Won, 6, "the new gun platforms defend themselves"},
    {"train/4countedtwice", End::Lost, 9, "only a player can find out which freighter to stop"},
    {"train/4thelowerstair", End::Decided, 9, "the last families leave as the station gives way"},
    {"combat/8iceforthestair", End::Decided, 9, "the convoy has jumped by then, or it has not"},
    {"combat/8therightcask", End::Decided, 13, "a boat of either side comes for the charts"},
    {"combat/8lampwatch", End::Decided, 10, "the cruiser comes after eight minutes"},
    {"combat/8lampsout", End::Decided, 9, "relays do not shoot back"},
    {"combat/8strandedfrigate", End::Decided, 15, "whoever is alongside first has the frigate"},
    {"combat/8eelground", End::Won, 9, "eight fighters sweep the mines before the ship is there"},
    {"combat/8tarandtinder", End::Lost, 7, "nobody stops both the siege rockets and the fireships"},
    {"melee/8eightlanterns", End::Fought, 12, "eight teams in a ring"},
    {"melee/8castandcount", End::Fought, 15,
     "the prize is for players; pilots fight for it all the same"},
    {"melee/8pairsatthelock", End::Fought, 12, "four pairs in a ring"},
};

bool HaveAllTeamsLostCraft()
{
    for (int group = 0; group < world.header.group_count; ++group) {
        const int team = world.groups[group].team;
        if (world.groups[group].player_group && world.mission.losses[team] == 0) return false;
    }
    return true;
}

bool HasEnded(End end)
{
    const GoalOutcome outcome = world.mission.outcome[0][kPrimaryGoals];
    const bool lost = outcome == GoalOutcome::Failed ||
                      world.mission.outcome[0][kFailureConditions] == GoalOutcome::Complete;
    switch (end) {
        case End::Won:
            return outcome == GoalOutcome::Complete;
        case End::Lost:
            return lost;
        case End::Decided:
            return lost || outcome == GoalOutcome::Complete;
        default:
            return HaveAllTeamsLostCraft();
    }
}

class StarterMissions : public PilotTest, public testing::WithParamInterface<Expected> {};

TEST_P(StarterMissions, EndAsTheyShould)
{
    const auto& [mission, end, minutes, why] = GetParam();
    constexpr int kFlights = 4;
    int as_expected = 0;
    for (int seed = 1; seed <= kFlights; ++seed) {
        StartMissionFile(std::string(mission) + ".msn", {.whole = true, .seed = seed});
        while (!HasEnded(end) && GetMissionClock() < minutes * 60) FlySeconds(10);
        as_expected += HasEnded(end);
    }
    EXPECT_GE(as_expected, kFlights - 1);
}

std::string GetTestName(const testing::TestParamInfo<Expected>& test)
{
    const std::string_view mission = test.param.mission;
    return std::string(mission.substr(mission.find('/') + 2));  // without the number of players
}
INSTANTIATE_TEST_SUITE_P(, StarterMissions, testing::ValuesIn(kExpected), GetTestName);

}  // namespace
