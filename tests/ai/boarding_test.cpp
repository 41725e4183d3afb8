// What a boat does to the craft that it has docked with.
#include "ai/pilots.h"
#include "base/bytes.h"
#include "support/computer_pilots.h"
#include "support/simulation_reports.h"
#include "world/combat/ship_systems.h"
#include "world/combat/weapons.h"
#include "world/message_numbers.h"

namespace {

using Boarding = ComputerPilots;

TEST_F(Boarding, MovesTheCargoAsTheOrderSays)
{
    // The cargo that each craft should hold after the boarding. The Lugger starts with ore and the
    // Hoy with ice, so giving leaves the Hoy empty, taking leaves the Lugger empty, an exchange
    // swaps the two and mere contact changes nothing.
    const struct {
        std::string order, boat, ship;
    } cases[] = {{"board-give", "", "ice"},
                 {"board-take", "ore", ""},
                 {"board-exchange", "ore", "ice"},
                 {"board-contact", "ice", "ore"}};
    for (const auto& [order, boat, ship] : cases) {
        StartPilots(
            "[group Lugger]\ncraft Lugger\ncargo \"ore\"\nhome 0 -60\n"
            "order await-boarding count 1\n"
            "[group Hoy]\ncraft Hoy\ncargo \"ice\"\nstart 0 80\norder " +
            order + " count 1 times 1\ntarget Lugger");
        FlightStory story;
        ASSERT_EQ(story.Follow({"Lugger boarded"}, 200), "");
        EXPECT_EQ(GetText(world.craft[FindCraft("Hoy")].cargo), boat) << order;
        EXPECT_EQ(GetText(world.craft[FindCraft("Lugger")].cargo), ship) << order;
        EXPECT_EQ(story.Follow({"Lugger finished"}, 100), "") << order;
    }
}

// Uses up the craft's stores and breaks its jump drive, then shows that the boat waits while the
// player moves and makes everything good once he stops.
TEST_F(Boarding, SuppliesAPlayerWhoHoldsStill)
{
    StartMission(R"(
[group Tench]
craft Hackle
player 1
warhead missile
countermeasure decoys
order hold
[group Hoy]
craft Hoy
rank ace
start 0 60
order board-give count 1 times 1
target Tench)",
                 {.players = 1, .whole = true});
    const int row = FindCraft("Tench");
    CraftRecord& craft = world.craft[row];
    // A copy, not a reference: it keeps the full load as the measure for the refill.
    const CraftRecord fresh = craft;
    for (Hardpoint& hardpoint : craft.hardpoint) hardpoint.ammunition = 0;
    craft.countermeasure_count = 0;
    craft.panel_working = 0;
    craft.systems_working &= ~kJumpDriveBit;
    // The index has to name the same system as the bit cleared above; the jump drive is last in
    // the table. If its countdown ran out before the boarding, the last two checks could pass
    // without the boat.
    StartRepair(craft, kShipSystems.size() - 1);
    craft.repair_countdown[kShipSystems.size() - 1] = 999;

    FlightStory story;
    craft.throttle = 0x0800;
    story.Fly(90);
    EXPECT_TRUE(WasShown(kMessageHoldStill)) << story.Tell();
    // The message alone would not show that the boat kept away, so the reports must hold no
    // boarding either.
    EXPECT_FALSE(WasReported("boards"));

    craft.throttle = 0;
    ASSERT_EQ(story.Follow({"Tench boarded"}, 120), "");
    EXPECT_EQ(CountWarheads(craft, 0), CountWarheads(fresh, 0));
    EXPECT_EQ(craft.countermeasure_count, GetCraftType(craft).countermeasure_load);
    EXPECT_EQ(craft.panel_working, fresh.panel_working);
    EXPECT_EQ(craft.systems_working, fresh.systems_working);
    EXPECT_FALSE(WaitsForRepair(craft, kShipSystems.size() - 1));
}

// The Ox is taken by team 1 and then won back by a boat of its own team, which arrives only when
// the thief has gone.
TEST_F(Boarding, GivesARecapturedCraftItsOrdersBack)
{
    StartPilots(R"(
[group Ox]
craft Ox
home 0 -9000
order hold
[group Thief]
craft Hoy
team 1
start 0 80
home 0 200
order board-capture count 1 times 1
target Ox
[group Rescuer]
craft Hoy
arrive Thief gone
start 0 80
order board-capture count 1 times 1
target Ox)");
    const int row = FindCraft("Ox"), group = FindGroup("Ox");
    FlightStory story;
    world.craft[row].systems_working = 0;
    ASSERT_EQ(story.Follow({"Ox captured"}, 200), "");
    EXPECT_EQ(world.extensions[row].team, 1);

    // Disabled a second time, so that the rescue too starts from a craft without working systems,
    // whatever state the first boat left it in.
    world.craft[row].systems_working = 0;
    ASSERT_EQ(story.Follow({"Rescuer boarded another"}, 300), "");
    EXPECT_EQ(world.extensions[row].team, 0);
    EXPECT_EQ(world.craft[row].captured_by, 0);
    // The recapture takes the loss out of the group's count as well, so the total is back at 0 and
    // not 1.
    EXPECT_EQ(world.group_stats[group].counters[kEventCaptured], 0);
    EXPECT_EQ(world.craft[row].plan, GetPlanSlot(BuiltinPlan::stationaryldrpln));
}

// A leader's jump takes his wingmen along, but not one who lies disabled.
TEST_F(Boarding, TakesWhoeverWasLeftBehindByAJump)
{
    StartPilots(R"(
[group Drays]
craft Dray 2
way1 0 -60
home 0 -200
order patrol count 1
[group Thief]
craft Hoy
team 1
arrive Drays gone any
start 0 80
home 0 200
order board-capture count 1 times 1
target Drays)");
    // Only the second Dray is disabled. The first one's jump is enough to bring the thief, because
    // the group arrives when any of the Drays is gone, and the one left behind is its prey.
    world.craft[FindCraft("Drays", 1)].systems_working = 0;
    EXPECT_EQ(FlightStory().Follow({"Drays jumped out", "Drays captured"}, 300), "");
}

}  // namespace
