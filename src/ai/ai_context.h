// The craft that is thinking, with everything that its orders, searches and manoeuvres ask about
// it. It lives for one decision. What a pilot must remember stands in the craft's record.
//
// In all files of the pilots, a distance of 0x1000 is 100 m, and an angle of 0x1000 22.5 degrees.
#pragma once

#include <cstdint>

#include "ai/pilots.h"
#include "ai/plan_table.h"
#include "world/objects/objects.h"
#include "world/world.h"

// In `ordered_target`, this says that a player has ordered the pilot to let the target go. No
// object ever has this row.
constexpr std::uint16_t kDropTarget = 251;

constexpr int kExpert = 3, kAce = 4;  // ranks
constexpr int kBestBand = 2;          // the skill band of experts and better pilots

struct AiContext {
    explicit AiContext(int craft_row);

    int row;
    SpaceObject& object;
    ObjectExtension& extension;
    CraftRecord& craft;
    int group;
    const FlightGroupRecord& flight_group;
    std::uint16_t skill;  // 0 to 0xffff
    int skill_band;       // 0 to kBestBand
    PlanCode plan;

    // Orders and manoeuvres set these for the walk through the plan.
    BuiltinPlan variable_plan = BuiltinPlan::nullpln;  // what "variablepln" stands for
    bool takes_variable_plan = false;  // goes on with it, whatever plan stands behind the order
    bool signal_failed = false;        // the group's signal was asked for and has not come

    const MissionOrder& Order() const { return flight_group.orders[craft.current_order]; }
    // Returns the count of the order in ticks, where it is a time.
    int GetOrderedTicks() const { return Order().count * 5 * kTicksPerSecond; }
    BuiltinPlan MissionPlan() const { return GetBuiltinPlan(craft.mission_plan); }
    bool Leads() const { return craft.leader == kNoLeader; }
    bool IsCaptured() const { return craft.captured_by != 0; }
    bool CanFly() const { return craft.own_top_speed != 0; }  // false for stations and crates
    // Says whether the group's signal has sent the craft to its last order.
    bool HasFollowedSignal() const { return craft.got_signal != 0; }
    // Says whether the craft flies its plan's own manoeuvre, and no evasive one in its place.
    bool FliesPlanManoeuvre() const { return craft.manoeuvre == plan.manoeuvre; }
};

constexpr bool kUnchosen = false;
constexpr int kStartPoint = 0;  // a waypoint, and what stands in for those that are not set

// Makes an object's row, or the word of a waypoint, the craft's target. A pilot whose order is to
// disable fires ion bolts at a `chosen` one, and lasers at any other.
void SetTarget(AiContext& ai, int row, bool chosen = true);
// Aims at a waypoint, and sets the target point to it.
void SetWaypointTarget(AiContext& ai, int waypoint);
void ClearTarget(AiContext& ai);
void UpdateTargetPoint(AiContext& ai);  // moves it to where the target is now
bool IsWaypointSet(const AiContext& ai, int waypoint);

// These measure from the craft that is thinking.
Direction GetDirectionToTargetPoint(const AiContext& ai);
std::uint32_t EstimateDistance(const AiContext& ai, int row);
bool IsObjectWithinRange(const AiContext& ai, int row, int range);  // nearer than that
Direction GetDirectionTo(const AiContext& ai, int target_word);     // a row or a waypoint

inline std::uint16_t GetAngleBetween(std::uint16_t a, std::uint16_t b)  // 0 to 0x8000
{
    const std::uint16_t difference = a - b;
    return difference > 0x7fff ? -difference : difference;
}

// Returns the ticks of a random number of seconds, from `least` to `most`.
inline int RandomSeconds(int least, int most)
{
    return (least + GetGameRandom() % (most - least + 1)) * kTicksPerSecond;
}
