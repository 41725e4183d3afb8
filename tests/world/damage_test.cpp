/*
 * These tests call the damage and hit functions directly on craft of a small mission and compare
 * shields, hull, parts, counters and messages with worked numbers. A shot is first built in a
 * fixed row by Shoot, then handed to ApplyDamage when only the amount and side matter, or to
 * ApplyShotHit when the direction, the aim or the kind of shot decides what happens. Both work on
 * the global world, so a test starts its mission before it looks up rows, and loops whose cases
 * would disturb each other start it again for each case.
 */
#include "world/combat/damage.h"

#include <cstring>

#include "support/battle.h"
#include "world/combat/ship_systems.h"
#include "world/combat/shots.h"
#include "world/contacts/collision.h"
#include "world/contacts/hit_code.h"
#include "world/contacts/hits.h"
#include "world/message_numbers.h"
#include "world/objects/object_motion.h"
#include "world/objects/objects.h"
#include "world/rollback/snapshot.h"
#include "world/scoring/group_events.h"

namespace {

// The order of the groups matters: Tench is group 0 and Roach group 2, and tests use these numbers
// directly in the statistics. Tench stands alone against the other three, which share a side and a
// team. Perch is flown by a second player only where a test starts the mission with two.
constexpr const char* kDuel = R"(
[group Tench]
craft Hackle
side tovan
team 0
player 1
order patrol
[group Perch]
craft Quoin
side kelmarin
team 1
player 2
order patrol
[group Roach]
craft Dray
side kelmarin
team 1
order patrol
[group Bleak]
craft Parapet
side kelmarin
team 1
order patrol)";

int Shoot(int shooter, int type, int damage)
{
    // Every call reuses this row, so a new shot replaces the one before. Apply a shot before
    // making the next.
    const int row = 180;
    MakeShot(row, type, shooter);
    // Damage and owner are set after MakeShot so that the test's values are the ones that count,
    // whatever the type of shot would bring with it.
    world.extensions[row].impact_damage = damage;
    GetShot(row)->owner = static_cast<std::uint8_t>(world.objects[shooter].player);
    return row;
}

TEST_F(Battle, AShieldTakesItsSidesHitsAndIsEvenedOut)
{
    Start(kDuel, 1);
    const int player = FindCraft("Tench"), foe = FindCraft("Perch");
    // Front and rear before, damage and side, front, rear and hull after.
    const struct {
        // Side 0 is the front and 1 the rear. In the first row the front falls to 1500 against
        // 2000, and half the difference of 500 moves over, giving 1750 each. In the fourth the
        // front falls to 0 and half of 1001, rounded down, moves: 500 and 501. In the fifth the
        // front stops 500 of 700, the hull takes 200, and then the rear shares its 1000. Shields
        // are thus evened out after the hull has paid, and only towards the side that was hit.
        int front, rear, damage, side, front_left, rear_left, hull;
    } cases[] = {
        {2000, 2000, 500, 0, 1750, 1750, 0},  // half the difference moves over
        {2000, 2000, 500, 1, 1750, 1750, 0},
        {3000, 1000, 500, 0, 2500, 1000, 0},  // the hit side is still the stronger one
        {500, 1001, 500, 0, 500, 501, 0},     // the side stops a blow of its own strength
        {500, 1000, 700, 0, 500, 500, 200},
        {0, 0, 700, 1, 0, 0, 700},
    };
    CraftRecord& craft = world.craft[player];
    for (const auto& [front, rear, damage, side, front_left, rear_left, hull] : cases) {
        craft.front_shield = front;
        craft.rear_shield = rear;
        craft.hull_damage = 0;
        ApplyDamage(player, kHitAsWhole, Shoot(foe, kTovanBolt, damage), side);
        EXPECT_EQ(craft.front_shield, front_left) << damage << " at " << side;
        EXPECT_EQ(craft.rear_shield, rear_left) << damage << " at " << side;
        EXPECT_EQ(craft.hull_damage, hull) << damage << " at " << side;
    }
    EXPECT_EQ(craft.shield_mode, 1);
}

