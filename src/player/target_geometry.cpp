#include "player/target_geometry.h"

#include <algorithm>
#include <cstdlib>

#include "ai/pilots.h"
#include "model/queries.h"
#include "player/camera.h"
#include "world/objects/objects.h"
#include "world/objects/type_tables.h"
#include "world/world.h"

namespace {

// Returns the centre of the component, or for kNoComponent that of the object.
Vector32 GetComponentPlace(int row, int component)
{
    const SpaceObject& object = world.objects[row];
    if (component == kNoComponent) return object.position;
    return GetModelPlace(row, GetComponentCentre(object.type, component));
}

// The point that is compared with the player's sight: the object's middle, or the chosen component
// if the object is the player's target and not far away.
struct AimPoint {
    Vector32 way;  // from the craft
    std::uint32_t distance;
    int shift;  // the sight measures the way in units of 1 << shift
};
AimPoint FindAimPoint(int row, const PlayerRecord& player)
{
    constexpr std::uint32_t kFar = 0xa0000;
    const Vector32 own = world.objects[player.craft_row].position;
    const std::uint32_t distance = EstimateDistanceBetween(row, player.craft_row);
    if (distance >= kFar) return {world.objects[row].position - own, distance, 8};
    if (row != player.target || !IsCraft(row))
        return {world.objects[row].position - own, distance, 4};
    const Vector32 way = GetComponentPlace(row, player.target_component) - own;
    return {way, static_cast<std::uint32_t>(ApproxDistance(way.x, way.y, way.z)), 4};
}

// Returns a size in 256ths of the way ahead.
std::uint32_t GetRatio(std::int32_t size, std::int32_t ahead)
{
    return static_cast<std::uint32_t>((std::int64_t{std::abs(size)} * 256 + 128) / ahead);
}

}  // namespace

SightView LookAlongSight(int row, AimTest test, int slot)
{
    constexpr std::uint32_t kWidestSide = 160, kWidestHeight = 100, kLeastSize = 9;
    constexpr std::int32_t kFarthestAhead = 131072, kNearAhead = 8192;
    constexpr std::uint16_t kHeightScale = 59578;  // the sight is a tenth higher than wide
    const PlayerRecord& player = world.players[slot];
    SightView view{false, 0, 0xffff};
    if (!IsCraft(player.craft_row)) return view;

    AimPoint aim = FindAimPoint(row, player);
    view.distance = aim.distance;
    const Vector32 place = WorldToModel(
        player.craft_row, {aim.way.x >> aim.shift, aim.way.y >> aim.shift, aim.way.z >> aim.shift});
    const std::int32_t ahead = -place.y;
    if (ahead <= 0 || ahead > kFarthestAhead) return view;

    const std::uint32_t side = GetRatio(place.x, ahead), height = GetRatio(place.z, ahead);
    if (side > kWidestSide || height > kWidestHeight) return view;
    // Close ahead, only the inner half of an object counts.
    const bool is_strict = test == AimTest::Strict;
    const int size_shift = is_strict && ahead < kNearAhead ? aim.shift + 1 : aim.shift;
    std::uint32_t size = std::max(GetRatio(GetObjectRadius(row) >> size_shift, ahead), 1u);
    if (!is_strict) size = std::max(3 * size, kLeastSize);
    const std::uint32_t scaled_height = height * kHeightScale >> 16;
    view.aim_offset = static_cast<std::uint16_t>(side + scaled_height);
    view.in_view = side < size && scaled_height < size;
    return view;
}

std::int32_t GetObjectRadius(int row)
{
    if (!IsCraft(row)) return object_types[world.objects[row].type].size;
    const CraftTypeRecord& type = GetCraftType(world.craft[row]);
    const std::int16_t(&size)[3] = type.formation_size;
    return (size[0] + size[1] + size[2]) / 3 << type.size_shift;
}

std::uint32_t GetDistanceToComponent(int from_row, int row, int component)
{
    const Vector32 way = GetComponentPlace(row, component) - world.objects[from_row].position;
    return static_cast<std::uint32_t>(ApproxDistance(way.x, way.y, way.z));
}

std::uint32_t GetDistanceToObject(int slot, int row)
{
    const PlayerRecord& player = world.players[slot];
    if (IsInUse(player.craft_row)) return GetDirectionBetween(player.craft_row, row).distance;
    const Vector32 way = world.objects[row].position - Vector32(player.camera_position);
    return VectorToAngles(way).distance;
}

ProjectedPoint ProjectObjectToScreen(int row, int component)
{
    const Vector32 point = ToCamera(GetComponentPlace(row, component) - camera.eye);
    if (point.z <= 0) return {0, 0, point.z};
    return {ProjectScreenX(point.x, point.z), ProjectScreenY(point.y, point.z), point.z};
}

// Several components of a group can be shot as one; the first of a kind stands for them. In group 1
// that is so for hulls alone.
bool CanTargetComponent(int type, int component)
{
    const int kind = GetComponentType(type, component);
    if (kind == kMiscHull || kind == kAntenna) return false;
    const int group = GetComponentGroupId(type, component);
    if (group == 0 || (group == 1 && kind != kMainHull && kind != kFuselage)) return true;
    for (int i = 0; i < component; ++i)
        if (GetComponentGroupId(type, i) == group && GetComponentType(type, i) == kind)
            return false;
    return true;
}
