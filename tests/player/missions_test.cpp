// Missions that only a player can win: the computer pilots cannot read what a craft carries.
#include "ai/pilots.h"
#include "support/computer_pilots.h"
#include "support/pilot.h"

namespace {

constexpr std::uint8_t kBackspace = 8, kF9 = 203;

class PlayersMissions : public PilotTest {
protected:
    static void Start(const std::string& mission, int seed = 0x1295)
    {
        StartMissionFile(mission, {.players = 1, .whole = true, .seed = seed});
    }
    static int GetDistance(int row)
    {
        return static_cast<int>(ObjectDistance(world.players[0].craft_row, row).distance);
    }
    static const FlightGroupStats& GetStats(const char* group)
    {
        return world.group_stats[FindGroup(group)];
    }
    // Passes a craft closely, with it as his target, until he knows its cargo.
    void Read(const char* group, int member = 0)
    {
        for (int i = 0; i < 600; ++i) {
            const int row = FindCraft(group, member);
            if (row == kNoRow || world.craft[row].known_to_team[0]) return;
            world.players[0].target = static_cast<std::uint16_t>(row);
            pilot_.Press(GetDistance(row) < 0x6000 ? '[' : kBackspace);
            pilot_.FlyToward(row, 0.2);
        }
    }
    // Keeps his distance and fires until the craft lies still.
    void Disable(int row, const FlightGroupStats& stats)
    {
        constexpr int kNear = 0x3800, kFar = 0x6000, kInRange = 0x9000;
        for (int second = 0; second < 240 && stats.counters[kEventDisabled] == 0; ++second) {
            const int distance = GetDistance(row);
            if (distance < kNear) pilot_.Press('\\');
            if (distance > kFar) pilot_.Press(']');
            pilot_.Hold(distance < kInRange);
            pilot_.FlyToward(row, 1);
        }
        pilot_.Hold(0);
        pilot_.Press('\\');
    }
    static bool HasWon()
    {
        return world.mission.outcome[0][kPrimaryGoals] == GoalOutcome::Complete &&
               world.mission.outcome[0][kFailureConditions] != GoalOutcome::Complete;
    }
    Pilot pilot_;
};

TEST_F(PlayersMissions, AreWonByReadingAndStoppingTheRightFreighter)
{
    for (int seed : {0x1295, 0x1419}) {  // the special one is a wingman, and the leader
        Start("train/4countedtwice.msn", seed);
        const FlightGroupStats& traders = GetStats("Hollin");
        int member = -1;
        while (member < 4 && !traders.special[kEventIdentified]) Read("Hollin", ++member);
        ASSERT_TRUE(traders.special[kEventIdentified]);
        pilot_.Press('w');  // the ion guns
        pilot_.Press(kF9);
        Disable(FindCraft("Hollin", member), traders);
        for (int seconds = 0; seconds < 400 && !HasWon(); ++seconds) pilot_.Fly(1);
        EXPECT_TRUE(HasWon()) << "seed " << seed;
    }
}

TEST_F(PlayersMissions, AreWonByReadingAllCages)
{
    Start("melee/8castandcount.msn", 0x1357);  // nobody shoots him down
    for (const char* cage :
         {"Hollin", "Marrick", "Dunnet", "Tessel", "Orrin", "Caddon", "Wexcombe", "Farrin"})
        Read(cage);
    pilot_.Fly(2);
    EXPECT_TRUE(HasWon()) << GetMissionClock();
}

}  // namespace
