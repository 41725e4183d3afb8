
/*
 * Checks which object becomes the player's target when he taps the second button, presses
 * selection keys, opens the map or asks for goals and recent fights. The fixture adds a test's own
 * text to a mission with the player's craft, and the tests then work through the pilot's hands.
 * The result is read from the player's record in the shared world.
 */
#include <gtest/gtest.h>

#include "player/goal_targets.h"
#include "player/keys.h"
#include "player/target_selection.h"
#include "support/battle.h"
#include "support/pilot.h"
#include "world/combat/ship_systems.h"

namespace {

class Targets : public Battle {
protected:
    // The extra text follows the player's own group directly, so it may begin with orders for that
    // group before it opens another. The row can't be read until the mission has started.
    void Begin(std::string_view more)
    {
        Start(R"(
[group Tench]
craft Hackle
side tovan
player 1
start 0 0
way1 0 -200
)" + std::string(more),
              1);
        row = world.players[0].craft_row;
    }
    // Places an object this far ahead and to the right of the player.
    void PlaceAhead(int other, int ahead, int right)
    {
        const Vector32 own = world.objects[row].position;
        Place(other, {own.x + right, own.y + ahead, own.z});
    }

    PlayerRecord& player = world.players[0];
    int row = 0;
    Pilot hands;
};

TEST_F(Targets, AreWhatASecondButtonsTapFindsUnderTheSight)
{
    Begin(R"([group Perch]
craft Quoin 3
side kelmarin
team 1
start 0 -100
order hold)");
    const int near = FindCraft("Perch"), far = FindCraft("Perch", 1), aside = FindCraft("Perch", 2);
    // The target is cleared first, so an earlier pick can't pass for a new one. The pick comes
    // after the button is let go, which needs a little more flight.
    const auto tap = [&](double seconds) {
        player.target = kNoRow;
        hands.Hold(kSecondHeld);
        hands.Fly(seconds);
        hands.Hold(0);
        hands.Fly(0.1);
        return +player.target;
    };
    PlaceAhead(near, 30000, 100);
    PlaceAhead(far, 60000, 100);
    PlaceAhead(aside, 10000, 3000);
    EXPECT_EQ(tap(0.1), near);
    PlaceAhead(near, -30000, 0);
    EXPECT_EQ(tap(0.1), far);
    PlaceAhead(far, -60000, 0);
    EXPECT_EQ(tap(0.1), kNoRow);  // the last one is 77/256 beside the sight
    // Twice as far ahead, the same 3000 to the side is 0.15 instead of 0.3 of the distance, about
    // 38/256, and lies within the sight.
    PlaceAhead(aside, 20000, 3000);
    EXPECT_EQ(tap(0.1), aside);
    // Half a second is a hold, not a tap, and picks nothing though the craft is still in the
    // sight.
    EXPECT_EQ(tap(0.5), kNoRow);

    // A veiled player can't be picked.
    world.objects[aside].player = 1;
    CraftRecord& craft = world.craft[aside];
    craft.systems_working |= kBeamBit;
    craft.beam_fitted = 3;
    craft.beam_active = 1;
    craft.beam_energy = 500;
    EXPECT_EQ(tap(0.1), kNoRow);
    EXPECT_TRUE(WasReported("message 257 for 0"));
}

