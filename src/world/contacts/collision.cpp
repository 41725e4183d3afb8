#include "world/contacts/collision.h"

#include <algorithm>
#include <cstdlib>

#include "model/queries.h"
#include "profile/settings.h"
#include "world/combat/shots.h"
#include "world/combat/weapons.h"
#include "world/contacts/hit_code.h"
#include "world/contacts/model_hits.h"
#include "world/objects/object_motion.h"
#include "world/objects/objects.h"
#include "world/objects/type_tables.h"
#include "world/world.h"

namespace {

constexpr std::int32_t kReach = 0x20000;  // objects that are farther apart are not tested
constexpr int kModelSize = 1095;          // from here on the faces of a model count, not its box
constexpr int kSlow = 40;                 // the speed of a ship that hardly moves

std::uint32_t Magnitude(std::int32_t value)
{
    return std::abs(std::int64_t{value});
}

std::uint32_t ApproxDistance3(std::uint32_t a, std::uint32_t b, std::uint32_t c)
{
    const std::uint32_t largest = std::max({a, b, c});
    return largest + a / 4 + b / 4 + c / 4 - largest / 4;
}

// Estimates from how far apart two objects can have met on their ways.
std::uint32_t EstimateReach(const Vector32& way, const Vector32& other_way, std::uint32_t size)
{
    return ApproxDistance3(Magnitude(way.x) + Magnitude(other_way.x) + size,
                           Magnitude(way.y) + Magnitude(other_way.y) + size,
                           Magnitude(way.z) + Magnitude(other_way.z) + size);
}

// Returns half the edge of the box in which an object of this size is hit.
int GetBoxHalf(int size)
{
    return size / 8 + size / 4;
}

bool IsWithin(const Vector32& way, std::int32_t reach)
{
    return std::abs(way.x) <= reach && std::abs(way.y) <= reach && std::abs(way.z) <= reach;
}

// Returns an enlarged size, so that a player's lasers hit in spite of the network's delay.
int WidenForLag(int size, int type)
{
    switch (type) {
        case kDredge:
        case kSwivel:
            return size;
        case kBarb:
        case kQuoin:
        case kLancet:
            return size * 2;
        case kFinial:
            return size + size / 2 + size / 4;
        default:
            return size + size / 2;
    }
}

struct TargetSize {
    int size;
    bool by_model;  // may the model be tested?
};

TargetSize GetTargetSize(int row, int other)
{
    const SpaceObject &mover = world.objects[row], &target = world.objects[other];
    int size = object_types[target.type].size;
    if (IsShotClass(target.object_class) && target.type != kDecoy) size /= 2;
    if (target.object_class != kFighterClass || !IsShotClass(mover.object_class))
        return {size, true};

    if (IsCraft(other) && world.craft[other].HasShields()) size += size / 2;
    if (size > kModelSize) size = kModelSize - 1;  // its box counts, except at just this size
    if (settings.async_flag && target.IsFlownByPlayer() && mover.object_class == kPlayerShotClass &&
        !IsWarhead(mover.type))
        return {WidenForLag(size, target.type), false};
    return {size, true};
}

// The part of a step, in 1/256, in which a distance that grows by `speed` lies within the box.
struct Stay {
    std::int64_t entry, exit;
};
Stay FindStay(std::int64_t from, std::int64_t speed, std::int64_t half)
{
    constexpr Stay kNever = {256, -1};
    if (from < 0) {
        from = -from;
        speed = -speed;
    }
    if (from > half) {
        if (speed >= 0 || from + speed > half) return kNever;
        return {(half - from) * 256 / speed, -(from + half) * 256 / speed};
    }
    if (std::abs(from + speed) <= half) return {0, 255};
    return {0, ((speed > 0 ? half : -half) - from) * 256 / speed};
}

}  // namespace

std::int32_t ApproxDistance(std::int32_t dx, std::int32_t dy, std::int32_t dz)
{
    return static_cast<std::int32_t>(ApproxDistance3(Magnitude(dx), Magnitude(dy), Magnitude(dz)));
}

Contact LoadContact(int row, int other)
{
    const auto load = [](int of) {
        const Vector32 position = world.objects[of].position;
        const ObjectExtension* extension = GetExtension(of);
        return Way{extension ? extension->previous : position, position};
    };
    return {load(row), load(other)};
}

HitCode SweptBoxTest(Contact& contact, int half_size)
{
    const Vector32 way = contact.mover.to - contact.mover.from;
    const Vector32 from = contact.target.from - contact.mover.from;
    const Vector32 speed = contact.target.to - contact.target.from - way;
    const Stay x = FindStay(from.x, speed.x, half_size);
    const Stay y = FindStay(from.y, speed.y, half_size);
    const Stay z = FindStay(from.z, speed.z, half_size);
    const std::int64_t entry = std::max({x.entry, y.entry, z.entry});
    if (entry >= 256 || entry > std::min({x.exit, y.exit, z.exit})) return 0;

    const auto part = [&](std::int32_t length) {
        return static_cast<std::int32_t>(length * entry / 256);
    };
    contact.impact = {part(way.x), part(way.y), part(way.z)};
    return kHitAsWhole;
}

