// Working through the group's mission orders: when one is done, which is next, when to give up, and
// who leads.
#include <algorithm>

#include "ai/leaving.h"
#include "ai/orders.h"
#include "ai/target_search.h"
#include "world/mission/arrivals.h"
#include "world/reports.h"
#include "world/scoring/group_events.h"
#include "world/scoring/triggers.h"

namespace {

using enum BuiltinPlan;

// Each craft keeps one of these per order in `order_states`. A value other than 2 or 3 counts as
// unfinished.
enum OrderState : std::uint8_t { kOpen = 0, kComplete = 2, kImpossible = 3 };

// Makes another order the current one. It leaves `order_states` and `order_counters` alone, so a
// craft that comes back to an order carries on with the count it had there.
void MoveToOrder(AiContext& ai, int order)
{
    const int code = ai.flight_group.orders[order].code;
    ai.craft.current_order = static_cast<std::uint8_t>(order);
    // The mission plan is the leader's even for a wingman; only `variable_plan` depends on who
    // leads.
    ai.craft.mission_plan = GetPlanSlot(GetLeaderPlan(code));
    ai.variable_plan = ai.Leads() ? GetLeaderPlan(code) : GetFollowerPlan(code);
}

// A pair without any trigger counts as not met, so a group that has no signal or finish condition
// is never moved by one.
bool IsMet(const TriggerPair& pair)
{
    return HasTrigger(pair) && (EvaluateTriggerPair(pair) & kTriggerMet);
}

// ---- Done?

constexpr PlanSet kUntilCount = {formldr1pln,    formevadeldr1pln, starshipformpln,
                                 rendezvous1pln, disabledpln,      waitforboardpln};
constexpr PlanSet kUntilNobodyIsLeft = {capfreeldr1pln,    capescortersldr1pln, caprespondldr1pln,
                                        escortldr1pln,     disableldr1pln,      starshipprotectpln,
                                        starshipattackpln, starshipdisablepln};

// Targets that have yet to arrive count as well, so an order stays open between two waves.
bool IsNobodyLeft(const AiContext& ai)
{
    return !IsOrderTargetPresent(ai) && !IsOrderTargetToCome(ai);
}

// `second_count` holds a group's number plus one: 3 means group 2. With 0, or a number beyond the
// last group, there is nothing to compare with and the order counts as done at once.
bool IsAllDelivered(const MissionOrder& order, int delivered)
{
    const int group = order.second_count - 1;
    return group < 0 || group >= world.header.group_count ||
           delivered >= world.group_stats[group].counters[kEventInAll];
}

// Tests the current order only. Plans in none of the sets and cases never complete, so the craft
// leaves them by its signal, its stop time or its leader.
bool IsOrderComplete(AiContext& ai)
{
    const BuiltinPlan plan = ai.MissionPlan();
    const int counter = ai.craft.order_counters[ai.craft.current_order];
    // `CountLap` stops at 254, so a count of 255 is never reached. A count of 0 is met at once.
    if (kUntilCount.Has(plan)) return counter >= ai.Order().count;
    if (kUntilNobodyIsLeft.Has(plan)) return IsNobodyLeft(ai);
    if (kBoardingPlans.Has(plan)) return counter >= ai.Order().second_count;
    switch (plan) {
        case dropoffldr1pln:
            return IsAllDelivered(ai.Order(), counter);
        case waitpln:
            // `StartWaitManoeuvre` loads this timer with the ordered time.
            return ai.craft.manoeuvre_timer == 0;
        case starshipwaitreturnpln:
            return WaitForAllReturnOrder(ai);
        case starshipwaitcreatepln:
            return WaitForAllCreateOrder(ai);
        default:
            return false;
    }
}

// Boarding needs a number of successes, which cannot be reached once no target is left. For the
// plans in `kUntilNobodyIsLeft` the same state means success.
bool IsOrderImpossible(const AiContext& ai)
{
    return kBoardingPlans.Has(ai.MissionPlan()) && IsNobodyLeft(ai);
}

bool IsFinished(int order_state)
{
    return order_state == kComplete || order_state == kImpossible;
}

}  // namespace

// Records how the current order ended, and returns true when the craft has nothing more to do.
// `CompleteGoOtherOrder` moves on only from a state that was recorded here. A finished state is
// not tested again.
bool CompleteGoHomeOrder(AiContext& ai)
{
    CraftRecord& craft = ai.craft;
    std::uint8_t& state = craft.order_states[craft.current_order];
    if (!IsFinished(state)) {
        // Completion comes first: a boarder who has just served the last target has met his count,
        // though nobody is left.
        if (IsOrderComplete(ai))
            state = kComplete;
        else if (IsOrderImpossible(ai))
            state = kImpossible;
        else
            return false;
    }
    // The state above is recorded even for a craft that cannot fly; only the way home has to wait.
    if (!ai.CanFly()) return false;
    if (ai.HasFollowedSignal()) return true;

    int orders = 0, complete = 0, finished = 0;
    for (int i = 0; i < kOrdersInTurn; ++i) {
        if (ai.flight_group.orders[i].code == 0) continue;
        ++orders;
        complete += craft.order_states[i] == kComplete;
        finished += IsFinished(craft.order_states[i]);
    }
    // Orders that end complete, impossible, complete give 3 finished but 2 complete: the craft
    // goes home without `task_done`. A group with no orders goes home too, and does not get it
    // either.
    if (orders != 0 && complete == orders) craft.task_done = 1;
    return finished >= orders;
}

