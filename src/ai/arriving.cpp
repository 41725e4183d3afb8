// Coming out of hyperspace or out of a hangar, until the craft goes on with its first order.
#include <iterator>

#include "ai/manoeuvre_handlers.h"
#include "world/objects/craft_motion.h"

namespace {

using enum BuiltinPlan;

void GoOnWithFirstOrder(AiContext& ai)
{
    const int first_order = ai.flight_group.orders[0].code;
    ai.variable_plan = ai.Leads() ? GetLeaderPlan(first_order) : GetFollowerPlan(first_order);
    ai.takes_variable_plan = true;
}

bool HasLeaderArrived(const AiContext& ai)
{
    const int leader = ai.craft.leader;
    return !IsCraftPresent(leader) ||
           GetBuiltinPlan(world.craft[leader].plan) != outofhyperspacepln;
}

}  // namespace

void StartOutOfHyperspaceManoeuvre(AiContext& ai)
{
    ai.craft.state = CraftState::JumpingIn;
    ai.extension.speed = kJumpSpeed;
    ai.craft.wait_timer = kTicksPerSecond;
    ai.craft.manoeuvre_timer = 11 * kTicksPerSecond;
    SetWaypointTarget(ai, kStartPoint);
    // Until the craft has arrived, the list of craft that it has boarded is free. It keeps the
    // pilot's own period.
    ai.craft.boarded_serials[0] = static_cast<std::uint16_t>(ai.craft.decision_period);
    ai.craft.decision_period = kTicksPerSecond / 4;
}

bool TickOutOfHyperspaceManoeuvre(AiContext& ai)
{
    constexpr std::uint16_t kSpeeds[] = {3600, 3600, 3600, 3600, 3600, 3600,
                                         1800, 1800, 1800, 900,  900};  // second by second
    // world_check.cpp knows how many there are.
    constexpr int kLastSecond = std::size(kSpeeds) - 1;
    CraftRecord& craft = ai.craft;
    if (craft.wait_timer == 0) {
        if (craft.manoeuvre_phase < kLastSecond) ++craft.manoeuvre_phase;
        ai.extension.speed = kSpeeds[craft.manoeuvre_phase];
        craft.wait_timer = kTicksPerSecond;
    }
    const bool has_arrived =
        ai.Leads() ? GetDirectionToTargetPoint(ai).distance < 0x1000 || craft.manoeuvre_timer == 0
                   : HasLeaderArrived(ai);
    if (!has_arrived) return false;

    GoOnWithFirstOrder(ai);
    constexpr int kArrivingSpeed = 250;
    ai.extension.speed = kStandingPlans.Has(ai.variable_plan) ? 0 : kArrivingSpeed;
    craft.state = CraftState::Flying;
    craft.decision_period = craft.boarded_serials[0];
    craft.boarded_serials[0] = 0;
    ClearTarget(ai);
    return true;
}

void StartOutOfHangarManoeuvre(AiContext& ai)
{
    ai.craft.manoeuvre_timer = 10 * kTicksPerSecond;
}

bool TickOutOfHangarManoeuvre(AiContext& ai)
{
    if (ai.craft.manoeuvre_timer != 0) return false;
    SetGroupFormation(ai.group, ai.flight_group.formation, ai.flight_group.spacing);
    GoOnWithFirstOrder(ai);
    return true;
}
