#include "ai/leaving.h"

#include <algorithm>

#include "ai/manoeuvre_handlers.h"
#include "ai/orders.h"
#include "ai/steering.h"
#include "model/queries.h"
#include "world/combat/ship_systems.h"
#include "world/contacts/collision.h"
#include "world/contacts/model_hits.h"
#include "world/line_numbers.h"
#include "world/message_numbers.h"
#include "world/mission/mission_codes.h"
#include "world/objects/objects.h"
#include "world/objects/type_tables.h"
#include "world/reports.h"
#include "world/scoring/group_events.h"
#include "world/scoring/points.h"

namespace {

using enum BuiltinPlan;

struct Mothership {
    int row;          // kNoRow: none
    GroupEvent dock;  // what docking with it counts as
};

// The places of a group's `departure`.
enum Home { kHome, kSecondHome, kCaptorsHome };

int FindShipOf(const GroupLink& home)
{
    if (!home.on || home.group >= world.header.group_count || world.groups[home.group].HasPlayer())
        return kNoRow;
    return FindFlightGroupLeader(home.group);
}

Mothership FindMothership(const AiContext& ai)
{
    const GroupLink* home = ai.flight_group.departure;
    if (ai.IsCaptured()) return {FindShipOf(home[kCaptorsHome]), kEventAboardCaptorsHome};
    const int first = FindShipOf(home[kHome]);
    if (first != kNoRow) return {first, kEventAboardHome};
    return {FindShipOf(home[kSecondHome]), kEventAboardSecondHome};
}

}  // namespace

void TurnForHome(AiContext& ai)
{
    SayReactionLine(kAboutCraft, kLineGoingHome, ai.row, kAlways);
    if (GetLeaderPlan(ai.Order().code) == waitforboardpln && ai.craft.ion_hits_taken == 0)
        ai.craft.systems_working = ai.craft.systems_fitted;
}

// ---- Out of the world