// ---- Next

namespace {

// The group's signal sends its craft to their last order, whatever they are doing. If it has not
// come, it is not tested again in the same walk through the plan.
bool FollowSignal(AiContext& ai)
{
    if (ai.signal_failed || !IsMet(ai.flight_group.order_pair)) {
        ai.signal_failed = true;
        return false;
    }
    ai.craft.got_signal = 1;
    MoveToOrder(ai, kSignalOrder);
    return true;
}

}  // namespace

// The signal is tested before the state of the current order, so it interrupts unfinished work.
// Otherwise only the very next slot is tried: an empty one is not jumped over.
bool CompleteGoOtherOrder(AiContext& ai)
{
    if (ai.HasFollowedSignal()) return false;
    if (FollowSignal(ai)) return true;
    const int next = ai.craft.current_order + 1;
    if (!IsFinished(ai.craft.order_states[ai.craft.current_order]) || next >= kOrdersInTurn ||
        ai.flight_group.orders[next].code == 0)
        return false;
    MoveToOrder(ai, next);
    return true;
}

// Goes back to an earlier order when a target for it turns up. The lowest number wins.
bool OrderSwitchOrder(AiContext& ai)
{
    constexpr PlanSet kFights = {capfreeldr1pln, caprespondldr1pln, capescortersldr1pln,
                                 disableldr1pln};
    if (ai.HasFollowedSignal()) return false;
    if (FollowSignal(ai)) return true;
    for (int order = 0; order < ai.craft.current_order; ++order) {
        if (ai.craft.order_states[order] == kComplete) continue;
        const BuiltinPlan plan = GetLeaderPlan(ai.flight_group.orders[order].code);
        // A boat never goes back to pick something up.
        const bool boards = kBoardingPlans.Has(plan) && plan != boardtopickuppln;
        // Plans that neither fight nor board give false here, so a route flown earlier never calls
        // the craft back.
        const bool has_target = kFights.Has(plan) ? HasOrderTarget(ai, order)
                                                  : boards && HasOrderBoardingTarget(ai, order);
        if (!has_target) continue;
        MoveToOrder(ai, order);
        return true;
    }
    return false;
}

// Leaves the current order, finished or not, for the first later one that fights other craft. The
// orders it passes over keep their states.
bool WaitGoOtherOrder(AiContext& ai)
{
    constexpr PlanSet kAgainstOthers = {capescortersldr1pln, caprespondldr1pln};
    if (ai.HasFollowedSignal()) return false;
    for (int order = ai.craft.current_order + 1; order < kOrdersInTurn; ++order) {
        if (!kAgainstOthers.Has(GetLeaderPlan(ai.flight_group.orders[order].code))) continue;
        MoveToOrder(ai, order);
        return true;
    }
    return false;
}

// Keeps a wingman in step with his leader. True means that the order has changed; copied flags
// alone do not count.
bool CompleteFollowOrder(AiContext& ai)
{
    const int leader_row = ai.craft.leader;
    if (!IsCraft(leader_row)) return false;
    const CraftRecord& leader = world.craft[leader_row];
    if (leader.task_done) ai.craft.task_done = 1;
    // Testing the wingman's own flag makes the event count once for each craft.
    if (leader.gave_up && !ai.craft.gave_up) {
        ai.craft.gave_up = 1;
        CountGroupEvent(ai.row, kEventGaveUp);
    }
    if (leader.current_order == ai.craft.current_order) return false;
    MoveToOrder(ai, leader.current_order);
    return true;
}

// ---- Time is up

namespace {

// A stop time of zero means no limit; the finish condition works with or without one.
bool HasStopTimeCome(const AiContext& ai)
{
    const FlightGroupRecord& group = ai.flight_group;
    const int stop = MissionSeconds(0, group.stop_minutes, group.stop_seconds);
    return (stop != 0 && GetMissionClock() >= stop) || IsMet(group.finish_pair);
}

// Notes the time, from which `StopGoHomeOrder` measures the delay. A second call would start the
// delay again, hence the test of `gave_up` there.
void GiveUp(AiContext& ai)
{
    ai.craft.gave_up = 1;
    ai.craft.stop_hours = world.clock.hours;
    ai.craft.stop_minutes = world.clock.minutes;
    ai.craft.stop_seconds = world.clock.seconds;
    CountGroupEvent(ai.row, kEventGaveUp);
}

}  // namespace

