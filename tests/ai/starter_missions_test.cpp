// Every mission of the game, flown by computer pilots alone: how it should end, when at the latest,
// and after which events.
#include <sstream>

#include "support/computer_pilots.h"

namespace {

// HasEnded turns these into checks: the first three read the goals of team 0, the last one the
// losses of the player groups.
enum class End {
    Won,      // by team 0
    Lost,     // by team 0
    Decided,  // one way or the other
    Fought,   // no goals to meet: most pilots lose craft
};

// Both limits are minutes on the mission clock, counted from the start and not from each other: 8
// and 14 leave six more minutes for the fighters to go.
struct Expected {
    const char* mission;
    End end;
    int minutes;  // until it has come to that, at the latest
    int empty;    // minutes until all fighters are gone: nobody circles for ever. 0: some stay
    // Separated by commas. Each must be a text that FlightStory::Count finds at least once; their
    // order is not checked.
    const char* events;  // by the time of its end
    const char* why;
};

// GoogleTest finds this through the namespace of Expected and prints a failed parameter with it
// instead of its raw bytes.
void PrintTo(const Expected& expected, std::ostream* out)
{
    *out << expected.mission << ": " << expected.why;
}

// GetTestName drops the folder and the digit behind the slash. What is left must be unique in the
// table and made of letters, digits or underscores, or GoogleTest refuses the name.
constexpr Expected kExpected[] = {
    {"train/2loosecorks", End::Won, 8, 14, "", "one good fighter against three slow drones"},
    {"train/2squaregrid", End::Won, 12, 15, "", "most mines sleep, and there are only eleven"},
    {"train/8softbite", End::Decided, 10, 13, "Marrick disabled, Loach arrived, Chisel arrived",
     "the freighter is mended when the gunboat from the barrier comes, or never"},
    {"train/4dustinthejoint", End::Won, 14, 0, "", "two pairs of drones, asleep among the rocks"},
    {"train/1threeonaline", End::Lost, 3, 0, "Hollin destroyed", "nobody tells the barge to wait"},
    {"train/1threeinarow", End::Lost, 3, 0, "Hollin destroyed", "nobody tells the barge to wait"},
    {"train/4twoluggers", End::Won, 14, 17,
     "Corner destroyed, Loach arrived, Bream captured, Bream jumped out",
     "four fighters clear the way for two pairs of boarders"},
    {"train/4fogsignal", End::Decided, 9, 13, "Level arrived, Punch arrived",
     "siege rockets drive the blockader off before the second ambush, or the clerks die in it"},
    {"train/4thelongcut", End::Won, 9, 18, "Lift arrived, Lift jumped out, Smelt arrived",
     "the guns fall, the garrison leaves, and rockets and a fireship break the house"},
    {"train/4layingthesill", End::Decided, 6, 25, "Sill arrived, Jamb arrived, Chub arrived",
     "two strikers with torpedoes against two platforms"},
    {"train/4countedtwice", End::Lost, 9, 10, "Hollin finished",
     "only a player can find out which freighter to stop"},
    {"train/4thelowerstair", End::Decided, 7, 0, "Carp arrived, Smelt arrived",
     "the last families leave as the station gives way"},
    {"combat/8iceforthestair", End::Decided, 8, 20, "", "the convoy has jumped by then, or not"},
    {"combat/8therightcask", End::Decided, 13, 15, "Hawk arrived, Bream arrived",
     "a boat of either side comes for the charts"},
    {"combat/8lampwatch", End::Decided, 10, 0, "", "the cruiser comes after eight minutes"},
    {"combat/8lampsout", End::Decided, 10, 0, "", "relays do not shoot back"},
    {"combat/8strandedfrigate", End::Decided, 18, 0, "Loach arrived, Bolster arrived",
     "whoever is alongside first has the frigate"},
    {"combat/8eelground", End::Decided, 9, 0, "Float arrived",
     "the supplier goes through the mines after four minutes, clear or not"},
    {"combat/8tarandtinder", End::Decided, 9, 18, "Smelt arrived, Smelt destroyed",
     "three fireships and two strikers, or none of them, reach the depot"},
    {"melee/8eightlanterns", End::Fought, 12, 0, "", "eight teams in a ring"},
    {"melee/8castandcount", End::Fought, 15, 0, "",
     "the prize is for players; pilots fight for it all the same"},
    {"melee/8pairsatthelock", End::Fought, 12, 0, "", "four pairs in a ring"},
};

// Counts groups, not craft: a player group is beaten as soon as its team has any loss, so groups
// of one team are beaten together.
bool HaveMostLostCraft()
{
    int beaten = 0, unbeaten = 0;
    for (int group = 0; group < world.header.group_count; ++group)
        if (world.groups[group].player_group)
            ++(world.mission.losses[world.groups[group].team] ? beaten : unbeaten);
    // A tie is not enough: of eight groups, five must be beaten.
    return beaten > unbeaten;
}

// Looks at the present state only, so it serves both as the stop condition of FlyUntil and as the
// check after it.
bool HasEnded(End end)
{
    const GoalOutcome outcome = world.mission.outcome[0][kPrimaryGoals];
    // There are two ways to lose: the primary goals have failed, or the failure conditions have
    // been met.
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
            return HaveMostLostCraft();
    }
}

