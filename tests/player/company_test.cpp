// What a player tells his wingmen, and what players say to each other.
#include <algorithm>
#include <gtest/gtest.h>

#include "ai/pilots.h"
#include "player/camera.h"
#include "player/keys.h"
#include "player/prompts.h"
#include "player/views.h"
#include "support/battle.h"
#include "support/pilot.h"
#include "world/combat/ship_systems.h"
#include "world/message_numbers.h"
#include "world/objects/objects.h"
#include "world/rollback/timed_inputs.h"
#include "world/world_step.h"

namespace {

// Reads the two things these tests follow: the plan a craft is flying and the question that is
// open for a player. Both are stored as plain numbers in the world and turned back into their
// enums here.
class Company : public Battle {
protected:
    static BuiltinPlan GetPlan(int row) { return GetBuiltinPlan(world.craft[row].plan); }
    static Prompt GetPrompt(int player)
    {
        return static_cast<Prompt>(world.players[player].prompt_kind);
    }
};

TEST_F(Company, HaltsShipsAndLetsThemGoOn)
{
    Start(R"(
[group Tench]
craft Hackle
player 1
command 1
start 0 0
way1 0 -200
[group Keep]
craft Parapet
orders-from 9
start 0 -100
way1 0 -900
order ship-patrol count 255
[group Perch]
craft Quoin
team 1
start 0 -150
way1 0 -900
order patrol count 255)",
          1);
    // The orders below go to whatever craft is in player.target, so the test writes the target
    // directly instead of picking it with keys.
    PlayerRecord& player = world.players[0];
    Pilot hands;
    const int ship = FindCraft("Keep");
    const BuiltinPlan before = GetPlan(ship);
    player.target = static_cast<std::uint16_t>(ship);
    hands.Type("W");
    EXPECT_EQ(GetPlan(ship), BuiltinPlan::starshipwaitforgopln);
    EXPECT_TRUE(WasReported("group event " + std::to_string(ship) + " 152"));
    // If the second W stored the current plan as the one to return to, G would bring back the
    // waiting plan and the ship would never move on.
    hands.Type("W");  // again: the ship must still know its plan from before
    hands.Type("G");
    EXPECT_EQ(GetPlan(ship), before);
    // The order home is given twice but must count once. Index 1 is Keep, the second group of the
    // script.
    hands.Type("HH");
    EXPECT_EQ(GetPlan(ship), BuiltinPlan::starshipintohyperpln);
    EXPECT_EQ(world.group_stats[1].counters[kEventOrderedHome], 1);

    const int foe = FindCraft("Perch");
    const BuiltinPlan foes_plan = GetPlan(foe);
    player.target = static_cast<std::uint16_t>(foe);
    // The same keys aimed at a craft of the other team must leave its plan alone.
    hands.Type("WH");
    EXPECT_EQ(GetPlan(foe), foes_plan);
    // Without a working radio the order is not passed on, and the player is told so.
    world.craft[player.craft_row].systems_working &= ~kRadioBit;
    hands.Type("A");
    EXPECT_TRUE(WasReported("message 86 for 0: 101 87"));
}

// Players 1 and 2 fly on one side and player 3 on the other. Perch has two craft for its one
// player, which leaves an enemy that the computer flies and that can serve as a second target.
constexpr const char* kThreePlayers = R"(
[group Tench]
craft Hackle
player 1
start 0 0
way1 0 -200
[group Roach]
craft Hackle
player 2
start 30 0
way1 0 -200
[group Perch]
craft Quoin 2
side kelmarin
team 1
player 3
start 0 -400
way1 0 0)";

// Inputs of several players count once the host has decided them.
void Press(int player, std::uint8_t key, std::uint8_t buttons = 0)
{
    // Each call moves the world on by one step of 29 ticks. The input is marked as decided before
    // WorldStep runs, and calls for different players therefore follow one another in time and do
    // not share a tick.
    const int tick = flight_clock.last_sim_tick + 29;
    InsertTimedInput(player, tick, {.key = key, .buttons = buttons})->state =
        InputState::Authoritative;
    WorldStep(tick);
}

