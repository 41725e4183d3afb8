#include "player/hyperspace_exit.h"
#include "support/computer_pilots.h"
#include "support/simulation_reports.h"
#include "world/world_step.h"

namespace {

class PlayersJump : public PilotTest {
protected:
    // The whole way from the wish to leave until the craft is gone, or the jump is given up.
    static int Leave(const char* mission)
    {
        StartMission(mission, {.players = 1, .whole = true});
        PlayerRecord& player = world.players[0];
        const int row = player.craft_row;
        player.hyperspace_stage = 1;
        player.hyperspace_ticks = 0;
        for (int i = 0; i < 1000 && player.hyperspace_stage != 0; ++i) {
            SetStepTicks(15);
            UpdatePlayerHyperspaceExit(0);
        }
        return row;
    }
};

TEST_F(PlayersJump, TakesTheCraftAwayAndGivesHimTheNextOne)
{
    Leave("[group Tench]\ncraft Hackle\nwaves 1\nplayer 1\nstart 0 0\nway1 50 0");
    EXPECT_EQ(world.group_stats[0].counters[kEventLeftByHyperspace], 1);
    EXPECT_EQ(world.group_stats[0].counters[kEventArrived], 2);
    EXPECT_TRUE(WasReported("message 108"));
    EXPECT_TRUE(WasReported("own craft 291"));
    EXPECT_EQ(world.objects[world.players[0].craft_row].player, 0);
}

TEST_F(PlayersJump, IsGivenUpWhenSomethingLiesAhead)
{
    const int row = Leave(
        "[group Tench]\ncraft Hackle\nplayer 1\nstart 0 0\n[group Wall]\ncraft Quay\nstart 0 -200");
    EXPECT_TRUE(IsInUse(row));
    EXPECT_TRUE(WasReported("message 112"));
    EXPECT_EQ(world.extensions[row].speed, 10);
}

}  // namespace