TEST_F(Battle, DamageIsMeasuredByTheHullAndBookedByItsDealer)
{
    Start(kDuel, 1);
    const int player = FindCraft("Tench"), foe = FindCraft("Perch");
    // The armour divides the raw damage before it is booked: 1600 against 16 counts as 100. All
    // amounts used here are multiples of 16, so no rounding hides a wrong divisor.
    const struct {
        const char* target;
        int armour;
    } cases[] = {{"Perch", 1}, {"Roach", 4}, {"Bleak", 16}};
    for (const auto& [target, armour] : cases) {
        const int row = FindCraft(target);
        ApplyDamage(row, kHitAsWhole, Shoot(player, kTovanBolt, 1600), 0);
        EXPECT_EQ(world.craft[row].damage_total, 1600 / armour) << target;
        // A player's damage is booked under the player and also under his group, both of which are
        // number 0 here.
        EXPECT_EQ(world.craft[row].damage_by_player[0], 1600 / armour);
        EXPECT_EQ(world.craft[row].damage_by_group[0], 1600 / armour);
        // Perch is flown by no player in this mission, so its damage goes to the entry by rank. In
        // the first case it shoots itself, and the booking is the same.
        ApplyDamage(row, kHitAsWhole, Shoot(foe, kTovanBolt, 160), 0);
        EXPECT_EQ(world.craft[row].damage_by_rank[0], 160 / armour);
        // Heat has no shooter, yet the armour divides it too: 32 against 16 leaves 2.
        ApplyHeat(row, 32);
        EXPECT_EQ(world.craft[row].damage_unowned, 32 / armour);
    }
    // Nothing happens ahead of the host, nor to those whom the mission spares.
    const CraftRecord before = world.craft[player];
    step.predicting = true;
    ApplyDamage(player, kHitAsWhole, Shoot(foe, kTovanBolt, 160), 0);
    // The flag has to be cleared before the second shot. Otherwise that one would be ignored for
    // predicting, and the check of the invulnerable group would prove nothing.
    step.predicting = false;
    world.groups[0].status_2 = kInvulnerable;
    ApplyDamage(player, kHitAsWhole, Shoot(foe, kTovanBolt, 160), 0);
    // Comparing the whole record catches a change to any field, including the tallies of who did
    // the damage.
    EXPECT_EQ(std::memcmp(&before, &world.craft[player], sizeof before), 0);
}

TEST_F(Battle, ACraftCanDieWhileItStillArrives)
{
    Start("[group Late]\ncraft Quoin\nafter 0:01\norder patrol");
    FlySeconds(3);
    const int late = FindCraft("Late");
    ASSERT_NE(late, kNoRow);
    // This guards the premise: at this speed the craft is still arriving when it is hit. If it had
    // already slowed down, the test would pass without touching the case it is about.
    ASSERT_GT(world.extensions[late].speed, 1000);  // it comes out of its jump
    ApplyDamage(late, kHitAsWhole, kNoSource, 0);
    FlySeconds(20);
    EXPECT_EQ(FindCraft("Late"), kNoRow);
    EXPECT_EQ(world.group_stats[0].counters[kEventDestroyed], 1);
}

TEST_F(Battle, IonBoltsDisableACraftOnce)
{
    Start(kDuel, 1);
    const int player = FindCraft("Tench"), target = FindCraft("Roach");
    CraftRecord& craft = world.craft[target];
    // Without the front shield the bolts reach the craft's systems at once, so the number of hits
    // needed depends on the type alone.
    craft.front_shield = 0;
    const int tolerance = GetCraftType(craft).ion_hits_to_disable;
    // A full ion bolt counts as two hits, hence the step of two. A type that tolerates 6 would be
    // disabled by three of these.
    for (int hits = 0; hits < tolerance; hits += 2)
        ApplyDamage(target, kHitAsWhole, Shoot(player, kFullIonBolt, 400), 0);
    EXPECT_EQ(craft.systems_working, 0);
    EXPECT_EQ(craft.hull_damage, 0);
    EXPECT_TRUE(WasReported("craft message " + std::to_string(target) + " 137"));
    // One more bolt on a craft that is already disabled must not raise the count again.
    ApplyDamage(target, kHitAsWhole, Shoot(player, kFullIonBolt, 400), 0);
    EXPECT_EQ(world.group_stats[2].counters[kEventDisabled], 1);

    // A craft that leaves the mission disabled is not "no longer to be disabled".
    RecordCraftRemoved(target, kEventDestroyed);
    EXPECT_EQ(world.group_stats[2].counters[kEventNeverDisabled], 0);
}

TEST_F(Battle, APlayersSystemsGoOutAndWaitForRepair)
{
    Start(kDuel, 1);
    const int player = FindCraft("Tench"), foe = FindCraft("Perch");
    CraftRecord& craft = world.craft[player];
    Place(player, {0, 0, 0});
    Contact contact;
    // The shot's way is written out by hand: from 100 units up the y axis to the craft at the
    // origin.
    contact.mover = {{0, 100, 0}, {0, 0, 0}};
    ApplyShotHit(contact, Shoot(foe, kStunMissile, 0), player, kHitAsWhole);
    EXPECT_FALSE(craft.systems_working & kLaserBit);
    EXPECT_EQ(craft.repair_marker[kLaserSystemIndex], 0);
    // The laser system is out at once and waits with a countdown of 25 at marker 0. The charge of
    // the gun is lost as well, so repair alone does not give back a loaded gun.
    EXPECT_EQ(craft.repair_countdown[kLaserSystemIndex], 25);
    EXPECT_EQ(craft.hardpoint[0].charge, 0);
    EXPECT_TRUE(WasReported("message 86 for 0: 92 87"));
    EXPECT_EQ(craft.damage_total, 0);
}

