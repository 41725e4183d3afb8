// Orders that take a target, keep it, or let it go.
#include "ai/leaving.h"
#include "ai/orders.h"
#include "ai/target_search.h"
#include "player/target_selection.h"
#include "world/combat/craft_systems.h"
#include "world/combat/ship_systems.h"
#include "world/combat/weapons.h"
#include "world/message_numbers.h"
#include "world/mission/mission_codes.h"
#include "world/reports.h"
#include "world/scoring/group_events.h"

namespace {

using enum BuiltinPlan;

// Takes the target that a player has named, while it lives.
bool TakeOrderedTarget(AiContext& ai)
{
    const int row = ai.craft.ordered_target;
    if (row == kDropTarget || !IsTargetAlive(ai.row, row)) {
        ai.craft.ordered_target = kNoRow;
        return false;
    }
    SetTarget(ai, row);
    return true;
}

bool TakeTarget(AiContext& ai, int row)
{
    if (row != kNoRow) SetTarget(ai, row);
    return row != kNoRow;
}

}  // namespace

bool ScanForTargetOrder(AiContext& ai)
{
    if (!ai.FliesPlanManoeuvre()) return false;
    if (TakeOrderedTarget(ai)) return true;
    return TakeTarget(ai, FindOrderTarget(ai, ai.craft.current_order, ai.MissionPlan()));
}

bool LookForDisableOrder(AiContext& ai)
{
    return TakeOrderedTarget(ai) ||
           TakeTarget(ai, FindOrderBoardingTarget(ai, ai.craft.current_order));
}

bool CheckEscortOrder(AiContext& ai)
{
    ai.craft.escort_group = static_cast<std::uint8_t>(FindEscortGroup(ai));
    return false;
}

// Takes the nearest enemy whose target is a craft of the escorted group. Friends do not count: they
// may target such a craft too, to land on it or to dock with it.
bool EscortTargetOrder(AiContext& ai)
{
    constexpr std::uint32_t kReach = 0x40000;
    if (!ai.FliesPlanManoeuvre()) return false;
    if (TakeOrderedTarget(ai)) return true;
    Nearest nearest{.distance = kReach};
    for (int row = 0; row < kCraftRows; ++row) {
        if (row == ai.craft.excluded_row || !IsTargetAlive(ai.row, row) || !IsHostile(ai.row, row))
            continue;
        const int prey = world.craft[row].target_word;
        if (IsTargetAlive(ai.row, prey) &&
            world.objects[prey].flight_group == ai.craft.escort_group && HasAttackerRoom(row))
            nearest.Offer(row, EstimateDistance(ai, row));
    }
    return TakeTarget(ai, nearest.row);
}

bool NewTargetOrder(AiContext& ai)
{
    if (ai.craft.ordered_target != ai.craft.target_word) TakeOrderedTarget(ai);
    return false;
}

bool EvasiveOrder(AiContext& ai)
{
    if (ai.craft.ordered_target != kDropTarget || !ai.FliesPlanManoeuvre()) return false;
    ClearTarget(ai);
    ai.craft.ordered_target = kNoRow;
    return true;
}

bool WaitRunOrder(AiContext& ai)
{
    const int reach = 0x20000 + ai.skill;  // good pilots begin earlier
    return ai.FliesPlanManoeuvre() && IsInUse(ai.craft.target_word) &&
           IsObjectWithinRange(ai, ai.craft.target_word, reach);
}

bool ReturnBoardOrder(AiContext& ai)
{
    return GetDirectionToTargetPoint(ai).distance < 0x4000;
}

// The answer is no while a pilot turns away after a run, or he would turn straight back.
bool NearTargetOrder(AiContext& ai)
{
    const bool turns_away =
        IsAttackRun(ai.craft.manoeuvre) && ai.craft.manoeuvre_phase == kTurningAway;
    return !turns_away && ReturnBoardOrder(ai);
}

// ---- Letting go

