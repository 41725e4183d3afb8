// The compiled plans. A plan is a target code, a manoeuvre code and pairs of an order and the slot
// of the plan that follows when the order answers yes. The table is part of the world, the code is
// not: it is the same on all machines and never changes while a mission is flown.
#pragma once

#include <array>
#include <cstdint>

#include "ai/builtin_plans.h"
#include "ai/manoeuvres.h"

constexpr int kPlanCodeBytes = 65535;
constexpr int kOrderCodes = 48;
constexpr int kNamedManoeuvres = 32;
constexpr Manoeuvre kKeepManoeuvre{255};

enum PlanTarget : std::uint8_t {
    kWaypointTarget = 252,  // also every code that is not listed here
    kPlaceTarget = 249,
    kPrimaryTarget = 253,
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
// Returns an empty plan for a slot without code: the craft goes on with what it was doing.
PlanCode GetPlanCode(int slot);
