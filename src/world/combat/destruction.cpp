/*
 * Ends the life of a craft and makes explosions. BreakUp first settles what hangs on the craft,
 * from the kill credit and the pilot to docked neighbours and the reports, and then picks one of
 * three ends: burning out, blowing up at once, or tumbling apart. Each of these sets a lifetime
 * and a state in the craft's row. TurnIntoExplosion is the step shared by new explosions and by
 * objects that burst where they are.
 */
#include "world/combat/destruction.h"

#include <algorithm>

#include "model/queries.h"
#include "player/seats.h"
#include "world/combat/craft_systems.h"
#include "world/combat/shots.h"
#include "world/line_numbers.h"
#include "world/message_numbers.h"
#include "world/mission/player_craft.h"
#include "world/objects/effects.h"
#include "world/objects/objects.h"
#include "world/objects/type_tables.h"
#include "world/reports.h"
#include "world/scoring/group_events.h"
#include "world/scoring/kill_credit.h"
#include "world/sound_numbers.h"
#include "world/world.h"

namespace {

constexpr int kLargestTornApart = 1095;  // larger fighters blow up whole
constexpr int kPlayerTumbleTicks = 3 * kTicksPerSecond;

// The loss is charged for every craft, while the rest concerns a player's craft alone. On the
// training course nobody is killed; there the mission ends if the pilot is the local player.
void KillPilot(int row, int killer, int player)
{
    const int credited_player = ChargeLossPenalty(row, Loss::ShotDown);
    if (player < 0) return;
    KeepCraftSettings(player);
    if (!world.mission.course_on)
        KillPlayer(player, killer, credited_player);
    else if (player == local_flight.player)
        world.mission.over = 1;
    world.countdowns[kArrivalCountdown] = 0;  // his next craft may come at once
}

void ReleaseFrom(int row)
{
    for (int other = 0; other < kCraftRows; ++other) {
        CraftRecord& craft = world.craft[other];
        if (!IsInUse(other)) continue;
        // A link left behind would point at a row that no longer holds this craft.
        if (craft.carried_row == row) craft.carried_row = -1;
        if (craft.docked_to == row) craft.docked_to = -1;
    }
}

void ReportLoss(int row, int killer)
{
    ShowCraftMessage(row, kMessageDestroyed);
    const int player = local_flight.player;
    const PlayerRecord& local = world.players[player];
    constexpr int kThreeIn4 = 0xc000, kFiveIn8 = 0xa000;
    if (GetGroupOf(row).team == local.team) {
        // The dying wingman speaks first; if his line is not said, any comrade may speak of the
        // loss.
        if (!SayFlightGroupLine(player, row, kWingmanDying, kAnyLine, row, kThreeIn4))
            SayFlightGroupLine(player, kAnyWingman, kWingmanComradeLost, kAnyLine, row, kThreeIn4);
    } else if (IsCraft(killer) && killer != local.craft_row &&
               GetGroupOf(killer).team == local.team) {
        const bool small = IsLighterThanTransport(world.objects[row].object_class);
        SayFlightGroupLine(player, killer, small ? kWingmanKilledFighter : kWingmanKilledShip,
                           kAnyLine, row, small ? kAlways : kFiveIn8);
    }
    SayReactionLine(kAboutCraft, kLineDestroyed, row, kAlways);
}

// ---- How it dies

int FindWing(int row, bool right)
{
    const int type = world.objects[row].type;
    const int count = GetModelComponentCount(type);
    if (count < 2) return -1;
    for (int i = 0; i < count; ++i) {
        const int part = GetComponentType(type, i);
        // Wings already lost are passed over, and one whose centre lies at x = 0 counts as a left
        // one.
        if (world.craft[row].component_state[i] == kComponentIntact &&
            (part == kWing || part == kRotatingWing) &&
            (GetComponentCentre(type, i).x > 0) == right)
            return i;
    }
    return -1;
}

// The wing flies off to its side, and the craft is pushed half as far.
void TearOffWing(int row, int wing, bool right)
{
    // Bit 14 is forced on, so the spin lies from 16384 to 32767. In the same way the push lies
    // from 2048 to 4095.
    const int spin = (GetGameRandom() & 0x3fff) | 0x4000;
    const int push = (GetGameRandom() & 0x7ff) | 0x800;
    const int sign = right ? 1 : -1;
    const int piece = TearOffComponent(row, wing);
    if (piece == kNoRow) return;
    world.extensions[piece].spin = sign * spin;
    world.objects[piece].heading += sign * push;
    world.extensions[piece].MarkTurned();
    world.objects[row].heading += sign * push / 2;
    world.extensions[row].MarkTurned();
    PlaySoundEffect(kSoundPartTornOff + (GetLocalRandom() & 1), row, local_flight.player);
}

bool BlowsUpWhole(int row)
{
    const SpaceObject& object = world.objects[row];
    const bool is_big_fighter =
        object.object_class == kFighterClass && object_types[object.type].size > kLargestTornApart;
    // The random draw is reached when nothing before it has decided and a player flies the craft;
    // one time in 4 he blows up at once.
    return is_big_fighter || object.type == kAerialArray || world.extensions[row].speed == 0 ||
           (object.IsFlownByPlayer() && GetGameRandom() < 0x4000);
}

void BlowUp(int row)
{
    world.extensions[row].lifetime = 1;
    world.craft[row].state = CraftState::Gone;
    PlaySoundEffect(kSoundLargeBlast, row, local_flight.player);
}

void TumbleApart(int row)
{
    const bool right = GetGameRandom() & 1;
    const int wing = FindWing(row, right);
    if (wing >= 0) TearOffWing(row, wing, right);
    const int spin = DrawTumble(row);
    world.extensions[row].spin = right ? spin : -spin;
    // The sum below gives 1 to 11 seconds, with the middle values likelier. Both numbers are drawn
    // even for a player, whose time is fixed.
    const int first = GetGameRandom() & 3, second = GetGameRandom() & 7;
    const bool is_player = world.objects[row].IsFlownByPlayer();
    world.extensions[row].lifetime =
        is_player ? kPlayerTumbleTicks : (first + second + 1) * kTicksPerSecond;
    world.craft[row].state = CraftState::Dying;
}

void BurnOut(int row)  // a hull that does not come apart
{
    constexpr int kLongestLifetime = 32767;
    const int spin = DrawTumble(row);
    world.extensions[row].spin = GetGameRandom() & 1 ? spin : -spin;
    const int wreck_time = GetGroupOf(row).burn_time;  // 1 and on: in steps of 5 seconds from 0
    // A burn time of 3 gives 2 * 5 seconds and one tick. The extra tick keeps the lifetime above 0
    // when the burn time is 1. With 0 the wreck lasts 8 to 15 seconds.
    const int ticks = wreck_time != 0 ? (wreck_time - 1) * 5 * kTicksPerSecond + 1
                                      : ((GetGameRandom() & 7) | 8) * kTicksPerSecond;
    world.extensions[row].lifetime = std::min(ticks, kLongestLifetime);
    world.craft[row].state = CraftState::Dying;
}

}  // namespace