namespace {

// A captured craft leaves: it counts as taken by the team that has it, and the others can no longer
// capture it.
void SettleCapture(int row)
{
    const int group = world.objects[row].flight_group;
    const int holder = world.extensions[row].team;
    const bool special = IsSpecialCraft(row);
    constexpr int kOfSpecial = 1;  // the next place counts the special craft alone
    auto& per_team = world.group_stats[group].per_team;
    ++per_team[kTakenByTeam][holder];
    if (special) ++per_team[kTakenByTeam + kOfSpecial][holder];
    PayTeamBonusGoals(Condition::Taken, group, special, holder);
    for (int team = 0; team < kTeams; ++team) {
        if (team == holder || team == world.groups[group].team) continue;
        ++per_team[kNoLongerCapturable][team];
        if (special) per_team[kNoLongerCapturable + kOfSpecial][team] = 1;  // no count: a flag
    }
}

void SettleMission(int row)
{
    const CraftRecord& craft = world.craft[row];
    const bool called_off = craft.ordered_home || craft.gave_up;
    if (craft.got_signal) {  // to the last order, at its group's signal
        if (!called_off) CountGroupEvent(row, kEventLeftAfterJumpOrder);
    } else if (craft.task_done || !called_off) {
        CountGroupEvent(row, kEventCompletedMission);
        PayGroupBonusGoals(Condition::Finished, world.objects[row].flight_group,
                           IsSpecialCraft(row));
    }
}

void SettleCarried(int row)
{
    if (world.craft[row].captured_by != 0) {
        SettleCapture(row);
        CountGroupEvent(row, kEventNeverCarriedOut);
    } else {
        CountGroupEvent(row, kEventCarriedOut);
        PayGroupBonusGoals(Condition::CarriedOff, world.objects[row].flight_group,
                           IsSpecialCraft(row));
    }
}

void RemoveCraft(int row, GroupEvent removal)
{
    RecordCraftRemoved(row, removal);
    world.objects[row].type = 0;
}

// Takes the craft, and what it carries, out of the world and settles what that means for the goals:
// which group has finished its mission, and which craft was carried away by which.
void SettleDeparture(int row, GroupEvent removal)
{
    const int carried = world.craft[row].carried_row;
    if (world.craft[row].captured_by != 0)
        SettleCapture(row);
    else
        SettleMission(row);
    ShowCraftMessage(row, removal == kEventLeftByHyperspace ? kMessageJumpedOut : kMessageDocked);
    RemoveCraft(row, removal);

    if (GetCraft(carried) && IsInUse(carried)) {
        SettleCarried(carried);
        RemoveCraft(carried, removal);
    }
}

// ---- Into the hangar

void SetHangarTarget(AiContext& ai, int mothership, const Vector32& point)
{
    SetTarget(ai, mothership, kUnchosen);
    ai.craft.target_point = GetPlaceOn(mothership, point);
}

// Hangars open downward. A craft that would have to fly through the hull dives beside it first.
void AvoidHullOnWayIn(AiContext& ai, int mothership)
{
    constexpr int kClearance = 0x800;
    Contact contact = LoadContact(ai.row, mothership);
    contact.mover = {ai.object.position, ai.craft.target_point};
    if (HitTestModel(contact, ai.row, mothership) == 0) return;
    const Vector32 ship = world.objects[mothership].position;
    Vector32 beside = WorldToModel(mothership, ai.object.position - ship);
    const int half_width = GetModelMax(world.objects[mothership].type).x + kClearance;
    beside.x = beside.x < 0 ? std::min(beside.x, -half_width) : std::max(beside.x, half_width);
    beside.z = WorldToModel(mothership, ai.craft.target_point - ship).z;
    ai.craft.target_point = ship + ModelToWorld(mothership, beside);
}

// Takes the craft, and the wingmen who follow it, out of the world.
void EnterMothership(AiContext& ai, GroupEvent dock)
{
    for (int row = 0; row < kCraftRows; ++row) {
        const CraftRecord& craft = world.craft[row];
        if (IsCraftPresent(row) && craft.leader == ai.row &&
            craft.manoeuvre == Manoeuvre::FollowLeader &&
            world.objects[row].flight_group == ai.group && !world.objects[row].IsFlownByPlayer())
            SettleDeparture(row, dock);
    }
    SettleDeparture(ai.row, dock);
}

constexpr int kCloseUp = 1;  // the wingmen's spacing on the way home

}  // namespace

bool FlyHomeOrder(AiContext& ai)
{
    ai.craft.spacing = kCloseUp;
    const int home = FindMothership(ai).row;
    if (home == kNoRow) {
        SetWaypointTarget(ai, IsWaypointSet(ai, kHomePoint) ? kHomePoint : kStartPoint);
        return false;
    }
    SetHangarTarget(ai, home, GetCraftType(world.craft[home]).hangar_exit);
    AvoidHullOnWayIn(ai, home);

    constexpr struct {
        unsigned distance;
        int speed;
    } kApproach[] = {{0x4000, 75}, {0x8000, 100}, {0x10000, 150}};
    const Direction aim = GetDirectionToTargetPoint(ai);
    for (const auto& leg : kApproach) {
        if (aim.distance >= leg.distance) continue;
        SetAiThrottleForSpeed(ai, leg.speed);
        break;
    }
    if (ai.FliesPlanManoeuvre() && IsInsideTurn(ai, aim)) ai.craft.throttle = 0;
    return aim.distance < 0x800;
}

bool EnterHangarOrder(AiContext& ai)
{
    ai.craft.spacing = kCloseUp;
    ai.craft.decision_period = 29;  // eight decisions a second, or it would fly past
    const Mothership home = FindMothership(ai);
    if (home.row == kNoRow) {
        SetAiThrottleForSpeed(ai, 35);
        return true;
    }
    SetHangarTarget(ai, home.row, GetCraftType(world.craft[home.row]).hangar_point);
    const Direction aim = GetDirectionToTargetPoint(ai);
    const int home_speed = world.extensions[home.row].speed;
    const int somewhat_faster = home_speed < 25 ? 40 : home_speed + 25;
    SetAiThrottleForSpeed(ai, IsInsideTurn(ai, aim) ? 0 : somewhat_faster);

    const unsigned near_enough = ai.object.object_class == kCapitalShipClass ? 0x400 : 0x200;
    if (aim.distance < near_enough) EnterMothership(ai, home.dock);
    return false;
}