bool StopGoHomeOrder(AiContext& ai)
{
    CraftRecord& craft = ai.craft;
    if (!ai.CanFly()) return false;
    if (!craft.gave_up && HasStopTimeCome(ai)) GiveUp(ai);
    if (!craft.gave_up) return false;

    const int stopped = MissionSeconds(craft.stop_hours, craft.stop_minutes, craft.stop_seconds);
    const int wait =
        MissionSeconds(0, ai.flight_group.departure_minutes, ai.flight_group.departure_seconds);
    // A craft that gave up at second 600 with a delay of 30 stays until the clock shows 630.
    if (GetMissionClock() < stopped + wait) return false;
    ShowCraftGoesHome(ai.row);
    TurnForHome(ai);
    return true;
}

// ---- Who leads

namespace {

bool IsLeaderLost(const AiContext& ai)
{
    const int leader = ai.craft.leader;
    // The row may have passed to a craft of another group, so being present is not enough.
    if (!IsCraftPresent(leader) || world.objects[leader].flight_group != ai.group) return true;
    const CraftRecord& craft = world.craft[leader];
    // Nobody stays with a leader who lies disabled, or follows a captured one to the enemy unless
    // he was captured himself. A player flies as he likes: his wingmen see to the group's orders.
    return craft.ordered_home || craft.IsDisabled() || world.objects[leader].IsFlownByPlayer() ||
           (craft.captured_by != 0 && !ai.IsCaptured());
}

// The first wingman to get here takes over for the whole group, because he rewrites the leader of
// the others too.
void TakeTheLead(AiContext& ai)
{
    // Kept now, because the loop overwrites this craft's own `leader` as well.
    const int old_leader = ai.craft.leader;
    for (int row = 0; row < kCraftRows; ++row)
        if (IsCraft(row) && world.objects[row].flight_group == ai.group)
            world.craft[row].leader = static_cast<std::uint8_t>(ai.row);
    // Must follow the loop, which has just made this craft its own leader.
    ai.craft.leader = kNoLeader;
    if (world.objects[old_leader].flight_group != ai.group) return;  // another group has the row

    const CraftRecord& leader = world.craft[old_leader];
    ai.craft.spacing = leader.spacing;
    ai.craft.waypoint_index = leader.waypoint_index;
    ai.craft.target_word = leader.target_word;
    ai.craft.target_serial = leader.target_serial;
    ai.craft.target_chosen = leader.target_chosen;
    // Comes after the copying, so that the point belongs to the target taken over.
    UpdateTargetPoint(ai);
}

}  // namespace

bool LeaderDeadOrder(AiContext& ai)
{
    if (!GetCraft(ai.craft.leader)) return false;
    if (IsLeaderLost(ai)) {
        TakeTheLead(ai);
        return true;
    }
    // Beside the hangar wingmen decide more often, too.
    if (GetBuiltinPlan(world.craft[ai.craft.leader].plan) == enterhangarpln)
        ai.craft.decision_period = kTicksPerSecond / 4;
    return false;
}

// Looks at the plan the leader is flying now, not at `task_done`, so wingmen turn home only once
// he does.
bool LeaderGoHomeOrder(AiContext& ai)
{
    constexpr PlanSet kWayHome = {flyhomepln, flyhomeevadepln};
    return IsCraft(ai.craft.leader) &&
           kWayHome.Has(GetBuiltinPlan(world.craft[ai.craft.leader].plan));
}

// ---- Waiting for others

namespace {

bool HasCraftInUse(int group)
{
    for (int row = 0; row < kCraftRows; ++row)
        if (IsCraft(row) && world.objects[row].flight_group == group) return true;
    return false;
}

// Also true if no group passes the test, so a ship that has nobody to wait for does not wait.
template <class Test>
bool HasNoOtherGroup(const AiContext& ai, Test test)
{
    for (int group = 0; group < world.header.group_count; ++group)
        if (group != ai.group && test(group)) return false;
    return true;
}

}  // namespace

// Waits for groups whose first departure link names this one, while they have craft in flight or
// still to come.
bool WaitForAllReturnOrder(AiContext& ai)
{
    return HasNoOtherGroup(ai, [&](int group) {
        const GroupLink& home = world.groups[group].departure[0];
        return home.on && home.group == ai.group && (IsMoreToCome(group) || HasCraftInUse(group));
    });
}

// Waits only until the last craft has been launched; those in flight do not matter.
bool WaitForAllCreateOrder(AiContext& ai)
{
    return HasNoOtherGroup(ai, [&](int group) {
        const FlightGroupRecord& record = world.groups[group];
        return record.from_mothership && record.mothership == ai.group && IsMoreToCome(group);
    });
}

// ---- Scuttling

bool KillSelfOrder(AiContext& ai)
{
    constexpr int kLongestLifetime = 0x7fff;
    // A countdown that runs already is left alone, or each call would begin it anew.
    if (ai.extension.lifetime != 0) return false;
    // A craft that was sabotaged has another order, whose count is no time.
    const int ordered = ai.MissionPlan() == selfdestroypln ? ai.GetOrderedTicks() : 0;
    const int ticks = ordered != 0 ? ordered : 5 * RandomSeconds(2, 5);
    // The field has 16 bits with a sign: 40000 ticks would turn into -25536, so the time is cut to
    // 32767 first.
    ai.extension.lifetime = static_cast<std::int16_t>(std::min(ticks, kLongestLifetime));
    return false;
}
