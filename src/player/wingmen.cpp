/*
 * Passes a player's orders on to computer-flown craft and finds out who is attacking an object. An
 * order goes to each craft that follows the player and is left in its record as ordered_target or
 * excluded_row; a waiting craft may be released first. The attack tests treat pilots differently:
 * a computer's craft is judged by its manoeuvre and target, a player's by recent hits, lock and
 * sight.
 */
#include "player/wingmen.h"

#include "ai/ai_context.h"
#include "player/target_geometry.h"
#include "player/target_selection.h"
#include "world/reports.h"
#include "world/world.h"

namespace {

using enum BuiltinPlan;

// The first numbers in `order_source` for orders from a team and from a group.
constexpr int kFromTeam = 1, kFromCommand = 8;

// The test is not symmetric: the second half compares the order_source of `group` with the
// command_code of `own`, so a code of 2 matches a source of 10. A command_link of 0 means no link,
// and two such groups are not linked by it.
bool IsLinkedTo(const FlightGroupRecord& group, const FlightGroupRecord& own)
{
    return (group.command_link != 0 && group.command_link == own.command_link) ||
           group.order_source == own.command_code + kFromCommand;
}

// Craft with these plans fly in formation or are on their way out, and can't be called away.
constexpr PlanSet kNotInterrupted = {
    nullpln,          stationaryldrpln, stationaryflwpln, formldr1pln,       formflw1pln,
    formevadeldr1pln, formevadeflw1pln, flyhomeevadepln,  intohyperspacepln, enterhangarpln};

// The craft's group must be on the player's team even when it is linked, which IsWingmanTarget
// does not ask.
bool FollowsOrdersOf(int row, const PlayerRecord& player)
{
    if (!IsCraft(row) || row == player.craft_row || world.objects[row].IsFlownByPlayer() ||
        world.craft[row].state != CraftState::Flying)
        return false;
    const int group = world.objects[row].flight_group;
    return world.groups[group].team == player.team &&
           (group == player.flight_group ||
            IsLinkedTo(world.groups[group], world.groups[player.flight_group]));
}

// There is room for one excluded row, so a new order to ignore replaces the last. An order to
// attack the same object is withdrawn, as the two would contradict each other.
void IgnoreTarget(CraftRecord& craft, int target)
{
    craft.excluded_row = static_cast<std::uint16_t>(target);
    if (craft.ordered_target == target) craft.ordered_target = kNoRow;
}

// Returns false, with the record unchanged, for a craft that can't be called away, so OrderWingmen
// doesn't count it. Taking a target also lifts an earlier order to ignore it.
bool TakeTarget(int row, int target)
{
    CraftRecord& craft = world.craft[row];
    const BuiltinPlan plan = GetBuiltinPlan(craft.plan);
    if (kNotInterrupted.Has(plan)) return false;
    if (plan == craftwaitforgopln) ReleaseFromWaiting(row);  // a large ship goes on waiting
    craft.ordered_target = static_cast<std::uint16_t>(target);
    if (craft.excluded_row == target) craft.excluded_row = kNoRow;
    return true;
}

// Says whether the player in this craft attacks the object.
bool IsPlayerAttacking(int row, int object)
{
    constexpr std::uint32_t kClose = 65536;
    const int slot = world.objects[row].player;
    // A computer pilot forgets an attacker who leaves him alone. For a player, time decides.
    if (IsCraft(object) && world.craft[object].attacker_row == row &&
        (!world.objects[object].IsFlownByPlayer() || WasHitLatelyBy(object, row)))
        return true;
    // Without a hit that counts, the object must be the player's target. Then a lock being built
    // up is enough at any distance; otherwise it must be close and under the wide sight.
    if (world.players[slot].target != object) return false;
    return world.craft[row].lock_ticks != 0 ||
           (EstimateDistanceBetween(row, object) < kClose &&
            LookAlongSight(object, AimTest::Wide, slot).in_view);
}

}  // namespace

bool IsWingmanTarget(int slot)
{
    const PlayerRecord& player = world.players[slot];
    const int row = player.target;
    if (!IsCraft(row) || world.objects[row].IsFlownByPlayer() ||
        world.craft[row].state != CraftState::Flying || world.craft[row].IsDisabled())
        return false;
    const int group_number = world.objects[row].flight_group;
    if (group_number == player.flight_group) return true;
    const FlightGroupRecord& group = world.groups[group_number];
    // A source of 0 rules the group out, even on the player's own team. Team numbers are stored
    // one higher, so team 2 matches a source of 3.
    if (group.order_source == 0) return false;
    return group.team == player.team || IsLinkedTo(group, world.groups[player.flight_group]) ||
           group.order_source == player.team + kFromTeam;
}

// kNoRow passes as an order without a target, but a given target must be a foe. The records change
// whoever gave the order, while the answer is shown only on that player's own machine, in the name
// of the last craft that obeyed.
void OrderWingmen(int target, WingmanOrder order, int slot)
{
    if (target != kNoRow && !IsFoe(target, slot)) return;
    int obeying = 0, last = kNoRow;
    for (int row = 0; row < kCraftRows; ++row) {
        if (!FollowsOrdersOf(row, world.players[slot])) continue;
        if (order == kIgnoreOrder)
            IgnoreTarget(world.craft[row], target);
        else if (!TakeTarget(row, target))
            continue;
        ++obeying;
        last = row;
    }
    if (obeying != 0 && slot == local_flight.player)
        ShowOrderAnswer(last, order, GetOrderSpeech(order), obeying > 1);
}

int GetOrderSpeech(int order_text)
{
    constexpr int kSpeeches[] = {1, 6, 7, 2, 3, 4, 5};  // in the order of WingmanOrder
    // kGoHomeOrder must be the lowest order and the seven must follow on one another; kGoHomeOrder
    // + 3 gives speech 2. Nothing checks the range here.
    return kSpeeches[order_text - kGoHomeOrder];
}

bool ReleaseFromWaiting(int row)
{
    CraftRecord& craft = world.craft[row];
    const BuiltinPlan plan = GetBuiltinPlan(craft.plan);
    if (plan != craftwaitforgopln && plan != starshipwaitforgopln) return false;
    // StartCraftPlan gets only the row, so the saved plan has to be in the record before the call.
    craft.plan = craft.saved_plan;
    StartCraftPlan(row);
    return true;
}

bool IsOnAttackRun(int row, int target)
{
    const CraftRecord& craft = world.craft[row];
    return craft.target_word == target && IsAttackRun(craft.manoeuvre);
}

// The craft's record holds a single attacker, so only that one can match. A hit at 100 still
// counts at 104 and no longer at 105.
bool WasHitLatelyBy(int row, int by_row)
{
    constexpr int kSeconds = 5;
    const CraftRecord& craft = world.craft[row];
    return craft.attacker_row == by_row && GetMissionClock() - craft.attacked_at < kSeconds;
}

// For kNoRow as the object the loop never starts, and the result is that of an empty search.
// Veiled and disabled craft are left out even if they attack.
int FindAttacker(int object, int excluded_row)
{
    Nearest nearest;
    for (int row = 0; object != kNoRow && row < kCraftRows; ++row) {
        if (!IsCraft(row) || row == object || row == excluded_row || IsVeiled(row) ||
            world.craft[row].IsDisabled() || world.craft[row].state != CraftState::Flying)
            continue;
        const bool attacks = world.objects[row].IsFlownByPlayer() ? IsPlayerAttacking(row, object)
                                                                  : IsOnAttackRun(row, object);
        if (attacks) nearest.Offer(row, GetDirectionBetween(row, object).distance);
    }
    return nearest.row;
}
