// The interpreter of the plans: who thinks in a step, and what follows from it.
#include <algorithm>

#include "ai/manoeuvre_handlers.h"
#include "ai/orders.h"

namespace {

using enum BuiltinPlan;

bool NullOrder(AiContext&)
{
    return false;
}
bool AlwaysOrder(AiContext&)
{
    return true;
}
bool PlayerInputOrder(AiContext&)
{
    return false;
}

using OrderHandler = bool (*)(AiContext&);
// By the codes of the orders, like OrderNames in plan_compiler.cpp.
constexpr OrderHandler OrderHandlerTable[kOrderCodes] = {
    NullOrder,
    UpdateCourseOrder,
    UnderAttackOrder,
    StillAttackOrder,
    FlyHomeOrder,
    FighterShootOrder,
    GunnerSelfDefenseOrder,
    GunnerOffenseOrder,
    MissileDefenseOrder,
    ScanForTargetOrder,
    WaitRunOrder,  // 10
    BreakOffOrder,
    LeaderDeadOrder,
    CoverLeaderOrder,
    FollowLeadAtkOrder,
    AbortAtkOrder,
    OnTailOrder,
    AlwaysOrder,
    CheckEscortOrder,
    LeaderGoHomeOrder,
    HyperspaceOrder,  // 20
    EnterHangarOrder,
    MothershipOrder,
    EscortTargetOrder,
    LookForDisableOrder,
    AbortBoardOrder,
    ReturnBoardOrder,
    AwaitBoardOrder,
    MakeDisabledOrder,
    NearTargetOrder,
    RocketsOnBoardOrder,  // 30
    AvoidHitOrder,
    WaitForAllReturnOrder,
    WaitForAllCreateOrder,
    EvasiveOrder,
    NewTargetOrder,
    AvoidStarshipOrder,
    CheckHyperOrder,
    StopGoHomeOrder,
    CompleteGoHomeOrder,
    CompleteGoOtherOrder,  // 40
    CompleteFollowOrder,
    WaitGoOtherOrder,
    OrderSwitchOrder,
    KillSelfOrder,
    DropOffDestOrder,
    AbortMotherWaitOrder,
    PlayerInputOrder,
};

// Returns the waypoint that a plan's target code means, or the start point if that is not set.
int GetPlanWaypoint(const AiContext& ai)
{
    const auto if_set = [&](int waypoint) {
        return IsWaypointSet(ai, waypoint) ? waypoint : kStartPoint;
    };
    switch (ai.plan.target) {
        case kMeetingTarget:
            return kMeetingPoint;
        case kPrimaryTarget:
            return if_set(kMeetingPoint);
        case kHomeTarget:  // captured craft go by the meeting point, if there is one
            return ai.IsCaptured() && IsWaypointSet(ai, kMeetingPoint) ? kMeetingPoint
                                                                       : if_set(kHomePoint);
        default:
            return if_set(ai.craft.waypoint_index);
    }
}

void ChoosePlan(AiContext& ai)
{
    for (const std::uint8_t* pair = ai.plan.pairs; *pair != 0 && *pair < kOrderCodes; pair += 2) {
        const bool yes = OrderHandlerTable[pair[0]](ai);
        if (ai.object.type == 0) return;  // it has left the world
        if (!yes) continue;

        int next = pair[1];
        const BuiltinPlan next_plan = GetBuiltinPlan(next);
        if (next_plan == variablepln || ai.takes_variable_plan)
            next = GetPlanSlot(ai.variable_plan);
        else if (next_plan == nullpln)
            continue;

        ai.craft.plan = static_cast<std::uint8_t>(next);
        StartCraftPlan(ai.row);
        return;
    }
}

}  // namespace

void StartCraftPlan(int row)
{
    AiContext ai(row);
    CraftRecord& craft = ai.craft;
    if (ai.plan.target != kKeepTarget) SetWaypointTarget(ai, GetPlanWaypoint(ai));
    craft.wait_timer = 0;
    if (ai.plan.manoeuvre != kKeepManoeuvre) {
        craft.manoeuvre = ai.plan.manoeuvre;
        StartManoeuvre(ai);
    }
    craft.attacker_row = kNoRow;
    craft.attacked_at = 0;
    craft.last_shooter = kNoRow;
    craft.decision_countdown =
        row % 8 * craft.decision_period / 8;  // not all decide in the same step
}

void StartCraftPlan(int row, BuiltinPlan plan)
{
    world.craft[row].plan = GetPlanSlot(plan);
    StartCraftPlan(row);
}

void UpdatePilots()
{
    // Every pilot draws from his own random numbers, however many others think in the same step.
    const RandomRegister shared = world.random;
    for (int row = 0; row < kCraftRows; ++row) {
        CraftRecord& craft = world.craft[row];
        if (!IsCraftPresent(row) || craft.decision_countdown > 0) continue;
        if (!world.objects[row].IsFlownByPlayer()) {
            AiContext ai(row);
            world.random.state = craft.ai_random;
            ChoosePlan(ai);
            craft.ai_random = world.random.state;
        }
        craft.decision_countdown = std::min(craft.decision_countdown + craft.decision_period,
                                            GetTicksToBreakOff(AiContext(row)));
    }
    world.random = shared;
}
