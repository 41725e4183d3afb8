/*
 * Puts bolts, warheads and decoys into rows of the world's tables. A launch takes a row, lets
 * MakeShot fill it with defaults from the weapon and the launcher, and then sets speed, place and
 * target, so MakeShot must come first or it would wipe these out. One row number leads to all
 * parts of a shot: its object, its extension and its shot record. Launches return that row, or
 * kNoRow when none could be had.
 */
#include "world/combat/shots.h"

#include "model/queries.h"
#include "player/prompts.h"
#include "world/combat/weapons.h"
#include "world/contacts/threat_lists.h"
#include "world/line_numbers.h"
#include "world/message_numbers.h"
#include "world/objects/object_motion.h"
#include "world/objects/objects.h"
#include "world/objects/type_tables.h"
#include "world/reports.h"
#include "world/sound_numbers.h"
#include "world/world.h"

namespace {

// The first eight of a player's rows take bolts and the last four warheads. For player 1 these are
// kShotBase + 12 to + 19 and kShotBase + 20 to + 23.
constexpr int kLaserRows = 8, kOwnRows = 12;  // of each player
constexpr int kSharedBase = kShotBase + kPlayers * kOwnRows;
constexpr int kWarningTicks = 6 * kTicksPerSecond;
constexpr int kGroupWarheadHeight = 384;  // at which it starts above its launcher
constexpr int kDecoyReload = 2 * kTicksPerSecond;
constexpr std::uint32_t kDecoyReach = 0x8000;  // to craft; warheads are found at any distance

// Type 0 marks a free row. The row `end` itself is not searched.
int FindFreeShotRow(int first, int end)
{
    for (int row = first; row < end; ++row)
        if (world.objects[row].type == 0) return row;
    return kNoRow;
}

// A player's own rows come first, so that the others cannot use up everything. Only when the
// fitting part of them is full does the shot go to the rows that all players share, which end
// where the computer's begin.
int TakePlayerShotRow(int player, bool warhead)
{
    const int own = kShotBase + player * kOwnRows;
    int row = warhead ? FindFreeShotRow(own + kLaserRows, own + kOwnRows)
                      : FindFreeShotRow(own, own + kLaserRows);
    if (row == kNoRow) row = FindFreeShotRow(kSharedBase, kComputerShotBase);
    if (row != kNoRow) RefreshThreatLists(row);
    return row;
}

// Launchers with a negative player number are flown by no player; their shots come from the
// general allocation.
int TakeShotRow(int launcher_row, int type)
{
    const int player = world.objects[launcher_row].player;
    return player < 0 ? AllocObjectSlot(kShotClass) : TakePlayerShotRow(player, IsWarhead(type));
}

// Large craft eject their warheads straight up or down, depending on where the tube sits.
void EjectFromTube(int shot, const Vector32& tube, bool below)
{
    SpaceObject& object = world.objects[shot];
    const int offset = GetWeaponKind(object.type).muzzle_offset;
    // Pitch 0 is straight up and a half turn straight down. The offset goes along the world's z,
    // however the ship is banked.
    object.pitch = below ? kHalfTurn : 0;
    object.position = tube + Vector32{0, 0, below ? -offset : offset};
    world.extensions[shot].previous = tube;
}

// A group's own warhead may take the place of one of its team's bolts.
int TakeGroupWarheadRow(int team)
{
    // A free row is preferred. Otherwise the first shot of the team that is no warhead gives way,
    // but only among the computer's rows, so a player's shot is not lost. If there is none either,
    // the launch fails.
    const int row = AllocObjectSlot(kShotClass);
    if (row != kNoRow) return row;
    for (int shot = kComputerShotBase; shot < kShotEnd; ++shot)
        if (world.extensions[shot].kind == ObjectKind::Shot &&
            !IsWarhead(world.objects[shot].type) && world.extensions[shot].team == team) {
            RefreshThreatLists(shot);
            return shot;
        }
    return kNoRow;
}

// ---- What a decoy goes for

bool IsFlyingShot(int row)
{
    return IsInUse(row) && world.extensions[row].kind == ObjectKind::Shot;
}

// A decoy that has just been made does not count, since MakeShot leaves its target at -1.
bool IsDecoyAfter(int shot)
{
    for (int row = kShotBase; row < kShotEnd; ++row)
        if (IsFlyingShot(row) && world.objects[row].type == kDecoy &&
            GetShot(row)->target_row == shot)
            return true;
    return false;
}

// A computer's craft hunts what it has as its target. For a player's craft the target is not
// asked: it counts as a hunter whenever its team is not allied with the prey's.
bool IsHunting(int row, int prey)
{
    if (row == prey || !IsCraftPresent(row)) return false;
    const int player = world.objects[row].player;
    if (player < 0) return world.craft[row].target_word == prey;
    const int prey_team = GetGroupOf(prey).team;
    return !IsAllied(prey_team, world.players[player].team);
}

// Returns the nearest warhead that is after the craft and has no decoy yet; else whoever hunts it
// nearby; else the nearest warhead after all.
int FindDecoyTarget(int craft_row)
{
    const auto measure = [&](int row) {
        return ApproxDistance(world.objects[row].position - world.objects[craft_row].position);
    };
    // Only the hunter starts with a limit on distance, so that far craft are passed over while
    // warheads are not.
    Nearest free, taken, hunter{.distance = kDecoyReach};
    for (int row = kShotBase; row < kShotEnd; ++row)
        if (IsFlyingShot(row) && IsWarhead(world.objects[row].type) &&
            GetShot(row)->target_row == craft_row)
            (IsDecoyAfter(row) ? taken : free).Offer(row, measure(row));
    if (free.row != kNoRow) return free.row;
    for (int row = 0; row < kCraftRows; ++row)
        if (IsHunting(row, craft_row)) hunter.Offer(row, measure(row));
    return hunter.row != kNoRow ? hunter.row : taken.row;
}

// Without a target the decoy keeps what MakeShot gave it: no target and its full lifetime.
void SendDecoyToTarget(int decoy, int launcher_row)
{
    const int target = FindDecoyTarget(launcher_row);
    if (target == kNoRow) return;
    AimShot(decoy, target);
    GetShot(decoy)->homing = kBestGuidance;
    if (target < kCraftRows)
        world.extensions[decoy].lifetime /= 2;  // it follows craft for half as long
    // Shots have the player number -1, so this is heard when the decoy goes for the local player's
    // craft, not for a warhead.
    if (world.objects[target].player == local_flight.player)
        QueueVoiceMessage(kSoundWarheadWarning);
}

}  // namespace