TEST_F(Company, ForgivesThePlayersStrayBolt)
{
    Start(R"(
[group Tench]
craft Hackle
player 1
start 0 0
way1 0 -900
[group Rudd]
craft Fid 2
rank expert
start 0 -20
way1 0 -900
order protect speed 4
target Tench)",
          1);
    Pilot pilot;
    const int own = world.players[0].craft_row, wing = FindCraft("Rudd");
    pilot.Hold(kFireHeld);
    // Fires at the wingman until a hit is counted, for at most 80 steps. The assertion after it
    // keeps the test from passing when no bolt ever struck.
    for (int i = 0; i < 80 && world.craft[wing].hits_taken == 0; ++i) pilot.FlyToward(wing, 0.25);
    ASSERT_GT(world.craft[wing].hits_taken, 0);
    pilot.Hold(0);
    // Gives the wingman a long while to turn on the player. He is an expert, so fire in return
    // would show up as damage.
    pilot.Fly(60);
    EXPECT_EQ(world.craft[own].damage_total, 0);
}

TEST_F(Company, AnswersRequestsWithTheSpaceKey)
{
    Start(kThreePlayers, 3);
    PlayerRecord& mate = world.players[1];
    // The comparison serves as an index: if the player flies the first Perch, it is 1 and finds
    // the second craft, otherwise 0 finds the first. So other is the Perch that the computer
    // flies.
    const int foe = world.players[2].craft_row,
              other = FindCraft("Perch", foe == FindCraft("Perch"));
    world.players[0].target = static_cast<std::uint16_t>(foe);

    Press(0, 'A');
    EXPECT_EQ(GetPrompt(1), Prompt::TakeTarget);
    EXPECT_EQ(GetPrompt(2), Prompt::None);
    // The second request must not replace the question that is still open, or the space key would
    // answer something the player has not read.
    Press(0, 'I');  // one question at a time
    EXPECT_EQ(GetPrompt(1), Prompt::TakeTarget);
    Press(1, ' ');
    EXPECT_EQ(mate.target, foe);
    EXPECT_EQ(GetPrompt(1), Prompt::None);
    EXPECT_TRUE(WasReported("group event " + std::to_string(mate.craft_row) + " 154"));

    // Giving up the target moves the mate on to the other Perch instead of leaving him without
    // one.
    Press(0, 'I');
    EXPECT_EQ(GetPrompt(1), Prompt::DropTarget);
    Press(1, ' ');
    EXPECT_EQ(mate.target, other);

    // A request to wait is addressed by targeting the mate himself; his consent cuts his throttle.
    // Aimed at an enemy player, the same key opens no question and is answered with a message to
    // the sender.
    world.players[0].target = static_cast<std::uint16_t>(mate.craft_row);
    Press(0, 'W');
    Press(1, ' ');
    EXPECT_EQ(world.craft[mate.craft_row].throttle, 0);
    world.players[0].target = static_cast<std::uint16_t>(foe);
    Press(0, 'W');
    EXPECT_EQ(GetPrompt(2), Prompt::None);
    EXPECT_TRUE(WasReported("message 146 for 0"));

    // Nobody answered: the question goes.
    Press(0, 'A');
    EXPECT_EQ(GetPrompt(1), Prompt::TakeTarget);
    FlySeconds(7);
    EXPECT_EQ(GetPrompt(1), Prompt::None);
}

TEST_F(Company, ReadsTheLinesThatAreMeantForIt)
{
    Start(kThreePlayers, 3);
    // A line is reported once for each player who reads it, so the count tells who was addressed.
    // The quotes around the text make the match exact: a line of 60 letters would not pass for one
    // of 48.
    const auto count_lines = [](const std::string& text) {
        return std::ranges::count_if(simulation_reports, [&](const std::string& line) {
            return line.starts_with("message 374") && line.find("'" + text + "'") != line.npos;
        });
    };
    const auto type = [](std::string_view keys) {
        for (char key : keys) Press(0, static_cast<std::uint8_t>(key));
    };
    // Tab opens the line. F1 adds nothing, then the keys give Help, Hel, Hel!, Hel, He and Hem.
    type("\tHelp");
    Press(0, F(1));  // no letter
    type("\b!\b\bm\r");
    EXPECT_EQ(count_lines("Hem"), 2);  // his team
    // Tab within an open line changes who will read it: once for the other side, which has one
    // player here, twice for all three.
    type("\tfoe\t\r");
    EXPECT_EQ(count_lines("foe"), 1);
    type("\tall\t\t\r");
    EXPECT_EQ(count_lines("all"), 3);
    // The line takes 48 characters and drops the rest.
    type("\t" + std::string(60, 'x') + "\r");
    EXPECT_EQ(count_lines(std::string(48, 'x')), 2);
    type("\tgot h");
    Press(0, kPrimaryFireButton, 1);  // he goes on fighting
    type("im\r");
    EXPECT_EQ(count_lines("got him"), 2);
    // Escape throws the line away and leaves chat mode.
    type("\tnever\x1b");
    EXPECT_EQ(world.players[0].chat_mode, 0);
    for (const char key : {'\t', 'a', '\r'}) Press(2, static_cast<std::uint8_t>(key));
    EXPECT_EQ(count_lines("a"), 3);              // a player without team mates speaks to all
    EXPECT_EQ(world.players[0].target, kNoRow);  // none of that was a command
}

