/*
 * Manages the rows of the object table and turns offsets between an object's axes and the world's.
 * A row is free while its object's type is 0, and each class searches its own range of rows. An
 * object's records are reached by links that hold an index plus one, with 0 for none, so copying
 * an object must leave the links of the target row as they were. Rotations come from a matrix and
 * a forward vector cached in the extension, each with its own stale flag, and the conversions
 * below build on them.
 */
#include "world/objects/objects.h"

#include <algorithm>

#include "model/queries.h"
#include "world/contacts/threat_lists.h"
#include "world/world.h"

namespace {

// Takes the lowest free row; an empty range gives kNoRow.
int FindFreeRow(RowRange rows)
{
    for (int row = rows.first; row < rows.end; ++row)
        if (world.objects[row].type == 0) return row;
    return kNoRow;
}

// The links of a row say where its records lie. They never change.
void SetRecordLinks(int row)
{
    ObjectExtension& extension = world.extensions[row];
    extension.craft = GetCraft(row) ? row + 1 : 0;
    extension.shot = GetShot(row) ? row - kShotBase + 1 : 0;
}

}  // namespace

RowRange GetClassRows(int object_class)
{
    switch (object_class) {
        case kPlayerShotClass:
            return {kShotBase, kComputerShotBase};
        case kShotClass:
            return {kComputerShotBase, kShotEnd};
        case kDebrisClass:
            return {kDebrisBase, kExplosionBase};
        case kExplosionClass:
            return {kExplosionBase, kExplosionEnd};
        default:
            // All craft classes share the same rows. Any other class gets an empty range, so that
            // a search in it finds nothing.
            return IsCraftClass(object_class) ? RowRange{0, kCraftRows} : RowRange{};
    }
}

// The row stays free until the caller gives its object a type, so a second call before that
// returns the same row. Only the two fields below are cleared; the rest of the extension still
// holds what the row's last object left there.
int AllocObjectSlot(int object_class)
{
    const int row = FindFreeRow(GetClassRows(object_class));
    if (row == kNoRow) return kNoRow;
    world.extensions[row].launcher = 0;
    world.extensions[row].explosion_size = 0;
    RefreshThreatLists(row);
    return row;
}

int AllocExtraObjectSlot()
{
    return FindFreeRow({kExtraBase, kObjectRows});
}

void ResetObjectExtensions()
{
    for (int row = 0; row < kObjectRows; ++row)
        world.objects[row].extension = row < kExtendedRows ? row + 1 : 0;
    for (int row = 0; row < kExtendedRows; ++row) SetRecordLinks(row);
}

// A record is copied only when both rows have one; otherwise the target's stays as it is. The
// object's other fields are taken over whole, its serial too.
void CopyObject(int row, int from)
{
    if (GetCraft(row) && GetCraft(from)) *GetCraft(row) = *GetCraft(from);
    if (GetShot(row) && GetShot(from)) *GetShot(row) = *GetShot(from);
    if (GetExtension(row) && GetExtension(from)) {
        world.extensions[row] = world.extensions[from];
        // The copied extension brought the links of the source row along, so they are set anew for
        // this one.
        SetRecordLinks(row);
    }
    const std::uint32_t extension = world.objects[row].extension;
    world.objects[row] = world.objects[from];
    world.objects[row].extension = extension;
    RefreshThreatLists(row);
}

int CountCraftComponents(int object_type)
{
    return std::min(GetModelComponentCount(object_type), kComponents);
}

bool IsCraftPresent(int row)
{
    return IsCraft(row) && world.craft[row].state != CraftState::Dying &&
           world.craft[row].state != CraftState::Gone;
}

Basis GetObjectBasis(int row)
{
    const SpaceObject& object = world.objects[row];
    ObjectExtension* extension = GetExtension(row);
    // Without an extension there is no place to cache anything, so the rotation is worked out at
    // each call.
    if (!extension) return MakeObjectBasis(object.roll, object.pitch, object.heading);

    if (extension->matrix_is_stale) {
        RenewForward(row);
        const Basis basis = MakeObjectBasis(object.roll, object.pitch, object.heading);
        // The cache holds forward, right and up, while a Basis holds right, back and up. So back
        // changes its sign here and once more on the way out.
        const std::int32_t forward_right_up[9] = {-basis.back.x, -basis.back.y, -basis.back.z,
                                                  basis.right.x, basis.right.y, basis.right.z,
                                                  basis.up.x,    basis.up.y,    basis.up.z};
        for (int i = 0; i < 9; ++i)
            extension->matrix[i] = static_cast<std::int16_t>(forward_right_up[i]);
        extension->matrix_is_stale = 0;
    }
    const auto get_axis = [&](int first) {
        return Vector32{extension->matrix[first], extension->matrix[first + 1],
                        extension->matrix[first + 2]};
    };
    const Vector32 forward = get_axis(0), right = get_axis(3), up = get_axis(6);
    return {right, forward * -1, up};
}

