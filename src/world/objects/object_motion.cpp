/*
 * Carries objects through one step of the world. MoveObjects updates the players' eye offsets
 * first and then takes the rows one after another, or just the one in step.single_row. For a row,
 * StepObject lets the lifetime run down, which may end the object, notes the old position, applies
 * the spin and moves the object in the way of its class: craft add a push and take a carried craft
 * along, guided shots turn toward their target first. The shared step says how much time passes,
 * and the cached forward vector gives the direction, so it must be renewed after an object has
 * turned.
 */
#include "world/objects/object_motion.h"

#include <algorithm>

#include "ai/manoeuvres.h"
#include "model/queries.h"
#include "world/combat/component_damage.h"
#include "world/combat/craft_systems.h"
#include "world/combat/destruction.h"
#include "world/combat/shots.h"
#include "world/mission/player_craft.h"
#include "world/mission/training_course.h"
#include "world/objects/craft_motion.h"
#include "world/objects/effects.h"
#include "world/objects/objects.h"
#include "world/objects/type_tables.h"
#include "world/scoring/group_events.h"
#include "world/world.h"
#include "world/world_step.h"

namespace {

int DrawSmallExplosion()
{
    // The low bit of the random number picks kSmallExplosion or the type right after it, so these
    // two must stay neighbours among the object types.
    return kSmallExplosion + (GetGameRandom() & 1);
}

// ---- The end of a lifetime

void ExpireCraft(int row)
{
    // Read before DestroyObject, because the explosion's size is looked up below, after that call,
    // by the type that the craft had.
    const int type = world.objects[row].type;
    if (world.objects[row].object_class == kFighterClass) {
        // The loop ends when ShedComponent finds no further piece to break away; all this comes
        // before the row itself is destroyed.
        while (ShedComponent(row)) {}
        DestroyObject(row, DrawSmallExplosion());
    } else if (HasFuselage(type)) {
        DestroyObject(row, kLargeExplosion);
    } else {
        SetOffGreatExplosion(row);
        DestroyObject(row, kLargeExplosion);
        world.extensions[row].explosion_size =
            static_cast<std::uint8_t>(object_types[type].size / 512);
    }
    RecordCraftRemoved(row, kEventDestroyed);
}

// Craft, warheads and debris end in an explosion. Anything else, such as a shot that is no
// warhead, just gets type 0, which frees its row at once.
void ExpireObject(int row)
{
    SpaceObject& object = world.objects[row];
    if (IsCraftClass(object.object_class)) {
        ExpireCraft(row);
    } else if (IsShotClass(object.object_class) && IsWarhead(object.type)) {
        DestroyObject(row, kExplosion);
    } else if (object.object_class == kDebrisClass) {
        DestroyObject(row, DrawSmallExplosion());
    } else {
        object.type = 0;
    }
}

// A lifetime of 0 means that the object has no time limit, so it is not counted down. The floor of
// 0 makes a step that is longer than the rest end it exactly: 3 less 5 ticks gives 0, and the
// object expires in this step.
void CountLifetime(int row)
{
    ObjectExtension& extension = world.extensions[row];
    if (extension.lifetime == 0) return;
    extension.lifetime = static_cast<std::int16_t>(std::max(extension.lifetime - step.ticks, 0));
    if (extension.lifetime == 0) ExpireObject(row);
}

// ---- Spin

// Returns how much spin a craft loses after it has bounced off something.
constexpr int GetSpinLoss(int ticks)
{
    // At 4096 a second, a spin of 8192 dies away in two seconds.
    return ticks * 4096 / kTicksPerSecond;
}

// A spin stays constant unless the object is a craft with a last_contact. Then it fades toward 0
// from either side, and the max and min keep it from crossing over and growing the other way.
void Spin(int row)
{
    ObjectExtension& extension = world.extensions[row];
    if (extension.spin == 0) return;
    if (IsCraft(row) && world.craft[row].last_contact != -1) {
        const int loss = GetSpinLoss(step.ticks);
        const int spin = extension.spin;
        extension.spin = static_cast<std::int16_t>(spin > 0 ? std::max(spin - loss, 0)
                                                            : std::min(spin + loss, 0));
        // Once the contact is cleared, a spin that the craft gets later does not fade until
        // last_contact is set again.
        if (extension.spin == 0) world.craft[row].last_contact = -1;
    }
    world.objects[row].roll += GetSpinTurn(extension.spin, step.ticks);
    extension.matrix_is_stale = 1;  // a roll leaves the forward vector as it is
}

// ---- Craft

// Returns this step's part of the craft's push. Formations and dockings hold by displacements that
// are paid out a little at a time.
Vector32 TakePush(int row)
{
    CraftRecord& craft = world.craft[row];
    // A disabled craft does not move by its push, but what is pending stays in the record.
    if (craft.IsDisabled()) return {0, 0, 0};
    const int rate = craft.manoeuvre == Manoeuvre::Board     ? 250  // units a second
                     : craft.manoeuvre == Manoeuvre::DropOff ? 750
                                                             : GetCraftType(craft).push_rate;
    const auto take = [&](std::int32_t& pending) {
        // The clamp comes before the product, which limits the speed and keeps the product small.
        // In a step of a twentieth of a second at rate 250, a pending 1000 pays out 12 and a
        // pending 100 pays out 5. A pending 19 would round to 0 and never finish, so it is paid
        // whole.
        int part = std::clamp(pending, -rate, rate) * step.ticks / kTicksPerSecond;
        if (part == 0) part = pending;  // the last bit at once
        pending -= part;
        return part;
    };
    Vector32 pending = craft.push;
    const Vector32 push = {take(pending.x), take(pending.y), take(pending.z)};
    craft.push = pending;
    return push;
}

// Must run after the carrier has moved, since the carried craft's place is worked out from the
// carrier's present position and rotation. The carried craft's own angles are not touched here.
void MoveCarriedObject(int row)
{
    const int carried = world.craft[row].carried_row;
    if (carried < 0 || !IsCraft(carried)) return;
    const DockPoints& own = GetCraftType(world.craft[row]).dock_points;
    const DockPoints& its = GetCraftType(world.craft[carried]).dock_points;
    const bool is_large = IsLargeCraftClass(world.objects[carried].object_class);
    const bool both_large = is_large && IsLargeCraftClass(world.objects[row].object_class);
    // Brings the two docking heights together: with the carrier's at -50 and the carried craft's
    // at 30, the carried craft lies at -80, so its own point at 30 meets the carrier's at -50.
    const int up =
        (is_large ? own.to_big : own.to_small) - (both_large ? its.from_big : its.from_small);
    world.extensions[carried].previous = world.objects[carried].position;
    world.objects[carried].position = GetPlaceOn(row, {0, up, its.ahead});
}

// ---- Shots

struct Homing {
    int turn, speed_change;  // a second
};

// Returns how hard a shot turns, by its type's agility and its own guidance.
const Homing& GetHoming(int weapon, int guidance)
{
    // Rows go by agility, columns by guidance. Turns are in angle units of which 65536 make a full
    // circle, so 16384 is a quarter turn a second.
    static constexpr Homing kTable[6][7] = {
        {{0, 0}, {1024, 50}, {2048, 100}, {3072, 200}, {5120, 300}, {7168, 400}, {9216, 500}},
        {{0, 0}, {512, 25}, {1024, 50}, {2048, 100}, {3072, 150}, {4608, 200}, {6144, 250}},
        {{0, 0}, {2048, 100}, {4096, 200}, {5120, 400}, {10240, 600}, {14336, 800}, {18432, 1000}},
        {{0, 0}, {32, 0}, {64, 0}, {80, 0}, {96, 0}, {112, 0}, {128, 0}},
        {{0, 0}, {512, 10}, {1024, 20}, {1280, 30}, {1536, 40}, {1792, 50}, {2048, 60}},
        {{0, 0}, {4096, 100}, {8192, 200}, {12288, 400}, {16384, 600}, {20480, 800}, {24576, 1000}},
    };
    const int agility =
        weapon == kTorpedo                                                              ? 1
        : weapon == kSwiftMissile || (weapon >= kStunMissile && weapon <= kBurrTorpedo) ? 2
        : weapon == kSinkerCharge                                                       ? 3
        : weapon == kSiegeRocket                                                        ? 4
        : weapon == kDecoy                                                              ? 5
                                                                                        : 0;
    // Guidance above 6 counts as 6, the last column; the first column does not turn at all.
    return kTable[agility][std::min(guidance, 6)];
}

// Shots at mines fly on when those are gone.
bool IsTargetGone(const ShotRecord& shot)
{
    // Rows without an extension never count as gone. For the others the serial is compared too,
    // because a freed row may already hold another object, which the shot must not chase.
    return GetExtension(shot.target_row) &&
           (!IsInUse(shot.target_row) ||
            world.objects[shot.target_row].serial != shot.target_serial);
}

bool IsHidden(int row)
{
    return IsCraft(row) && world.craft[row].beam_fitted == kVeil && world.craft[row].beam_active;
}

// A craft is aimed at by component rather than by its position; a negative target_component stands
// for component 0.
Vector32 GetAimPoint(const ShotRecord& shot)
{
    const int row = shot.target_row;
    if (!IsCraft(row)) return world.objects[row].position;
    const int component = std::max<int>(shot.target_component, 0);
    return GetModelPlace(row, GetComponentCentre(world.objects[row].type, component));
}

// A shot slows down while it turns toward its target, and speeds up once it heads for it.
void Home(int row, const ShotRecord& shot)
{
    constexpr int kSlowest = 200;
    SpaceObject& object = world.objects[row];
    ObjectExtension& extension = world.extensions[row];
    const Homing& homing = GetHoming(object.type, shot.homing);
    const Vector32 way = GetAimPoint(shot) - object.position;
    const Direction aim = VectorToAngles(way);
    const int turn = step.ticks * homing.turn / kTicksPerSecond;
    const int change = step.ticks * homing.speed_change / kTicksPerSecond;
    // TurnToward takes the difference as a signed 16-bit number, so it goes through zero where
    // that is shorter: from 65000 to 500 is 1036 onward, and a turn of 512 ends at 65512.
    object.heading = TurnToward(object.heading, aim.heading, turn);
    object.pitch = TurnToward(object.pitch, aim.pitch, turn);
    const int speed = extension.speed;
    // The heading alone decides about the speed, not the pitch. While it is off, the shot brakes,
    // but not below kSlowest: 210 less 25 gives 200. A shot that is already slower keeps its
    // speed.
    if (object.heading != aim.heading) {
        if (speed > kSlowest)
            extension.speed = static_cast<std::uint16_t>(std::max(speed - change, kSlowest));
    } else if (speed < shot.top_speed) {
        extension.speed = static_cast<std::uint16_t>(speed + change);
    }
    // Has to follow the change of angles, because GetWay takes the direction from the cached
    // forward vector and renews it only when a stale flag is set.
    extension.MarkTurned();
}

// Turns the shot toward its target. Returns false when the target is gone, and the shot with it.
bool GuideShot(int row)
{
    const ShotRecord* shot = GetShot(row);
    // An unguided shot, or one without a target, flies straight on.
    if (!shot || !shot->homing || shot->target_row < 0) return true;
    if (IsTargetGone(*shot)) {
        DestroyObject(row, kExplosion);
        // The caller must not move the shot after this, as its row has just been destroyed.
        return false;
    }
    // While the target is veiled the shot keeps its angles and speed, and it homes again as soon
    // as the veil is off.
    if (!IsHidden(shot->target_row)) Home(row, *shot);
    return true;
}

// ---- All of them

// Returns the object's way through this step at its present speed, as the difference of the places
// that it would have at the step's two ends. So nothing is lost between short steps.
Vector32 GetWay(int row, int end_tick)
{
    const ObjectExtension& extension = world.extensions[row];
    const std::int64_t speed = GetTravel(extension.speed, kTicksPerSecond);
    const auto get_place = [&](std::int64_t tick, std::int16_t axis) {
        // Axis values have 15 fraction bits, hence the shift. Taking the difference of two rounded
        // places keeps the fractions: at 0.6 units a step the places 0, 1, 1, 2 give moves of 0,
        // 1, 0, 1, where rounding each step by itself would never move the object.
        return speed * axis * tick / (std::int64_t{kTicksPerSecond} << 15);
    };
    if (extension.forward_is_stale || extension.matrix_is_stale) RenewForward(row);
    const auto along = [&](std::int16_t axis) {
        return static_cast<std::int32_t>(get_place(end_tick, axis) -
                                         get_place(end_tick - step.ticks, axis));
    };
    return {along(extension.forward[0]), along(extension.forward[1]), along(extension.forward[2])};
}

void MoveObject(int row, int end_tick)
{
    switch (world.objects[row].object_class) {
        case kFighterClass:
        case kLightCraftClass:
        case kTransportClass:
        case kEscortShipClass:
        case kCapitalShipClass:
            // The way along the nose and the push are added before the move, so the world's edge
            // limits their sum.
            MoveObjectBy(row, GetWay(row, end_tick) + TakePush(row));
            MoveCarriedObject(row);
            break;
        case kPlayerShotClass:
        case kShotClass:
            if (GuideShot(row)) MoveObjectBy(row, GetWay(row, end_tick));
            break;
        case kDebrisClass:
        case kExplosionClass:
            MoveObjectBy(row, GetWay(row, end_tick));
            break;
        default:
            break;
    }
}

void StepObject(int row)
{
    const ObjectStep own_step(row);
    ObjectExtension& extension = world.extensions[row];
    if (own_step.IsDone()) {  // its player's input has moved it
        if (world.mission.course_on && row == GetOwnPlayer().craft_row) RecordCoursePosition();
        return;
    }
    // A running clock goes on even when the row is free; that is why this stands before the test
    // for use.
    if (extension.own_clock != 0) extension.own_clock = own_step.EndTick();
    if (!IsInUse(row)) return;
    CountLifetime(row);
    // Tested again because CountLifetime may have freed the row.
    if (!IsInUse(row)) return;
    // Kept from before the move, as GetPlaceAfter reckons the object's future places from the
    // difference between the two.
    extension.previous = world.objects[row].position;
    Spin(row);
    MoveObject(row, own_step.EndTick());
}

void MoveEyes()
{
    for (PlayerRecord& player : world.players) {
        // When a single row is stepped, only the player who flies it gets a new eye offset; the
        // others keep both of theirs.
        if (!IsCraft(player.craft_row) ||
            (step.single_row >= 0 && step.single_row != player.craft_row))
            continue;
        player.previous_eye_offset = player.eye_offset;
        player.eye_offset = GetEyeOffset(player.craft_row);
    }
}

}  // namespace

