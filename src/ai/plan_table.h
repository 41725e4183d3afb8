// The compiled plans. A plan is a target code, a manoeuvre code and pairs of an order and the slot
// of the plan that follows when the order answers yes. The table is part of the world, the code is
// not: it is the same on all machines and never changes while a mission is flown.
#pragma once

#include <array>
#include <cstdint>

#include "ai/builtin_plans.h"
#include "ai/manoeuvres.h"
#include "world/world.h"

constexpr int kPlanCodeBytes = 65535;
constexpr int kOrderCodes = 48;
constexpr int kNamedManoeuvres = 32;
constexpr Manoeuvre kKeepManoeuvre{255};

// What a craft flies to when it begins a plan. Every other code means the route, too.
enum PlanTarget : std::uint8_t {
    kMeetingTarget = 249,
    kRouteTarget = 252,
    kPrimaryTarget = 253,  // the meeting point if it is set, else the start point
    kHomeTarget = 254,
    kKeepTarget = 255,
};

// The last two bytes stay 0: they end every plan, whatever an offset says.
extern std::array<std::uint8_t, kPlanCodeBytes + 2> plan_code;

struct PlanCode {
    std::uint8_t target = kKeepTarget;
    Manoeuvre manoeuvre = kKeepManoeuvre;
    const std::uint8_t* pairs;  // order, slot, order, slot, ..., 0
};
// Says whether a plan has a body, and it begins inside the code.
inline bool HasCode(const PlanEntry& plan)
{
    constexpr int kShortestBody = 3;  // target, manoeuvre, 0
    return plan.defined == 1 && plan.code_offset >= 0 &&
           plan.code_offset <= kPlanCodeBytes - kShortestBody;
}
// Returns an empty plan for a slot without code: the craft goes on with what it was doing.
PlanCode GetPlanCode(int slot);