HitCode TestCollision(Contact& contact, int row, int other)
{
    const SpaceObject& target = world.objects[other];
    const std::int32_t reach =
        object_types[world.objects[row].type].size + object_types[target.type].size + kReach;
    const Vector32 distance = contact.mover.to - contact.target.to;
    if (!IsWithin(distance, reach)) return 0;
    const std::int32_t length = ApproxDistance(distance);
    if (length > reach) return 0;

    const Vector32 way = contact.mover.to - contact.mover.from;
    const Vector32 target_way = contact.target.to - contact.target.from;
    const auto [size, by_model] = GetTargetSize(row, other);
    if (EstimateReach(way, target_way, size) < static_cast<std::uint32_t>(length)) return 0;

    if ((by_model && size >= kModelSize) || target.type == kAerialArray) {
        // Faces are met by crossing them, and who stands still crosses none.
        if (!contact.aiming) return way == Vector32{} ? 0 : HitTestModel(contact, row, other);
        // The faces are tested where they are now, which does for an aim at slow targets alone.
        if (world.extensions[other].speed < kSlow) {
            contact.target.to = target.position;  // not that of the component aimed at
            return HitTestModel(contact, row, other);
        }
    }
    return SweptBoxTest(contact, GetBoxHalf(size));
}

HitCode TestObstacle(Contact& contact, int row, int other)
{
    const SpaceObject& object = world.objects[other];
    const int launcher = world.extensions[row].launcher;  // of a craft: itself
    // A mine's shot passes through its own mine, and through those in the rows before it.
    if (other <= launcher || object.object_class == kDebrisClass ||
        object.object_class == kCourseClass)
        return 0;
    // A computer pilot's craft and its shots meet only rocks and the pilot's target.
    if (object.object_class != kFieldClass && IsCraft(launcher) &&
        !world.objects[launcher].IsFlownByPlayer() && world.craft[launcher].target_word != other)
        return 0;

    const Vector32 distance = contact.mover.to - object.position;
    if (!IsWithin(distance, kReach)) return 0;
    const std::uint32_t length = ApproxDistance(distance), size = object_types[object.type].size;
    if (length > kReach || EstimateReach(contact.mover.to - contact.mover.from, {}, size) < length)
        return 0;
    if (size < kModelSize && object.type != kAerialArray)
        return SweptBoxTest(contact, GetBoxHalf(size));
    return HitTestModel(contact, row, other);
}

bool WouldShotHit(int own_row, int target_row, int slot)
{
    const CraftRecord& craft = world.craft[own_row];
    const CraftTypeRecord& craft_type = GetCraftType(craft);
    const int bank = GetOwnPlayer().selected_bank;
    const int type = GetBoltType(craft_type.bank_kind[bank], craft.hardpoint[slot]);
    const int ticks = GetShotLifetime(type);

    Contact contact = LoadContact(own_row, target_row);
    contact.aiming = true;
    contact.mover.from = GetGunPosition(own_row, slot);
    contact.mover.to =
        contact.mover.from +
        GetWayAhead(own_row,
                    GetTravel(GetWeaponKind(type).speed + world.extensions[own_row].speed, ticks));
    if (!GetExtension(target_row)) return TestObstacle(contact, own_row, target_row) != 0;

    const int component = GetOwnPlayer().target_component;
    const SpaceObject& target = world.objects[target_row];
    contact.target.from =
        component == kNoComponent
            ? target.position
            : GetModelPlace(target_row, GetComponentCentre(target.type, component));
    contact.target.to =
        contact.target.from +
        GetWayAhead(target_row, GetTravel(world.extensions[target_row].speed, ticks));
    return TestCollision(contact, own_row, target_row) != 0;
}

int PredictCollision(int row, int seconds)
{
    const auto look_ahead = [&](int of) {
        const Vector32 position = world.objects[of].position;
        const std::int32_t travel =
            GetTravel(world.extensions[of].speed, seconds * kTicksPerSecond);
        return Way{position, position + GetWayAhead(of, travel)};
    };
    Contact contact;
    contact.mover = look_ahead(row);
    for (int other = 0; other < kCraftRows; ++other) {
        if (other == row || !IsInUse(other) ||
            !IsLargeCraftClass(world.objects[other].object_class))
            continue;
        contact.target = look_ahead(other);
        if (TestCollision(contact, row, other)) return other;
    }
    const ThreatList& threats = world.extensions[row].threats;
    for (int i = 0; i < threats.count; ++i) {
        const int other = threats.rows[i];
        if (other < kExtraBase || !IsInUse(other)) continue;
        const Vector32 position = world.objects[other].position;
        contact.target = {position, position};
        if (TestObstacle(contact, row, other)) return other;
    }
    return kNoRow;
}