void MoveObjects()
{
    MoveEyes();
    if (step.single_row >= 0) return StepObject(step.single_row);
    // Rows from kExtendedRows on are not moved. A free row whose clock still runs is stepped too,
    // so that the clock advances.
    for (int row = 0; row < kExtendedRows; ++row)
        if (IsInUse(row) || world.extensions[row].own_clock != 0) StepObject(row);
}

// Undoes the countdown of CountLifetime and the fading in Spin. The row must be a craft's, since
// its craft record is read. A lifetime or spin that has already reached 0 is not brought back.
void GiveTicksBack(int row, int ticks)
{
    constexpr int kMost = 0x7fff;
    ticks = std::min(ticks, kMost);
    ObjectExtension& extension = world.extensions[row];
    if (extension.lifetime != 0)
        extension.lifetime = static_cast<std::int16_t>(std::min(extension.lifetime + ticks, kMost));
    if (extension.spin == 0 || world.craft[row].last_contact == -1) return;
    // The loss is added away from zero: with a loss of 200, a spin of -3000 becomes -3200 again.
    const int loss = extension.spin > 0 ? GetSpinLoss(ticks) : -GetSpinLoss(ticks);
    extension.spin = static_cast<std::int16_t>(std::clamp(extension.spin + loss, -kMost, kMost));
}

void MoveObjectBy(int row, const Vector32& way)
{
    // Each axis is limited by itself, so an object at the edge can still slide along it. The sum
    // is made in 64 bits because it could overflow 32 before the clamp.
    static constexpr std::int64_t kEdge = 0x1000000;
    const auto move = [](std::int64_t from, std::int64_t by) {
        return static_cast<std::int32_t>(std::clamp(from + by, -kEdge, kEdge));
    };
    const Vector32 place = world.objects[row].position;
    world.objects[row].position = {move(place.x, way.x), move(place.y, way.y),
                                   move(place.z, way.z)};
}
