/*
 * Gathers one craft's records for the code that flies it, and sets, locates and measures its
 * targets. AiContext refers to rows of the shared world, so what SetTarget writes through it lands
 * in the world itself. A target is one word, either an object's row or a point such as a waypoint.
 * UpdateTargetPoint turns that word into a stored position, and GetDirectionToTargetPoint reads
 * the stored one, so it is only as fresh as the last update; GetDirectionTo looks the position up
 * anew.
 */
#include "ai/ai_context.h"

#include <algorithm>
#include <cstdlib>

#include "world/objects/objects.h"

namespace {

int GetSkillBand(std::uint16_t skill)
{
    // The lower half of the range is band 0, the next quarter band 1 and the top quarter the best:
    // 0xbfff gives 1, 0xc000 gives kBestBand.
    return skill < 0x8000 ? 0 : skill < 0xc000 ? 1 : kBestBand;
}

}  // namespace

// Later members are computed from earlier ones, such as the group from the object, so the class
// has to declare them in this order. The row must be one of a craft, since it also indexes
// world.craft.
AiContext::AiContext(int craft_row)
    : row(craft_row),
      object(world.objects[row]),
      extension(world.extensions[row]),
      craft(world.craft[row]),
      group(object.flight_group),
      flight_group(world.groups[group]),
      skill(craft.skill),
      skill_band(GetSkillBand(skill)),
      plan(GetPlanCode(craft.plan))
{
}

void SetTarget(AiContext& ai, int row, bool chosen)
{
    ai.craft.target_word = static_cast<std::uint16_t>(row);
    // Words from kObjectRows on are not rows and must not index the objects; they get serial 0.
    ai.craft.target_serial = row < kObjectRows ? world.objects[row].serial : 0;
    ai.craft.target_chosen = chosen;
}

void SetWaypointTarget(AiContext& ai, int waypoint)
{
    SetTarget(ai, kStartPointWord + waypoint, kUnchosen);
    // SetTarget leaves the stored position alone, so it would still belong to the previous target.
    UpdateTargetPoint(ai);
}

void ClearTarget(AiContext& ai)
{
    SetTarget(ai, kNoRow, kUnchosen);
}

void UpdateTargetPoint(AiContext& ai)
{
    ai.craft.target_point = GetPointPosition(ai.craft.target_word, ai.group);
}

bool IsWaypointSet(const AiContext& ai, int waypoint)
{
    // The bound is tested first, so a number past the last waypoint counts as not set and reads
    // nothing.
    return waypoint < kWaypoints && ai.flight_group.waypoint_on[waypoint] != 0;
}

namespace {

Direction GetDirection(const Vector32& from, const Vector32& to)
{
    return VectorToAngles(to - from);
}

// Estimates a distance, but unlike ApproxDistance never too short: adds half of the smaller
// horizontal difference to the larger one, and then combines the sum with the height alike.
std::uint32_t EstimateWay(const Vector32& a, const Vector32& b)
{
    // Differences of 100, 60 and 40 give 100 + 30 = 130, then 130 + 20 = 150, where the true
    // distance is about 123.
    const auto add = [](int x, int y) { return std::max(x, y) + std::min(x, y) / 2; };
    return add(add(std::abs(a.x - b.x), std::abs(a.y - b.y)), std::abs(a.z - b.z));
}

}  // namespace

Direction GetDirectionToTargetPoint(const AiContext& ai)
{
    return GetDirection(ai.object.position, ai.craft.target_point);
}

std::uint32_t EstimateDistance(const AiContext& ai, int row)
{
    return EstimateDistanceBetween(ai.row, row);
}

bool IsObjectWithinRange(const AiContext& ai, int row, int range)
{
    // The estimate runs long, so an object slightly inside the range can still fail; one at
    // exactly the range does too.
    return static_cast<int>(EstimateDistance(ai, row)) < range;
}

Direction GetDirectionTo(const AiContext& ai, int target_word)
{
    return GetDirection(ai.object.position, GetPointPosition(target_word, ai.group));
}

Direction GetDirectionBetween(int row_a, int row_b)
{
    return GetDirection(world.objects[row_a].position, world.objects[row_b].position);
}

std::uint32_t EstimateDistanceBetween(int row_a, int row_b)
{
    return EstimateWay(world.objects[row_a].position, world.objects[row_b].position);
}

int FindFlightGroupLeader(int group)
{
    // The first craft present in the group that follows no leader wins; without one the result is
    // kNoRow.
    for (int row = 0; row < kCraftRows; ++row)
        if (world.objects[row].flight_group == group && world.craft[row].leader == kNoLeader &&
            IsCraftPresent(row))
            return row;
    return kNoRow;
}

void SetGroupFormation(int group, int formation, int spacing)
{
    for (int row = 0; row < kCraftRows; ++row) {
        if (!IsInUse(row) || world.objects[row].flight_group != group) continue;
        // Both values are kept in a byte, so only 0 to 255 survive the cast.
        world.craft[row].formation = static_cast<std::uint8_t>(formation);
        world.craft[row].spacing = static_cast<std::uint8_t>(spacing);
    }
}