// The shot starts at the launcher's centre with its angles and the weapon's plain speed and
// damage; callers change what differs. The row must already be theirs, as its former contents are
// overwritten.
void MakeShot(int row, int type, int launcher_row)
{
    const WeaponKind& kind = GetWeaponKind(type);
    const SpaceObject& launcher = world.objects[launcher_row];
    SpaceObject& shot = world.objects[row];
    // Rows are used again, so the serial is what tells this shot from an earlier object in the
    // same row.
    shot.serial = world.object_serial_counter++;
    shot.object_class = row < kComputerShotBase ? kPlayerShotClass : kShotClass;
    shot.type = type;
    shot.position = launcher.position;
    shot.heading = launcher.heading;
    shot.pitch = launcher.pitch;
    shot.roll = launcher.roll;
    shot.flight_group = launcher.flight_group;
    shot.frame = shot.counter = 0;
    shot.player = -1;

    ObjectExtension& extension = world.extensions[row];
    extension.kind = ObjectKind::Shot;
    extension.explosion_size = 0;
    extension.own_clock = 0;
    extension.previous = shot.position;
    extension.spin = 0;
    extension.speed = kind.speed;
    extension.speed_fraction = 0;
    extension.impact_damage = kind.damage;
    extension.lifetime = GetShotLifetime(type);
    extension.age = 1;
    extension.launcher = launcher_row;
    extension.source_type = launcher.type;
    // A launcher that has no extension lends its shot the side and team of its flight group
    // instead.
    if (ObjectExtension* from = GetExtension(launcher_row)) {
        from->fought_at = GetMissionClock();
        extension.iff = from->iff;
        extension.team = from->team;
    } else {
        const FlightGroupRecord& group = world.groups[launcher.flight_group];
        extension.iff = group.iff;
        extension.team = group.team;
    }
    extension.MarkTurned();
    // Fired by no player, and aimed at nothing.
    *GetShot(row) = {255, 0, -1, -1, 0, static_cast<std::uint16_t>(kind.speed)};
}

