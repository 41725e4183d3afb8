/*
 * Fires guns, warheads and decoys in small battles and reads the result straight from the global
 * world. A test describes its craft in a short mission text, finds their rows by group name, sets
 * charges, cooldowns or ammunition by hand, and mostly calls the firing functions directly; one
 * test goes through timed inputs and WorldStep instead. Without a step no time passes, so
 * cooldowns have to be cleared by hand.
 */
#include "world/combat/weapons.h"

#include "support/battle.h"
#include "world/combat/shots.h"
#include "world/message_numbers.h"
#include "world/objects/objects.h"
#include "world/rollback/timed_inputs.h"
#include "world/scoring/kill_credit.h"
#include "world/world_step.h"

namespace {

int CountShots(int first = kShotBase, int end = kShotEnd)
{
    int count = 0;
    for (int row = first; row < end; ++row) count += IsInUse(row);
    return count;
}

// Lists the guns as digits, so guns 0 and 2 give "02". It shows a single volley only if the caller
// has filled the charges to 127 before it.
std::string GetFiredGuns(int row)  // those that have spent charge
{
    std::string guns;
    for (int i = 0; i < 4; ++i)
        if (world.craft[row].hardpoint[i].charge < 127) guns += static_cast<char>('0' + i);
    return guns;
}

TEST_F(Battle, VolleysTakeTheGunsOfABankInTurn)
{
    Start("[group Tench]\ncraft Hackle\norder patrol");
    // The modes fire one gun, a pair, the whole bank of four, or nothing.
    const struct {
        int mode;
        const char* volleys[5];
    } cases[] = {{1, {"0", "1", "2", "3", "0"}},
                 {2, {"02", "13", "02", "13", "02"}},
                 {3, {"0123", "0123", "0123", "0123", "0123"}},
                 {0, {"", "", "", "", ""}}};
    const int row = FindCraft("Tench");
    CraftRecord& craft = world.craft[row];
    for (const auto& [mode, volleys] : cases) {
        craft.fire_mode[0] = mode;
        // Set once for a mode and not for each volley, so that the turn passes on from one volley
        // to the next.
        craft.bank_first_gun[0] = 0;
        for (const char* volley : volleys) {
            for (int i = 0; i < 4; ++i) craft.hardpoint[i].charge = 127;
            craft.bank_cooldown[0] = 0;
            // Frees the shot rows, so that the volleys do not run out of them.
            for (int shot = kShotBase; shot < kShotEnd; ++shot) world.objects[shot].type = 0;
            FireGuns(row, 0);
            EXPECT_EQ(GetFiredGuns(row), volley) << mode;
            // 47 ticks for each gun that fired and 2 more: 49, 96 or 190, and just 2 when none
            // did.
            EXPECT_EQ(craft.bank_cooldown[0], 47 * std::string(volley).size() + 2);
        }
    }
    EXPECT_EQ(craft.lasers_fired, 5 + 10 + 20);
}

TEST_F(Battle, ABoltIsAsStrongAsItsGunIsCharged)
{
    Start("[group Tench]\ncraft Hackle\norder patrol");
    const int row = FindCraft("Tench");
    CraftRecord& craft = world.craft[row];
    craft.fire_mode[0] = 3;
    for (int i = 0; i < 4; ++i) craft.hardpoint[i].charge = 62 + i;  // the strong kind from 64 on
    // An empty gun gives no shot, so the three shots come from charges 63, 64 and 65: the first is
    // a plain bolt, the next a strong one.
    craft.hardpoint[0].charge = 0;
    FireGuns(row, 0);
    ASSERT_EQ(CountShots(), 3);
    const int shot = kComputerShotBase;
    EXPECT_EQ(world.objects[shot].type, kTovanBolt);
    EXPECT_EQ(world.objects[shot + 1].type, kFullTovanBolt);
    const WeaponKind& strong = GetWeaponKind(kFullTovanBolt);
    // The shooter's own speed adds to the damage as well as to the speed of the bolt.
    EXPECT_EQ(world.extensions[shot + 1].impact_damage,
              strong.damage + world.extensions[row].speed);
    EXPECT_EQ(world.extensions[shot + 1].speed, strong.speed + world.extensions[row].speed);
    // It lies ahead of its muzzle, and flies on from there.
    const Vector32 way = world.objects[shot].position - world.extensions[shot].previous;
    EXPECT_EQ(way, GetWayAhead(row, GetWeaponKind(kTovanBolt).muzzle_offset));
}

TEST_F(Battle, APlayerHasShotsOfHisOwnAndSharesTheRest)
{
    Start("[group Tench]\ncraft Hackle\nplayer 1\norder patrol", 1);
    const int row = FindCraft("Tench");
    ASSERT_EQ(world.objects[row].player, 0);
    int fired = 0;
    while (LaunchProjectile(row, 0, kTovanBolt) != kNoRow) ++fired;
    // Eight rows of the player's own and 32 shared ones; after that LaunchProjectile returns
    // kNoRow, which ends the loop.
    EXPECT_EQ(fired, 8 + 32);
    EXPECT_EQ(CountShots(kShotBase + 8, kShotBase + 12), 0);
    EXPECT_NE(LaunchProjectile(row, 4, kTorpedo), kNoRow);  // four rows are kept for warheads
}

// A server frame applies many inputs at once, and the guns cool down only after them.
TEST_F(Battle, AShortPressFiresOnceAmongSeveral)
{
    Start("[group Tench]\ncraft Hackle 2\nplayer 1\norder patrol", 2);
    constexpr int kFrame = 59, kPressed = 54, kReleased = 72, kHandTicks = 4;
    flight_clock.server_frame_step = kFrame;
    // Inputs come at 4, 8 and so on to 176. Those at 56, 60, 64 and 68 hold the trigger: the first
    // falls in the frame that ends at 59, the others in the next, and together they make one shot.
    for (int tick = kHandTicks; tick <= 3 * kFrame; tick += kHandTicks) {
        const bool fires = tick >= kPressed && tick < kReleased;
        InsertTimedInput(0, tick, {.buttons = fires})->state = InputState::Authoritative;
    }
    for (int frame = 1; frame <= 3; ++frame) WorldStep(frame * kFrame);
    EXPECT_EQ(world.players[0].lasers.fired, 1);
}

TEST_F(Battle, TheLastWarheadGivesTheGunsBack)
{
    Start("[group Tench]\ncraft Hackle\nwarhead torpedo\nplayer 1\norder patrol", 1);
    const int row = FindCraft("Tench");
    CraftRecord& craft = world.craft[row];
    PlayerRecord& player = world.players[0];
    craft.hardpoint[4].ammunition = craft.hardpoint[5].ammunition = 1;
    // The lock counts in whole spans of 236 ticks: 713 holds three, and the 5 left over add
    // nothing to homing.
    craft.lock_ticks = 3 * 236 + 5;
    player.weapon_mode = 1;

    FirePrimaryForPlayer(0);
    const int shot = kShotBase + 8;
    EXPECT_EQ(world.objects[shot].type, kTorpedo);
    EXPECT_EQ(GetShot(shot)->homing, 3);
    EXPECT_EQ(player.score, -GetWeaponKind(kTorpedo).point_cost);
    // One warhead is left, so the player stays with the launcher.
    EXPECT_EQ(player.weapon_mode, 1);
    FirePrimaryForPlayer(0);  // still loading
    EXPECT_EQ(player.warheads.fired, 1);

    craft.launcher_cooldown[0] = 0;
    FirePrimaryForPlayer(0);
    EXPECT_EQ(craft.hardpoint[4].ammunition + craft.hardpoint[5].ammunition, 0);
    EXPECT_EQ(player.weapon_mode, 0);
    EXPECT_EQ(craft.bank_cooldown[0], 118);
    EXPECT_TRUE(WasShown(kMessageWarheadFired));

    CountWeaponHit(shot);  // a hit gives the cost back
    // Two shots cost twice the price and the one hit pays back once, so one price is still owed.
    EXPECT_EQ(player.score, -GetWeaponKind(kTorpedo).point_cost);
    EXPECT_EQ(player.warheads.hits, 1);
}

TEST_F(Battle, DecoysShareTheWarheadsThatHuntTheirCraft)
{
    Start(R"(
[group Tench]
craft Hackle
team 0
order patrol
[group Perch]
craft Quoin
side kelmarin
team 1
warhead torpedo
order patrol)");
    const int prey = FindCraft("Tench"), hunter = FindCraft("Perch");
    Place(prey, {0, 0, 0});
    Place(hunter, {0, -60000, 0});
    world.craft[hunter].target_word = prey;
    const int near = LaunchProjectile(hunter, 4, kTorpedo),
              far = LaunchProjectile(hunter, 4, kTorpedo);
    for (int shot : {near, far}) AimShot(shot, prey);
    world.objects[near].position = {0, -10000, 0};
    world.objects[far].position = {0, -20000, 0};

    const int first = LaunchCountermeasure(prey);
    const int second = LaunchCountermeasure(prey);
    // The first decoy takes the nearer warhead; the second leaves that one to it and takes the
    // next.
    EXPECT_EQ(GetShot(first)->target_row, near);
    EXPECT_EQ(GetShot(second)->target_row, far);
    EXPECT_EQ(world.objects[first].heading, 0x8000);  // it leaves over the tail
    EXPECT_LT(world.objects[first].position.y, 0);
    EXPECT_EQ(world.craft[prey].countermeasure_cooldown, 472);

    // Without a warhead it goes for a hunter nearby.
    world.objects[near].type = world.objects[far].type = 0;
    // The hunter is 60000 away, which is too far; at 20000 the next decoy takes it.
    EXPECT_EQ(GetShot(LaunchCountermeasure(prey))->target_row, -1);
    Place(hunter, {0, -20000, 0});
    EXPECT_EQ(GetShot(LaunchCountermeasure(prey))->target_row, hunter);
}

}  // namespace