// Lets a shot meet the target along its way.
void Hit(int shooter, int type, int target, bool from_behind = false)
{
    // The loaded contact is overwritten so that only the direction counts, not where the two craft
    // stand. The shot moves 100 units against the target's heading for a hit from the front, and
    // along it for one from behind.
    Contact contact = LoadContact(shooter, target);
    contact.target = {};
    contact.mover = {{}, GetWayAhead(target, from_behind ? 100 : -100)};
    ApplyShotHit(contact, Shoot(shooter, type, 100), target, kHitAsWhole);
}

TEST_F(Battle, AStunMissileSilencesTheGunsAndDoesNoDamage)
{
    Start(kDuel, 1);
    const int player = FindCraft("Tench"), fighter = FindCraft("Perch"), ship = FindCraft("Bleak");
    Hit(player, kStunMissile, fighter);
    Hit(player, kStunMissile, ship);
    // Craft without a player are silenced by a timer, which runs twice as long for the large ship.
    // For the player below, the laser system fails instead and has to be repaired.
    EXPECT_EQ(world.craft[fighter].disabled_timer, 15 * kTicksPerSecond);
    EXPECT_EQ(world.craft[ship].disabled_timer, 30 * kTicksPerSecond);

    Hit(fighter, kStunMissile, player);
    EXPECT_EQ(world.craft[player].hardpoint[0].charge, 0);
    EXPECT_FALSE(world.craft[player].systems_working & kLaserBit);
    EXPECT_TRUE(WaitsForRepair(world.craft[player], kLaserSystemIndex));
    EXPECT_TRUE(WasReported("message 86 for 0: 92 87"));
    // The lasers are out already, so the second missile has nothing left to take and another
    // message is shown.
    Hit(fighter, kStunMissile, player);
    EXPECT_TRUE(WasShown(kMessageStunnedWithoutGuns));
    // Hit gives every shot a damage of 100, so zero here shows that the stun missile drops it and
    // not that there was none.
    for (const int row : {player, fighter, ship}) EXPECT_EQ(world.craft[row].damage_total, 0);
}

TEST_F(Battle, AJammerTurnsWarheadsAwayButNotFromAPlayersFront)
{
    // The first two rows differ only in direction and the third swaps the missile for a bolt,
    // which a jammer does not stop. The last shows that a craft without a player is protected from
    // the front too.
    const struct {
        const char* target;
        int type;
        bool from_behind, hurts;
    } cases[] = {{"Tench", kMissile, true, false},
                 {"Tench", kMissile, false, true},
                 {"Tench", kTovanBolt, true, true},
                 {"Perch", kMissile, false, false}};
    for (const auto& [name, type, from_behind, hurts] : cases) {
        Start(kDuel, 1);
        const int target = FindCraft(name);
        world.craft[target].countermeasure_kind = kTimedJammer;
        world.craft[target].countermeasure_timer = 5;
        Hit(FindCraft("Roach"), type, target, from_behind);
        EXPECT_EQ(world.craft[target].damage_total != 0, hurts) << name << type << from_behind;
        // The message is for the player whose craft was spared. Perch also turns its missile away,
        // but nobody is told.
        EXPECT_EQ(WasShown(kMessageWarheadTurnedAway), !hurts && world.objects[target].player == 0);
    }
}

TEST_F(Battle, AnIonBoltDisablesAMineOnceAndALaserDestroysIt)
{
    Start(std::string(kDuel) + "\n[group Mine]\ncraft \"Gun mine\"\nteam 1", 1);
    const int player = FindCraft("Tench"), mine = kExtraBase;
    const FlightGroupStats& stats = world.group_stats[FindGroup("Mine")];
    // The strength must start above zero, or finding it at zero after the ion bolts would say
    // nothing.
    ASSERT_NE(world.objects[mine].strength, 0);
    // Each bolt carries a damage of only 1, so the type of shot decides the outcome. The second
    // bolt finds the mine disabled and must not be counted again.
    for (int hit = 0; hit < 2; ++hit) ApplyObstacleHit({}, Shoot(player, kIonBolt, 1), mine);
    EXPECT_TRUE(IsInUse(mine));
    EXPECT_EQ(world.objects[mine].strength, 0);
    EXPECT_EQ(stats.counters[kEventDisabled], 1);
    ApplyObstacleHit({}, Shoot(player, kTovanBolt, 1), mine);
    EXPECT_FALSE(IsInUse(mine));
    EXPECT_EQ(stats.counters[kEventDestroyed], 1);
}