// Roll is left out, since turning about the forward axis does not move that axis. The matrix flag
// stays set, because the matrix itself has not been renewed.
void RenewForward(int row)
{
    ObjectExtension* extension = GetExtension(row);
    if (!extension) return;
    const SpaceObject& object = world.objects[row];
    const Vector32 back = MakeUnrolledBasis(object.pitch, object.heading).back;
    extension->forward[0] = static_cast<std::int16_t>(-back.x);
    extension->forward[1] = static_cast<std::int16_t>(-back.y);
    extension->forward[2] = static_cast<std::int16_t>(-back.z);
    extension->forward_is_stale = 0;
}

// Each call of turn yields one world coordinate from the matching components of the three axes.
// Back is negated as the offset counts forward.
Vector32 LocalToWorld(const Basis& basis, const Vector32& offset)
{
    const auto turn = [&](std::int32_t right, std::int32_t up, std::int32_t back) {
        const auto part = [](std::int64_t length, std::int64_t axis) {
            // The product has 15 fraction bits and is rounded down: 100 along 16384 gives 50, -3
            // gives -2. The parts are added unsigned, so that a sum too large wraps around instead
            // of being undefined.
            return static_cast<std::uint32_t>((length * axis) >> 15);
        };
        return static_cast<std::int32_t>(part(offset.x, right) + part(offset.y, up) +
                                         part(offset.z, -back));
    };
    return {turn(basis.right.x, basis.up.x, basis.back.x),
            turn(basis.right.y, basis.up.y, basis.back.y),
            turn(basis.right.z, basis.up.z, basis.back.z)};
}

Vector32 ObjectLocalToWorld(int row, int right, int up, int forward)
{
    return LocalToWorld(GetObjectBasis(row), {right, up, forward});
}

// The row must have an extension. The division rounds toward zero: a distance of 1000 along 32767
// gives 999.
Vector32 GetWayAhead(int row, std::int32_t distance)
{
    const ObjectExtension& extension = world.extensions[row];
    if (extension.forward_is_stale || extension.matrix_is_stale) RenewForward(row);
    const auto part = [&](std::int16_t axis) {
        return static_cast<std::int32_t>(std::int64_t{distance} * axis / 32768);
    };
    return {part(extension.forward[0]), part(extension.forward[1]), part(extension.forward[2])};
}

Vector32 GetPlaceOn(int row, const Vector32& right_up_forward)
{
    return world.objects[row].position + LocalToWorld(GetObjectBasis(row), right_up_forward);
}

Vector32 GetModelPlace(int row, const ModelPoint& point)
{
    return world.objects[row].position + ModelToWorld(row, {point.x, point.y, point.z});
}

// Goes on in a straight line: from 100 to 130 in the last step, four more steps lead to 250. An
// object without an extension has no previous position and is taken to stand still.
Vector32 GetPlaceAfter(int row, int steps)
{
    const Vector32 place = world.objects[row].position;
    const ObjectExtension* extension = GetExtension(row);
    if (!extension) return place;
    const auto go_on = [steps](std::int64_t from, std::int64_t to) {
        constexpr std::int64_t kFarthest = 1 << 29;  // from where distances can still be computed
        return static_cast<std::int32_t>(
            std::clamp(to + (to - from) * steps, -kFarthest, kFarthest));
    };
    const Vector32 before = extension->previous;
    return {go_on(before.x, place.x), go_on(before.y, place.y), go_on(before.z, place.z)};
}

Vector32 ModelToWorld(int row, const Vector32& offset)
{
    return ObjectLocalToWorld(row, offset.x, offset.z, -offset.y);
}

// Projects the offset on each axis, which is the inverse of a rotation. Every product is rounded
// down, so a way there and back can differ by a few units.
Vector32 WorldToModel(int row, const Vector32& offset)
{
    const Basis basis = GetObjectBasis(row);
    const auto along = [&](const Vector32& axis) {
        const auto product = [](std::int64_t a, std::int64_t b) { return a * b >> 15; };
        return static_cast<std::int32_t>(product(offset.x, axis.x) + product(offset.y, axis.y) +
                                         product(offset.z, axis.z));
    };
    return {along(basis.right), along(basis.back), along(basis.up)};
}

// Words below kStartPointWord are object rows, and one beyond the table gives the origin.
// kStartPointWord itself is first replaced by the group's start_point; what then lies above it
// counts the waypoints, starting over after kWaypoints.
Vector32 GetPointPosition(int word, int flight_group)
{
    if (word < kStartPointWord)
        return word < kObjectRows ? world.objects[word].position : Vector32{};
    if (word == kStartPointWord) word = world.group_stats[flight_group].start_point;
    const int point = (word - kStartPointWord) % kWaypoints;
    const FlightGroupRecord& group = world.groups[flight_group];
    // Waypoints have y the other way round than the world, and a coarser unit.
    return Vector32{group.waypoint_x[point], -group.waypoint_y[point], group.waypoint_z[point]} *
           kUnitsPerPlace;
}