// The shot's type and angles must be set by now: they decide how far and which way it is moved
// from the muzzle.
void PlaceAtMuzzle(int shot_row, const Vector32& muzzle)
{
    SpaceObject& shot = world.objects[shot_row];
    world.extensions[shot_row].previous = muzzle;
    shot.position = muzzle + GetWayAhead(shot_row, GetWeaponKind(shot.type).muzzle_offset);
}

// Keeps the target's serial beside its row, so that a later object in that row can be told from
// the one aimed at. kNoRow clears the target.
void AimShot(int shot_row, int target_row)
{
    ShotRecord& shot = *GetShot(shot_row);
    const bool aimed = target_row != kNoRow;
    shot.target_row = aimed ? target_row : -1;
    shot.target_serial = aimed ? std::uint16_t{world.objects[target_row].serial} : 0;
}

int GetImpactType(int shot_type)
{
    return IsWarhead(shot_type) ? kExplosion : IsIonBolt(shot_type) ? kIonImpact : kLaserImpact;
}

// Traces a shot back to the row that launched it; anything else answers for itself.
int GetDealer(int source_row)
{
    return GetShot(source_row) ? +world.extensions[source_row].launcher : source_row;
}

Vector32 GetGunPosition(int row, int slot)
{
    return GetPlaceOn(row, GetCraftType(world.craft[row]).guns[slot].position);
}

// Counts simulation steps, rounded down, not ticks. With 16 steps a second and a distance of 8192,
// a bolt takes 8 steps and an ion bolt 4. The product is formed in 64 bits so that a great
// distance cannot overflow it.
int EstimateStepsToTarget(std::uint32_t distance, bool fires_ions)
{
    const int units_a_second = fires_ions ? 32768 : 16384;
    return static_cast<int>(std::uint64_t{step.per_second} * distance / units_a_second);
}

int LaunchProjectile(int row, int slot, int type)
{
    const int shot = TakeShotRow(row, type);
    if (shot == kNoRow) return kNoRow;
    MakeShot(shot, type, row);
    const SpaceObject& launcher = world.objects[row];
    ObjectExtension& extension = world.extensions[shot];
    // The launcher's speed is added to both speed and damage: from a craft at speed 100, each
    // grows by 100. MakeShot set the top speed without this, so it is set again. The shot has no
    // target yet; the caller gets its row.
    extension.speed += world.extensions[row].speed;
    extension.impact_damage += world.extensions[row].speed;  // a faster shot does more damage
    GetShot(shot)->top_speed = extension.speed;
    if (launcher.IsFlownByPlayer())
        extension.own_clock = world.players[launcher.player].last_input_tick;

    const Vector32 muzzle = GetGunPosition(row, slot);
    // The mount's y points up, so a negative one means a tube on the underside.
    if (IsWarhead(type) && IsLargeCraftClass(launcher.object_class))
        EjectFromTube(shot, muzzle, GetCraftType(world.craft[row]).guns[slot].position.y < 0);
    else
        PlaceAtMuzzle(shot, muzzle);
    return shot;
}