// The host's frames bring everybody's keys, and may bring some that nobody has pressed.
TEST_F(Company, ChangesNothingThatAPlayerHasSetForHimself)
{
    Start(kThreePlayers, 3);
    const bool notices_on = local_flight.notices_on;
    Press(0, Alt('S'));
    EXPECT_EQ(local_flight.notices_on, notices_on);
}

TEST_F(Company, SitsInItsOwnCraft)
{
    Start(kThreePlayers, 3);
    for (const int slot : {0, 1, 2}) {
        const PlayerRecord& player = world.players[slot];
        const int own = player.craft_row;
        // Sitting in the cockpit puts the eye within 500 units of the craft. The slash key moves
        // it outside, far enough to see the craft but still near it, and this must hold for each
        // player's own craft.
        PlaceCamera(slot);
        EXPECT_LT(ApproxDistance(camera.eye - world.objects[own].position), 500) << slot;
        Press(slot, '/');
        PlaceCamera(slot);
        EXPECT_GT(ApproxDistance(camera.eye - world.objects[own].position), 1000) << slot;
        EXPECT_LT(ApproxDistance(camera.eye - world.objects[own].position), 3000) << slot;
    }
}

TEST_F(Company, LeavesThePlayerOutWhenItsLeaderLands)
{
    Start(R"(
[group Groyne]
craft Groyne
start 0 0
order hold
[group Tench]
craft Finial 3
player 1 3
returns Groyne
start 0 0 200
way1 0 0
order go-home)",
          1);
    const int own = world.players[0].craft_row;
    Pilot pilot;
    // The whole group has orders to go home, but the player's craft must not be taken along when
    // the leader docks.
    pilot.Press('\\');  // he holds still
    pilot.Fly(60);
    EXPECT_TRUE(WasReported("craft message 1 141")) << "the leader has docked";
    EXPECT_TRUE(IsCraft(own));
}

TEST_F(Company, GoesOnWithoutThePlayerWhoLeaves)
{
    Start(kThreePlayers, 3);
    const int foe = world.players[2].craft_row;
    Press(2, 'q');
    // The space key confirms the question that q opens. The player's craft loses its link to him,
    // while the mission goes on for the other two.
    Press(2, ' ');
    EXPECT_EQ(world.players[2].state, PlayerState::Out);
    EXPECT_EQ(world.players[2].map_mode, kFlatMap);
    EXPECT_EQ(world.objects[foe].player, -1);
    EXPECT_FALSE(world.mission.over);
    EXPECT_TRUE(WasShown(kMessageHasLeft));

    // A lost connection is noticed during a step, so an empty input is pressed to run one. This
    // player becomes Absent, unlike the one who left by himself and is Out.
    local_flight.dropped_at[1] = 0;
    Press(0, 0);
    EXPECT_EQ(world.players[1].state, PlayerState::Absent);
    EXPECT_FALSE(world.mission.over);
    // Nobody is left to play once the last player goes, and that ends the mission.
    Press(0, 'q');
    Press(0, ' ');
    EXPECT_TRUE(world.mission.over);
}

TEST_F(Company, ALateInputLeavesTheCraftWhereItFlewWithoutItsPlayer)
{
    Start(kThreePlayers, 3);
    Press(0, kBackspaceKey);  // full throttle
    FlySeconds(5);
    // The map stays open for 30 seconds, during which the player does not steer. The craft's place
    // at the end depends on that stretch having been flown without him.
    Press(0, 'm');
    FlySeconds(30);
    Press(0, 'm');
    FlySeconds(1);
    const int row = world.players[0].craft_row;
    ASSERT_TRUE(IsCraft(row));
    const Vector32 place = world.objects[row].position;
    // This input belongs to a tick that has already been flown, so the next step has to take it in
    // afterwards. The limit of 2000 allows for the flight of that step, but not for a craft that
    // has ended up on another course.
    InsertTimedInput(0, flight_clock.last_sim_tick - 5, {})->state = InputState::Authoritative;
    Press(0, 0);
    EXPECT_LT(ApproxDistance(place - world.objects[row].position), 2000);
}

}  // namespace
