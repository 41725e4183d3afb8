// The craft that is thinking, with everything that its orders, searches and manoeuvres ask about
// it. It lives for one decision. What a pilot must remember stands in the craft's record.
#pragma once

#include <cstdint>

#include "ai/pilots.h"
#include "ai/plan_table.h"
#include "world/objects/objects.h"
#include "world/world.h"

// In `ordered_target`, this says that a player has ordered the pilot to let the target go.
constexpr std::uint16_t kDropTarget = 251;

struct AiContext {
    explicit AiContext(int craft_row);

    int row;
    SpaceObject& object;
    ObjectExtension& extension;
    CraftRecord& craft;
    int group;
    const FlightGroupRecord& flight_group;
    std::uint16_t skill;  // 0 to 0xffff
    int band;             // 0, 1 or 2, by skill
    PlanCode plan;

    // Orders and manoeuvres set these for the walk through the plan.
    BuiltinPlan variable_plan = BuiltinPlan::nullpln;  // what "variablepln" stands for
    bool handed_over = false;    // the manoeuvre was an arrival: go on with the variable plan
    bool signal_failed = false;  // the group's signal was asked for and has not come

    const MissionOrder& Order() const { return flight_group.orders[craft.current_order]; }
    BuiltinPlan MissionPlan() const { return GetBuiltinPlan(craft.plan_copy); }
    bool Leads() const { return craft.leader == kLeads; }
    bool IsCaptured() const { return craft.captured_by != 0; }
    // Says whether the craft flies its plan's own manoeuvre, and no evasive one in its place.
    bool FliesPlanManoeuvre() const { return craft.manoeuvre == plan.manoeuvre; }
};

// Makes an object's row, or the word of a waypoint, the craft's target. `chosen` says that a search
// or an order has picked it.
void SetTarget(AiContext& ai, int row, bool chosen = true);
// Aims at a waypoint, and sets the target point to it.
void SetWaypointTarget(AiContext& ai, int waypoint);
void ClearTarget(AiContext& ai);
// Sets the target point to the place that the target word names.
void SetAiTargetPoint(AiContext& ai);
bool IsWaypointSet(const AiContext& ai, int waypoint);

// These measure from the craft that is thinking.
Direction AimAtTargetPoint(const AiContext& ai);
std::uint32_t GetApproxDistance(const AiContext& ai, int row);
bool IsObjectWithinRange(const AiContext& ai, int row, int range);
Direction GetDirectionTo(const AiContext& ai, int target_word);  // a row or a waypoint

inline std::uint16_t GetAngleBetween(std::uint16_t a, std::uint16_t b)  // 0 to 0x8000
{
    const std::uint16_t difference = a - b;
    return difference > 0x7fff ? -difference : difference;
}