namespace {

bool IsDisabledAsOrdered(const AiContext& ai, int target)
{
    return ai.MissionPlan() == disableldr1pln && GetCraft(target) &&
           world.craft[target].IsDisabled();
}

// In the newest missions a disabled target is left alone when the order no longer names it, unless
// a player has named it.
bool IsNoLongerWanted(const AiContext& ai, int target)
{
    const bool is_disabled =
        GetCraft(target) ? world.craft[target].IsDisabled() : world.objects[target].strength == 0;
    return world.mission_version == kNewestMission && is_disabled &&
           target != ai.craft.ordered_target &&
           !IsOrderTarget(ai.row, ai.craft.current_order, target);
}

bool IsTargetLost(const AiContext& ai, int target)
{
    return target == ai.craft.excluded_row || !IsTargetAlive(ai.row, target) ||
           world.objects[target].serial != ai.craft.target_serial ||
           (IsVeiled(target) && EstimateDistance(ai, target) > kSeesThroughVeil) ||
           IsNoLongerWanted(ai, target);
}

}  // namespace

bool BreakOffOrder(AiContext& ai)
{
    const int target = ai.craft.target_word;
    const bool is_lost = IsTargetLost(ai, target);
    if (is_lost)
        ClearTarget(ai);
    else if (!IsDisabledAsOrdered(ai, target))
        return false;
    ai.craft.ordered_target = kNoRow;
    return true;
}

// ---- With the leader

namespace {

bool IsTakenByGroup(const AiContext& ai, int target)
{
    for (int row = 0; row < kCraftRows; ++row)
        if (row != ai.row && IsCraftPresent(row) && world.objects[row].flight_group == ai.group &&
            world.craft[row].target_word == target)
            return true;
    return false;
}

}  // namespace

bool CoverLeaderOrder(AiContext& ai)
{
    const int leader = ai.craft.leader;
    if (!IsCraft(leader) || world.craft[leader].state != CraftState::Flying) return false;
    const int attacker = GetAttacker(leader);
    if (attacker == kNoRow || !IsLighterThanTransport(world.objects[attacker].object_class) ||
        attacker == ai.craft.excluded_row || IsFriendlyPlayer(ai.row, attacker) ||
        IsTakenByGroup(ai, attacker))
        return false;
    SetTarget(ai, attacker, kUnchosen);
    return true;
}

namespace {

// Returns a craft that the player who leads has attacked: the last in the table. Or kNoRow.
int FindPreyOfPlayer(const AiContext& ai, int leader, bool only_working)
{
    int prey = kNoRow;
    for (int row = 0; row < kCraftRows; ++row) {
        const int attacker = world.craft[row].attacker_row;
        if (IsCraft(row) && row != ai.craft.excluded_row && IsInUse(attacker) &&
            world.objects[attacker].player == world.objects[leader].player &&
            IsHostile(leader, row) && (!only_working || IsWorking(ai.row, row)))
            prey = row;
    }
    return prey;
}

// Returns a member of the group that the leader attacks. Each wingman begins the search at another
// row, so that they spread over the group; of mines they all take the next one.
int FindShareOfPrey(const AiContext& ai, int prey, bool only_working)
{
    const bool is_craft = GetCraft(prey) != nullptr;
    const int first_row = is_craft ? 0 : kExtraBase;
    const int rows = is_craft ? kCraftRows : kExtraRows;
    const int start = prey - first_row + (is_craft ? ai.craft.member : 1);
    const bool keeps_to_order = !is_craft || kAttackingPlans.Has(ai.MissionPlan());
    for (int i = 0; i < rows; ++i) {
        const int row = first_row + (start + i) % rows;
        if (world.objects[row].flight_group == world.objects[prey].flight_group &&
            row != ai.craft.excluded_row && MayJoinAttackOn(ai, row) &&
            (!only_working || IsWorking(ai.row, row)) &&
            (!keeps_to_order || IsOrderTarget(ai.row, ai.craft.current_order, row)))
            return row;
    }
    return kNoRow;
}

}  // namespace