void PlayExplosionSound(int row)
{
    PlaySoundEffect(kSoundBlast + (GetLocalRandom() & 3), row, local_flight.player);
}

int DrawTumble(int row)
{
    // Starts between 8192 and 24575 and is halved until it fits: 20000 with a limit of 6000
    // becomes 10000, then 5000. The limit must not be negative, or the loop would never end.
    // Callers choose the sign.
    int spin = (GetGameRandom() & 0x3fff) + 8192;
    const int top = GetCraftType(world.craft[row]).wreck_spin;
    while (spin > top) spin /= 2;
    return spin;
}

// Changes the object in place but leaves its position, heading, speed and flight group alone, so
// callers must see to those.
void TurnIntoExplosion(int row, int type)
{
    SpaceObject& object = world.objects[row];
    object.type = type;
    object.object_class = kExplosionClass;
    object.frame = object_types[type].start_frame;
    object.roll = 0;
    ObjectExtension& extension = world.extensions[row];
    extension.kind = ObjectKind::Explosion;
    extension.explosion_size = 0;
    extension.lifetime = extension.age = 0;
    extension.spin = 0;
    extension.MarkTurned();
}

int CreateExplosion(int type, const Vector32& position)
{
    const int row = AllocObjectSlot(kExplosionClass);
    if (row == kNoRow) return kNoRow;
    SpaceObject& object = world.objects[row];
    object.serial = world.object_serial_counter++;
    object.position = position;
    object.heading = object.pitch = 0;
    object.flight_group = kNoFlightGroup;
    object.player = -1;
    ObjectExtension& extension = world.extensions[row];
    // The previous position must match the new one, or the explosion would seem to have moved here
    // from elsewhere.
    extension.previous = position;
    extension.own_clock = 0;
    extension.speed = extension.speed_fraction = 0;
    TurnIntoExplosion(row, type);
    return row;
}

void DestroyObject(int row, int impact_type)
{
    world.extensions[row].speed = 0;
    TurnIntoExplosion(row, impact_type);
    PlayExplosionSound(row);
}

bool BreakUp(int row, int source_row)
{
    const int player = world.objects[row].player;
    const int killer = GetDealer(source_row);
    if (killer >= 0) AwardKillCredit(killer, row);
    KillPilot(row, killer, player);
    RecordCraftRemoved(row, kEventDestroyed);
    ReleaseFrom(row);
    if (player < 0) HoldFire(world.craft[row]);
    ReportLoss(row, killer);

    if (!HasFuselage(world.objects[row].type)) {
        BurnOut(row);
    } else if (BlowsUpWhole(row)) {
        // The large blast is heard in place of the blow, so the caller is told to leave the blow
        // silent.
        BlowUp(row);
        return false;
    } else {
        TumbleApart(row);
    }
    return true;
}
