// What a craft is fitted with, and what its energy, beam and jammer do as time passes.
#include "world/combat/craft_systems.h"

#include <algorithm>

#include "support/battle.h"
#include "world/combat/shots.h"
#include "world/contacts/hits.h"
#include "world/message_numbers.h"
#include "world/world_step.h"

namespace {

// Fixture that steps the craft systems alone: no test on it flies the craft, so positions stay
// where Place puts them and only charges, timers and shields change.
class CraftSystems : public Battle {
protected:
    // The player flies a Quoin with these lines, and a freighter stands before him.
    static CraftRecord& StartPlayer(const std::string& lines)
    {
        // The caller's lines land inside the Tench group, before the next heading, so they fit out
        // the player's own craft.
        Start("[group Tench]\ncraft Quoin\nplayer 1\n" + lines +
                  "\n[group Dray]\ncraft Dray\nteam 1\ncountermeasure jammer\norder hold",
              1);
        Place(FindCraft("Tench"), {0, 0, 0});
        Place(FindCraft("Dray"), {0, 20000, 0});
        return world.craft[FindCraft("Tench")];
    }
    static void RunSeconds(int seconds)
    {
        SetStepTicks(kTicksPerSecond);
        while (seconds-- > 0) {
            // Both countdowns are cleared before each call so that the update finds its work due
            // at once. Left running, they could make a pass do nothing and the loop would count
            // seconds that never happened.
            world.countdowns[kCraftSystemsCountdown] = 0;
            world.players[0].beam_countdown = 0;
            UpdateCraftSystems();
        }
    }
};

TEST_F(CraftSystems, ABeamHoldsItsTargetUntilItIsJammedOrEmpty)
{
    CraftRecord& craft = StartPlayer("beam 1");
    const int target = FindCraft("Dray");
    world.players[0].target = static_cast<std::uint16_t>(target);
    craft.beam_active = 1;
    craft.beam_power = 1000;
    // Enough for three seconds at 125 a second: one holding the target, one against the jammer and
    // one in which the beam runs dry. The jammed second costs energy too.
    craft.beam_energy = 3 * 125;
    Place(target, {3000, 20000, 0});  // beside the sight is near enough
    RunSeconds(1);
    EXPECT_EQ(world.craft[target].beam_effects[1], 1000);
    EXPECT_EQ(local_flight.beam_target_row, target);

    world.craft[target].countermeasure_timer = 10;
    RunSeconds(1);
    EXPECT_EQ(world.craft[target].beam_effects[1], 0);
    EXPECT_TRUE(WasShown(kMessageBeamJammed));

    RunSeconds(1);
    EXPECT_FALSE(craft.beam_active);
    EXPECT_TRUE(WasShown(kMessageBeamOff + 1));
    craft.beam_recharge = 4;
    // From empty, two seconds at this recharge setting give 500, that is 250 a second.
    RunSeconds(2);
    EXPECT_EQ(craft.beam_energy, 500);
}

TEST_F(CraftSystems, AJammerRunsOut)
{
    // After two seconds one is left and the jammer still works; the third brings the timer to
    // zero.
    StartPlayer("countermeasure jammer").countermeasure_timer = 3;
    RunSeconds(2);
    EXPECT_TRUE(IsJamming(FindCraft("Tench")));
    RunSeconds(1);
    EXPECT_FALSE(IsJamming(FindCraft("Tench")));
    EXPECT_TRUE(WasShown(kMessageJammerOff));
}

TEST_F(CraftSystems, BleedingTheGunsEndsWhenTheyAreEmpty)
{
    CraftRecord& craft = StartPlayer("");
    craft.SetBoost(true);
    // After 15 seconds 120 units are gone and 7 remain, so the boost lasts into the sixteenth
    // second.
    RunSeconds(15);  // the guns lose eight of 127 units a second
    EXPECT_TRUE(craft.IsBoosted());
    RunSeconds(1);
    EXPECT_FALSE(craft.IsBoosted());
    EXPECT_TRUE(WasShown(kMessageBoostOff));
}

TEST_F(CraftSystems, DamagedLargeShipsRechargeOnlyOnHard)
{
    // The first row gains 20 in four seconds. Each of the others changes one condition, the damage
    // or the difficulty, and gains nothing.
    const struct {
        int difficulty, hull_damage, shield;
    } cases[] = {{2, 1, 20}, {2, 0, 0}, {1, 1, 0}};
    for (const auto& [difficulty, hull_damage, shield] : cases) {
        Start("[group Frigate]\ncraft Parapet\nstatus empty-shields");
        world.mission.difficulty = static_cast<std::uint8_t>(difficulty);
        world.craft[0].hull_damage = hull_damage;
        RunSeconds(4);
        EXPECT_EQ(world.craft[0].front_shield, shield) << difficulty << ' ' << hull_damage;
    }
}

TEST_F(CraftSystems, ATypeWithoutShieldsGetsThemOnlyByItsStatus)
{
    Start("[group Bare]\ncraft Finial\n[group Fitted]\ncraft Finial\nstatus add-shields");
    EXPECT_EQ(world.craft[FindCraft("Bare")].front_shield, 0);
    EXPECT_GT(world.craft[FindCraft("Fitted")].front_shield, 0);
}

TEST_F(CraftSystems, ABarrowHasItsSwiftMissilesWhateverItsGroupCarries)
{
    for (const std::string warhead : {"none", "torpedo"}) {
        Start("[group Boat]\ncraft Barrow\nwarhead " + warhead);
        const CraftRecord& craft = world.craft[0];
        // Slot 0 follows the group's warhead line, while slot 1 holds the swift missile in both
        // rounds.
        EXPECT_EQ(HasWarheads(craft, 0), warhead != "none");
        EXPECT_TRUE(HasWarheads(craft, 1));
        EXPECT_EQ(craft.warhead_type[1], kSwiftMissile);
        EXPECT_EQ(craft.launchers, 2);
    }
}

TEST_F(Battle, ARocketMineSendsItsWarheadAfterWhoeverShootsIt)
{
    Start(
        "[group Tench]\ncraft Hackle\n"
        "[group Mine]\ncraft \"Rocket mine\"\nteam 1\nwarhead missile\nstart 0 -50");
    const int fighter = FindCraft("Tench");
    ApplyObstacleHit({}, LaunchProjectile(fighter, 0, kTovanBolt), kExtraBase);
    EXPECT_FALSE(IsInUse(kExtraBase));
    const auto missile = std::ranges::find_if(
        world.objects, [](const SpaceObject& object) { return object.type == kMissile; });
    // The row is worked out from the iterator below, so a missing missile must stop the test here.
    ASSERT_NE(missile, world.objects.end());
    EXPECT_EQ(GetShot(static_cast<int>(missile - world.objects.begin()))->target_row, fighter);
}

}  // namespace