// Takes in fighters of any team, since it goes through the object rows without asking whose they
// are.
bool AreFightersLeft()
{
    for (int row = 0; row < kCraftRows; ++row)
        if (IsCraft(row) && world.objects[row].object_class == kFighterClass) return true;
    return false;
}

class StarterMissions : public ComputerPilots, public testing::WithParamInterface<Expected> {
protected:
    // Flies in steps of 5 seconds and may pass the limit by part of a step. It asks the test
    // first, so nothing is flown if that already holds. It also stops when the mission is over or
    // the time is up, so the caller has to ask the test again to know why it returned.
    template <class Test>
    void FlyUntil(Test test, int minutes)
    {
        while (!test() && !world.mission.over && GetMissionClock() < minutes * 60) story_.Fly(5);
    }
    // Goes on through both flights of one seed, so that a failure tells the whole mission.
    FlightStory story_;
};

TEST_P(StarterMissions, EndAsTheyShould)
{
    const Expected& expected = GetParam();
    for (int seed : {0x1295, 0x12f6, 0x1357, 0x13b8, 0x1419}) {
        StartMissionFile(std::string(expected.mission) + ".msn", {.whole = true, .seed = seed});
        // Without a new story, events from the flight with the last seed would count for this one.
        story_ = {};
        FlyUntil([&] { return HasEnded(expected.end); }, expected.minutes);
        EXPECT_TRUE(HasEnded(expected.end)) << story_.Tell();
        std::istringstream events(expected.events);
        // std::ws skips the blank behind a comma: "Level arrived, Punch arrived" gives "Level
        // arrived" and "Punch arrived". An empty list fails at the first read and asks for no
        // event.
        for (std::string event; std::getline(events >> std::ws, event, ',');)
            EXPECT_NE(story_.Count(event), 0) << event << " is missing in\n" << story_.Tell();
        if (expected.empty == 0) continue;
        // Carries on with the same mission from where the first flight stopped.
        FlyUntil([] { return !AreFightersLeft(); }, expected.empty);
        EXPECT_FALSE(AreFightersLeft()) << story_.Tell();
    }
}

std::string GetTestName(const testing::TestParamInfo<Expected>& test)
{
    const std::string_view mission = test.param.mission;
    // In "train/2loosecorks" the slash is at 5, so the name starts at 7: "loosecorks". This needs
    // a player number of one digit.
    return std::string(mission.substr(mission.find('/') + 2));  // without the number of players
}
INSTANTIATE_TEST_SUITE_P(, StarterMissions, testing::ValuesIn(kExpected), GetTestName);

}  // namespace