TEST_F(Targets, ComeInTheirOrderAndByTheirSide)
{
    Begin(R"([group Roach]
craft Hackle
side tovan
start 30 0
[group Perch]
craft Quoin 2
side kelmarin
team 1
start 0 -100
[group Mines]
craft "Gun mine" 2
side kelmarin
team 1
start 0 -300)");
    const int friendly = FindCraft("Roach"), foe = FindCraft("Perch"),
              other = FindCraft("Perch", 1);
    const auto press = [&](int key) {
        hands.Press(static_cast<std::uint8_t>(key));
        return +player.target;
    };
    EXPECT_EQ(press(F(1)), friendly);
    EXPECT_EQ(press(F(1)), friendly);
    // The search goes by row, so the lower row comes first whichever craft has it.
    const int first = std::min(foe, other), second = std::max(foe, other);
    EXPECT_EQ(press(F(3)), first);
    EXPECT_EQ(press(ShiftF(5)), first);
    EXPECT_EQ(press(F(3)), second);
    EXPECT_EQ(press(F(3)), first);  // mines don't count
    EXPECT_EQ(press(F(4)), second);
    EXPECT_EQ(press(F(5)), first);
    player.target = static_cast<std::uint16_t>(second);
    EXPECT_EQ(press('t'), kExtraBase);  // here they do
    EXPECT_EQ(press('y'), second);

    EXPECT_EQ(press('m'), second);
    EXPECT_EQ(press(F(3)), first);
    EXPECT_EQ(press('m'), first);  // what he has picked there stays his target
    EXPECT_EQ(press(F(3)), second);

    // A craft that is lost is no target any more, but the next search begins at its row.
    world.objects[second].type = 0;
    hands.Fly(0.1);
    EXPECT_EQ(player.target, kNoRow);
    EXPECT_EQ(player.last_target, second);
    // From the lost craft's row the next one is the first mine. A search from the start would have
    // found a craft.
    EXPECT_EQ(press('t'), kExtraBase);
    world.craft[row].systems_working &= ~kTargetingBit;
    EXPECT_EQ(press('r'), kNoRow);
    EXPECT_TRUE(WasReported("message 86 for 0: 96 87"));
}

// The computer that flies it meanwhile goes after what the orders name.
TEST_F(Targets, AreKeptWhileTheCraftFliesOnWithoutThePlayer)
{
    Begin(R"(order attack
target Perch
[group Perch]
craft Quoin
side kelmarin
team 1
start 0 -100
order hold
[group Cloister]
craft Cloister
side kelmarin
team 1
start 0 -300
order hold)");
    const int ship = FindCraft("Cloister");
    // The target differs from the Perch of the orders, so a choice made by the computer would
    // show.
    SetPlayerTarget(ship, 0);
    hands.Type(",");
    const int part = player.target_component;
    hands.Type("M");
    hands.Fly(5);
    hands.Type("M");
    EXPECT_EQ(player.target, ship);
    EXPECT_EQ(player.target_component, part);
}

TEST_F(Targets, AreWhoFoughtLast)
{
    Begin(R"([group Perch]
craft Hoy
side kelmarin
team 1
start 0 -100
order hold
[group Bream]
craft Hoy
side kelmarin
team 1
arrive always
after 0:30
start 60 -500
order hold)");
    const int foe = FindCraft("Perch");
    const auto hit = [&] {
        const int hits = world.craft[foe].hits_taken;
        hands.Hold(kFireHeld);
        // Stops at the first new hit, or after 20 tries so that a miss can't hang the test.
        for (int i = 0; world.craft[foe].hits_taken == hits && i < 20; ++i) hands.FlyToward(foe, 1);
        hands.Hold(0);
    };
    hit();
    // Bream arrives after 0:30, so 40 seconds bring it in later than the hits on Perch.
    hands.Fly(40);
    hands.Type("u");
    EXPECT_EQ(player.target, FindCraft("Bream"));  // who came after the last shot
    hit();
    hands.Type("u");
    EXPECT_EQ(player.target, foe);
}

TEST_F(Targets, AreTheCraftThatTheGoalsAreAbout)
{
    Begin(R"([group Perch]
craft Hoy 2
side kelmarin
team 1
start 0 -100
order hold
goal primary identified all for 0
[group Roach]
craft Hoy
side kelmarin
team 1
start 0 -50
order hold
[group Bream]
craft Hoy
side kelmarin
team 1
start 0 -150
order hold
goal primary captured for 0)");
    const int near = FindCraft("Perch"), far = FindCraft("Perch", 1), prize = FindCraft("Bream");
    FlySeconds(2);  // the goals have been looked at
    PlaceAhead(near, 50000, 0);
    PlaceAhead(far, 70000, 0);
    hands.Type("o");
    EXPECT_EQ(player.target, near);
    EXPECT_EQ(GetTargetTask(near, 0).text, 344);
    // The goal asks for the whole group, so the second craft is still wanted; the first now gets
    // the same text as Roach, which has no goal.
    world.craft[near].known_to_team[0] = 1;  // it has been inspected
    hands.Type("o");
    EXPECT_EQ(player.target, far);
    EXPECT_EQ(GetTargetTask(near, 0).text, 331);
    EXPECT_EQ(GetTargetTask(prize, 0).text, 341);
    EXPECT_EQ(GetTargetTask(FindCraft("Roach"), 0).text, 331);
}

}  // namespace