TEST_F(Battle, AStrayShotOfAFriendMakesNoEnemy)
{
    for (const bool is_meant : {false, true}) {
        Start(kDuel, 1);
        const int pilot = FindCraft("Perch"), ship = FindCraft("Roach");
        const int shot = Shoot(pilot, kKelmarinBolt, 1);
        // Both rounds hit the same friendly ship; only the target the shot was aimed at differs.
        // The ship takes the pilot for an enemy when it was the target itself, not when it was in
        // the way of a shot at Tench.
        AimShot(shot, is_meant ? ship : FindCraft("Tench"));
        ApplyShotHit(LoadContact(pilot, ship), shot, ship, kHitAsWhole);
        EXPECT_EQ(world.craft[ship].attacker_row == pilot, is_meant);
        EXPECT_EQ(world.craft[ship].last_shooter == pilot, is_meant);
    }
}

// Saving the world clears the row of a craft that has jumped: it looks like one of group 0.
TEST_F(Battle, AShotThatOutlivesItsCraftMakesNoEnemy)
{
    for (const bool has_jumped : {false, true}) {
        Start(kDuel, 1);
        const int pilot = FindCraft("Tench"), ship = FindCraft("Roach");
        const int shot = Shoot(pilot, kMissile, 1);
        // The craft is removed after its missile was made, so the shot still names a row whose
        // craft is gone. The row must not be read as a living shooter, whether the craft was
        // destroyed or jumped.
        RecordCraftRemoved(pilot, has_jumped ? kEventLeftByHyperspace : kEventDestroyed);
        if (has_jumped) world.objects[pilot].type = 0;
        SaveWorld();
        ApplyShotHit(LoadContact(shot, ship), shot, ship, kHitAsWhole);
        EXPECT_EQ(world.craft[ship].last_shooter, kNoRow) << has_jumped;
    }
}

// A ship forgives its own side some hits, but not the seventh bolt or the second warhead.
TEST_F(Battle, FriendsFightBackAtLast)
{
    for (const auto& [type, hits] : {std::pair{kTovanBolt, 7}, {kTorpedo, 2}}) {
        Start(kDuel, 2);
        const int player = FindCraft("Perch"), ship = FindCraft("Roach");
        ASSERT_EQ(world.objects[player].player, 1);
        for (int i = 1; i <= hits; ++i) {
            // The check comes before each shot and so judges the ones before it: six bolts or one
            // torpedo leave the ship peaceful, and the last hit turns it.
            EXPECT_EQ(world.craft[ship].attacker_row, kNoRow) << type;
            ApplyShotHit(LoadContact(player, ship), Shoot(player, type, 1), ship, kHitAsWhole);
        }
        EXPECT_EQ(world.craft[ship].attacker_row, player) << type;
    }
}

TEST_F(Battle, APartTakesItsShareBeforeTheHull)
{
    Start(kDuel, 1);
    const int player = FindCraft("Tench"), ship = FindCraft("Bleak");
    CraftRecord& craft = world.craft[ship];
    craft.front_shield = 0;
    int turret = 0;
    while (GetComponentType(kParapet, turret) != kGunTurret) ++turret;
    // One unit of a part's strength stands for 16 points of damage after armour. The armour of
    // this ship is also 16, so raw shots are multiplied by 16 below to land as the number in
    // brackets.
    const int strength = craft.component_strength[turret] * 16;
    ASSERT_GT(strength, 32);
    // Hit codes for parts start at 1, hence turret + 1. The shot leaves 32 points in the part,
    // which is 2 units, and the hull is not touched.
    ApplyDamage(ship, turret + 1, Shoot(player, kTovanBolt, 16 * (strength - 32)), 0);
    EXPECT_EQ(craft.component_strength[turret], 2);
    EXPECT_EQ(craft.hull_damage, 0);
    // 40 points arrive against the 32 that are left: the turret is destroyed and the other 8 go
    // through to the hull.
    ApplyDamage(ship, turret + 1, Shoot(player, kTovanBolt, 16 * 40), 0);
    EXPECT_EQ(craft.component_strength[turret], 0);
    EXPECT_EQ(craft.component_state[turret], 2);
    EXPECT_EQ(craft.hull_damage, 8);  // what the turret could not take
    EXPECT_TRUE(WasReported("group line 0 -1 23 2 " + std::to_string(ship)));  // well shot
}

}  // namespace