int LaunchFlightGroupWarhead(int row, int target_row)
{
    const FlightGroupRecord& group = GetGroupOf(row);
    const int type = GetTypeOfWarheadCode(group.warhead_code);
    if (type == 0) return kNoRow;
    const int shot = TakeGroupWarheadRow(group.team);
    if (shot == kNoRow) return kNoRow;
    MakeShot(shot, type, row);
    SpaceObject& object = world.objects[shot];
    // All angles at zero point the warhead straight up, away from the launcher it starts above.
    object.heading = object.pitch = object.roll = 0;
    object.position.z += kGroupWarheadHeight;
    world.extensions[shot].previous = object.position;
    // Gives a guidance from 3 to 6.
    GetShot(shot)->homing = 3 + (GetGameRandom() & 3);
    AimShot(shot, target_row);
    // Must follow AimShot, because the target's player is found through the shot's target.
    NotifyWarheadLaunch(shot);
    return shot;
}

// When no row is free it returns before the count and the cooldown are touched, so a failed launch
// costs nothing.
int LaunchCountermeasure(int row)
{
    const int decoy = TakeShotRow(row, kDecoy);
    if (decoy == kNoRow) return kNoRow;
    MakeShot(decoy, kDecoy, row);
    SpaceObject& object = world.objects[decoy];
    ObjectExtension& extension = world.extensions[decoy];
    // Both angles are needed to face exactly backward: a craft that climbs at pitch 0x3000 drops
    // its decoy at 0x5000, and a level one stays at 0x4000.
    object.heading += kHalfTurn;
    object.pitch = kHalfTurn - object.pitch;
    const int launcher_speed = world.extensions[row].speed;
    // Taken before the speed is halved, so the decoy starts slowly but may reach the full sum.
    // With speeds of 100 for the launcher and 200 for the decoy, it starts at 100 and may reach
    // 300.
    GetShot(decoy)->top_speed = launcher_speed + extension.speed;
    extension.impact_damage += launcher_speed;
    extension.speed /= 2;
    // A model's y grows toward the rear, so this sets the decoy clear of the launcher's stern by
    // its own length.
    MoveObjectBy(
        decoy, GetWayAhead(decoy, GetModelSize(kDecoy).y + GetModelMax(world.objects[row].type).y));

    const int player = world.objects[row].player;
    // For a craft without a player, -1 becomes 255, the same mark that MakeShot uses for no owner.
    GetShot(decoy)->owner = static_cast<std::uint8_t>(player);
    CraftRecord& craft = world.craft[row];
    // A count of 0 does not stop the launch here; it only is not lowered further.
    if (!HasStatus(world.objects[row].flight_group, kNeverDepletes) &&
        craft.countermeasure_count > 0)
        --craft.countermeasure_count;
    craft.countermeasure_cooldown = kDecoyReload;
    SendDecoyToTarget(decoy, row);
    if (player >= 0) PlayProjectileSound(decoy, player);
    return decoy;
}

void NotifyWarheadLaunch(int shot_row)
{
    const int target = GetShot(shot_row)->target_row;
    if (target < 0 || !IsInUse(target)) return;
    const int player = world.objects[target].player;
    // A prompt that is already showing is not replaced, and then the message and the wingman's
    // call are left out too.
    if (player < 0 || world.players[player].prompt_kind != 0) return;
    PlayerRecord& record = world.players[player];
    record.prompt_kind = static_cast<std::uint8_t>(Prompt::TakeTarget);
    record.prompt_object = shot_row;
    record.prompt_from = kNoRow;
    record.prompt_timer = kWarningTicks;
    // Every player's record gets the prompt, but text and voice are only for the one at this
    // machine.
    if (player != local_flight.player) return;
    ShowFlightMessage(kMessageWarheadAfterYou, player);
    SayFlightGroupLine(player, kAnyWingman, kWingmanWarheadComing, kAnyLine, record.craft_row,
                       kAlways);
}