bool FollowLeadAtkOrder(AiContext& ai)
{
    constexpr std::uint32_t kFarthestFromPlayer = 0x50000;
    const int leader = ai.craft.leader;
    if (!IsCraft(leader)) return false;
    const bool player_leads = world.objects[leader].IsFlownByPlayer();
    if (!player_leads && !IsAttackRun(world.craft[leader].manoeuvre)) return false;
    if (TakeOrderedTarget(ai))  // wingmen of a player wait until it is near
        return !player_leads || EstimateDistance(ai, ai.craft.target_word) <= kFarthestFromPlayer;

    const bool only_working = ai.MissionPlan() == disableldr1pln;
    const int prey =
        player_leads ? FindPreyOfPlayer(ai, leader, only_working) : world.craft[leader].target_word;
    return IsInUse(prey) && TakeTarget(ai, FindShareOfPrey(ai, prey, only_working));
}

// ---- Going home hurt

namespace {

bool HasLostShields(const AiContext& ai)
{
    return !(ai.craft.systems_working & kShieldBit) ||
           (IsShipClass(ai.object.object_class) &&
            ai.craft.front_shield + ai.craft.rear_shield == 0);
}

bool HasLostWarheads(const AiContext& ai)
{
    if (!(ai.craft.systems_working & kLauncherBit)) return true;
    for (int bank = 0; bank < ai.craft.launchers; ++bank)
        if (HasWarheads(ai.craft, bank)) return false;
    return true;
}

bool HasLostLasers(const AiContext& ai)
{
    return !(ai.craft.systems_working & kLaserBit);
}

constexpr std::uint16_t kQuarter = 0x4000, kHalf = 0x8000, kThreeQuarters = 0xc000;

template <std::uint16_t kPart>
bool HasShieldsBelow(const AiContext& ai)
{
    return ai.craft.front_shield + ai.craft.rear_shield <=
           MulFraction32(GetShieldMaximum(ai.craft), kPart);
}

template <std::uint16_t kPart>
bool HasHullDamage(const AiContext& ai)
{
    return ai.craft.hull_damage >= MulFraction32(ai.craft.hull_strength, kPart);
}

bool WasAttacked(const AiContext& ai)
{
    for (const int hit : ai.craft.team_hit)
        if (hit != 0) return true;
    return false;
}

// When a group's craft go home early, and the number of the text that says why.
struct AbortRule {
    Abort::Code condition;
    bool (*is_met)(const AiContext& ai);
    int reason;
};
constexpr AbortRule kAbortRules[] = {
    {Abort::ShieldsHalf, HasShieldsBelow<kHalf>, 388},
    {Abort::ShieldsQuarter, HasShieldsBelow<kQuarter>, 389},
    {Abort::ShieldsOut, HasLostShields, 390},
    {Abort::HullQuarter, HasHullDamage<kQuarter>, 391},
    {Abort::HullHalf, HasHullDamage<kHalf>, 392},
    {Abort::HullThreeQuarters, HasHullDamage<kThreeQuarters>, 393},
    {Abort::LasersOut, HasLostLasers, 394},  // "weapons out"
    {Abort::WarheadsOut, HasLostWarheads, 394},
    {Abort::Attacked, WasAttacked, 395},
};

void NoteAbort(AiContext& ai, int reason)
{
    CountGroupEvent(ai.row, kEventOrderedHome);
    if (ai.craft.gave_up) {  // it counts only once as not having finished
        CountGroupEvent(ai.row, kEventGaveUp, -1);
        ai.craft.gave_up = 0;
    }
    if (ai.flight_group.HasPlayer())
        ShowFlightMessage(kMessageGoesHomeEarly, ai.flight_group.player_slot,
                          {static_cast<int>(ai.craft.number), reason});
    TurnForHome(ai);
    ai.craft.ordered_home = 1;
}

}  // namespace

bool AbortAtkOrder(AiContext& ai)
{
    if (!ai.CanFly()) return false;
    for (const AbortRule& rule : kAbortRules) {
        if (rule.condition != ai.flight_group.abort_condition || !rule.is_met(ai)) continue;
        if (!ai.craft.ordered_home) NoteAbort(ai, rule.reason);
        return true;
    }
    return false;
}
