/*
 * Flies a player's jump to hyperspace and checks his craft, the counters of its group, the
 * messages and the craft he gets next. Two tests use Leave, which sets the jump stage by hand and
 * repeats only the update of the jump; the last one lets Pilot run the flight. Both ways work on
 * the global world that StartMission fills.
 */
#include "player/hyperspace_exit.h"
#include "player/seats.h"
#include "support/computer_pilots.h"
#include "support/pilot.h"
#include "support/simulation_reports.h"
#include "world/jump_stage.h"
#include "world/world_step.h"

namespace {

class PlayersJump : public ComputerPilots {
protected:
    // Flies until the craft has jumped out or given up the jump. Returns its row.
    static int Leave(const char* mission)
    {
        StartMission(mission, {.players = 1, .whole = true});
        PlayerRecord& player = world.players[0];
        // Kept from before the jump, because craft_row names another craft once the player has
        // been given the next one.
        const int row = player.craft_row;
        player.hyperspace_stage = kLevelling;
        player.hyperspace_ticks = 0;
        // The limit of 1000 steps of 15 ticks ends the loop even for a jump that stays in one
        // stage.
        for (int i = 0; i < 1000 && player.hyperspace_stage != kNoJump; ++i) {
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
    EXPECT_FALSE(WasReported("message 108")) << "it would come back after the other one";
    EXPECT_EQ(world.extensions[row].speed, 10);
}

// The craft blows itself up, or a boat carries it away: nobody shoots at it.
TEST_F(PlayersJump, EndsWithItsCraftAndTheNextOneStaysAndFights)
{
    for (const bool is_carried : {false, true}) {
        StartMission(R"(
[group Tench]
craft Hackle
waves 1
player 1
start 0 0
way1 0 80
[group Hoy]
craft Hoy
team 1
start 20 0
way1 20 80
home 0 60
order board-pickup count 2 times 1
target Tench
)",
                     {.players = 1, .whole = true});
        const PlayerRecord& player = world.players[0];
        // The loop below ends when this number changes, which marks the next craft whatever row it
        // gets; player is a reference and follows the change.
        const int serial = player.craft_serial;
        Pilot pilot;
        if (is_carried) {
            pilot.Press('\\');  // he holds still
        } else {
            EngageHyperspace(0);
            world.extensions[player.craft_row].lifetime = kTicksPerSecond;
        }
        for (int i = 0; i < 200 && player.craft_serial == serial; ++i) pilot.Fly(1);
        EXPECT_TRUE(WasReported("own craft 290")) << is_carried;
        pilot.Fly(12);
        // The bool counts as 0 or 1: the craft that a boat carries away has left by hyperspace,
        // the one that blows up has not.
        EXPECT_EQ(world.group_stats[0].counters[kEventLeftByHyperspace], is_carried);
        ASSERT_TRUE(IsCraft(player.craft_row));
        pilot.Hold(kFireHeld);
        pilot.Fly(1);
        EXPECT_GT(world.craft[player.craft_row].lasers_fired, 0);
    }
}

}  // namespace