bool MothershipOrder(AiContext& ai)
{
    if (ai.object.object_class == kStationClass) return false;
    const CraftRecord& leader = ai.Leads() ? ai.craft : world.craft[ai.craft.leader];
    return leader.target_word == kStartPointWord + kHomePoint;
}

namespace {

bool HasAllArrived(const GroupLink& home)
{
    if (!home.on || home.group >= world.header.group_count) return true;
    const auto& counters = world.group_stats[home.group].counters;
    return counters[kEventArrived] == counters[kEventInAll];
}

// Says whether the craft can jump: by its type, or because the mission gave it a drive.
bool CanJump(const AiContext& ai)
{
    return GetCraftType(ai.craft).has_jump_drive || ai.craft.systems_fitted & kJumpDriveBit;
}

}  // namespace

bool AbortMotherWaitOrder(AiContext& ai)
{
    if (ai.craft.target_word < kCraftRows || !CanJump(ai)) return false;
    const GroupLink* home = ai.flight_group.departure;
    if (ai.IsCaptured()) return home[kCaptorsHome].on && HasAllArrived(home[kCaptorsHome]);
    return HasAllArrived(home[kHome]) && HasAllArrived(home[kSecondHome]);
}

// ---- Hyperspace

namespace {

// The craft speeds up slowly for 4 s, faster until the run-up is over, and then away.
void BeginJump(AiContext& ai, int run_up_ticks)
{
    ai.craft.state = CraftState::JumpingOut;
    StopTurning(ai.craft);
    ai.craft.manoeuvre_phase = kJumpingAway;
    ai.craft.wait_timer = 4 * kTicksPerSecond;
    ai.craft.manoeuvre_timer = run_up_ticks;
    ai.craft.throttle = kFullThrottle;
}

}  // namespace

bool HyperspaceOrder(AiContext& ai)
{
    const GroupLink& home = ai.flight_group.departure[ai.IsCaptured() ? kCaptorsHome : kHome];
    const bool may_jump = CanJump(ai) && !home.on;
    // Who goes home by himself does not wait for his leader's jump.
    if (ai.Leads() || ai.craft.ordered_home || GetBuiltinPlan(ai.craft.plan) == flyhomeevadepln)
        return may_jump;

    if (may_jump && world.craft[ai.craft.leader].state == CraftState::JumpingOut) {
        ai.craft.plan = GetPlanSlot(intohyperspacepln);
        ai.craft.manoeuvre = Manoeuvre::IntoHyperspace;
        BeginJump(ai, 10 * kTicksPerSecond);  // longer than the leader's: he is gone first
        ai.craft.push = {};
    }
    return false;
}

bool CheckHyperOrder(AiContext& ai)
{
    return ai.flight_group.departure[kHome].on != 0;
}

void StartIntoHyperspaceManoeuvre(AiContext& ai)
{
    SteerTowardPoint(ai);
    ai.craft.throttle = kFullThrottle;
}

bool TickIntoHyperspaceManoeuvre(AiContext& ai)
{
    if (ai.craft.manoeuvre_phase == kOnTheWayOut) {
        const Direction aim = SteerTowardPoint(ai);
        ai.craft.throttle = IsInsideTurn(ai, aim) ? 0 : kFullThrottle;
        if (aim.distance < 0x4000) BeginJump(ai, 7 * kTicksPerSecond);
        return false;
    }
    ai.craft.state = CraftState::JumpingOut;
    if (ai.extension.speed >= kJumpSpeed) SettleDeparture(ai.row, kEventLeftByHyperspace);
    return false;
}
