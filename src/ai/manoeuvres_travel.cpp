// Flying along the route, to a point, away from it, or nowhere.
#include "ai/manoeuvre_handlers.h"
#include "ai/steering.h"

namespace {

using enum BuiltinPlan;

void CountLap(AiContext& ai)
{
    // An order for 255 laps never ends.
    constexpr PlanSet kCountsLaps = {formldr1pln, formevadeldr1pln, starshipformpln};
    std::uint8_t& laps = ai.craft.order_counters[ai.craft.current_order];
    if (kCountsLaps.Has(ai.MissionPlan()) && laps < 254) ++laps;
}

void AdvanceWaypoint(AiContext& ai)
{
    std::uint8_t& waypoint = ai.craft.waypoint_index;
    ++waypoint;
    if (waypoint > kLastRoutePoint || !IsWaypointSet(ai, waypoint)) {
        waypoint = kFirstRoutePoint;
        CountLap(ai);
    }
    SetWaypointTarget(ai, waypoint);
}

// A large craft with a single waypoint comes to rest on it.
void RestAtTargetPoint(AiContext& ai)
{
    ai.craft.heading_mode = kHeadingReached;
    ai.craft.throttle = 0;
    ai.craft.push = ai.craft.target_point - ai.object.position;
}

// A waypoint that lies inside the craft's turn counts as reached, or the craft would circle about
// it for ever.
bool HasReachedWaypoint(const AiContext& ai)
{
    const Direction aim = GetDirectionToTargetPoint(ai);
    if (ai.object.object_class == kCapitalShipClass) return aim.distance < 0x2000;
    return aim.distance < 0x1000 || IsInsideTurn(ai, aim);
}

// Capital ships turn on the spot.
std::uint16_t GetCruiseThrottle(const AiContext& ai)
{
    const bool is_turning = ai.craft.heading_mode == kHeadingTurning &&
                            GetAngleBetween(ai.object.heading, ai.craft.heading_goal) > 0xfff;
    return is_turning && ai.object.object_class == kCapitalShipClass ? 0
                                                                     : GetOrderThrottle(ai.Order());
}

}  // namespace

void StartCruiseManoeuvre(AiContext& ai)
{
    LevelOut(ai);
    if (ai.object.roll < kHalfTurn) SteerTowardPoint(ai);  // else it levels out first
    ai.craft.throttle = GetOrderThrottle(ai.Order());
    ai.craft.wait_timer = kTicksPerSecond;
}

bool TickCruiseManoeuvre(AiContext& ai)
{
    CraftRecord& craft = ai.craft;
    if (HasReachedWaypoint(ai)) {
        const int old_waypoint = craft.waypoint_index;
        AdvanceWaypoint(ai);
        if (IsShipClass(ai.object.object_class) && craft.waypoint_index == old_waypoint) {
            RestAtTargetPoint(ai);
            return false;
        }
    }
    if (craft.wait_timer == 0) {
        SteerTowardPoint(ai);
        craft.wait_timer = kTicksPerSecond;
        if (craft.heading_mode == kHeadingReached && ai.object.roll != 0) RollTo(craft, 0);
    }
    craft.throttle = GetCruiseThrottle(ai);
    return false;
}

void StartRendezvousManoeuvre(AiContext& ai)
{
    const Direction aim = SteerTowardPoint(ai);
    const std::uint16_t throttle = GetOrderThrottle(ai.Order());
    ai.craft.throttle = throttle != 0 ? throttle : kFullThrottle;
    // The other plans with this manoeuvre have orders that brake.
    if (GetBuiltinPlan(ai.craft.plan) == rendezvous1pln && IsInsideTurn(ai, aim))
        ai.craft.throttle = 0;
}

bool TickRendezvousManoeuvre(AiContext& ai)
{
    StartRendezvousManoeuvre(ai);
    return false;
}

void StartHeadTowardFullManoeuvre(AiContext& ai)
{
    SteerTowardPoint(ai);
    ai.craft.throttle = kFullThrottle;
    ai.craft.wait_timer = kTicksPerSecond;
}

bool TickHeadTowardFullManoeuvre(AiContext& ai)
{
    if (ai.craft.wait_timer != 0) return false;
    UpdateTargetPoint(ai);
    StartHeadTowardFullManoeuvre(ai);
    return false;
}

void StartRunAwayManoeuvre(AiContext& ai)
{
    LevelOut(ai);
    if (ai.object.roll < kHalfTurn) SteerTowardPoint(ai, kHalfTurn);
}

bool TickRunAwayManoeuvre(AiContext& ai)
{
    SteerTowardPoint(ai, kHalfTurn);
    ai.craft.throttle = kFullThrottle;
    return false;
}

void StartHeadTowardManoeuvre(AiContext& ai)
{
    SteerTowardPoint(ai);
}

bool TickHeadTowardManoeuvre(AiContext& ai)
{
    const Direction aim = SteerTowardPoint(ai);
    RollTo(ai.craft, 0);
    // A craft that waits at a waypoint for its mother ship stops there instead of circling.
    if (ai.craft.target_word >= kStartPointWord && aim.distance < 0x1000) ai.craft.throttle = 0;
    return false;
}

void StartSteerToTargetPointManoeuvre(AiContext& ai)
{
    TickSteerToTargetPointManoeuvre(ai);
    ai.craft.throttle = kFullThrottle;
}

bool TickSteerToTargetPointManoeuvre(AiContext& ai)
{
    UpdateTargetPoint(ai);
    SteerTowardPoint(ai);
    return false;
}

void StartAwaitBoardManoeuvre(AiContext& ai)
{
    StopTurning(ai.craft);
    ai.craft.throttle = 0;
}

bool TickAwaitBoardManoeuvre(AiContext& ai)
{
    StartAwaitBoardManoeuvre(ai);
    return false;
}

void StartWaitManoeuvre(AiContext& ai)
{
    ai.craft.manoeuvre_timer = ai.GetOrderedTicks();
    StartAwaitBoardManoeuvre(ai);
}

// Turns toward the attitude that AvoidStarshipOrder has set.
void StartAvoidStarshipManoeuvre(AiContext& ai)
{
    ai.craft.wait_timer = RandomSeconds(15, 22);
    TurnTowardHeading(ai, GetHardTurnRate(ai));
    PitchTo(ai.craft, ai.craft.pitch_goal);
}
