/*
 * Works out what a team's goals ask of an object, and from that the text shown to a player and the
 * nearest object worth targeting. FindWantedTasks collects flags from the group's goals and the
 * team's triggers, then trims them to the state of the one craft. GetTargetTask reduces the flags
 * to a single text, the first match winning. FindGoalTarget filters the object rows through
 * IsGoalObject and asks GetTargetTask which of them are the player's own business. Everything is
 * read from the world and the mission tables, and no results are kept between calls.
 */
#include "player/goal_targets.h"

#include <array>

#include "ai/pilots.h"
#include "player/target_geometry.h"
#include "player/target_selection.h"
#include "world/message_numbers.h"
#include "world/mission/mission_codes.h"
#include "world/objects/objects.h"
#include "world/scoring/group_events.h"
#include "world/scoring/triggers.h"
#include "world/world.h"

namespace {

// Only ever sets flags, so the goals can be added in any order and one craft may collect several
// tasks. A condition without a flag adds nothing.
void Add(WantedTasks& wanted, int condition)
{
    wanted.inspect |= condition == Condition::Identified;
    wanted.disable |= condition == Condition::Disabled;
    wanted.capture |= condition == Condition::Captured || condition == Condition::Taken;
    wanted.board |= condition == Condition::Boarded;
    wanted.destroy |= condition == Condition::Destroyed;
    wanted.attack |= condition == Condition::Attacked;
}

bool IsPending(int group, int goal, int set, int team)
{
    // A goal counts if it belongs to this set, applies to this team and is undecided for this
    // team; the same goal may already be settled for another one.
    const GroupGoal& record = world.groups[group].group_goals[goal];
    return record.goal_set == set && record.for_team[team] &&
           world.group_stats[group].goal_state[team][goal] == kTriggerPending;
}

// Returns whether the goals are about the group's special craft alone.
bool AddGroupGoals(WantedTasks& wanted, int group, int team)
{
    bool special_alone = false;
    for (int i = 0; i < kGroupGoals; ++i) {
        if (!IsPending(group, i, kPrimaryGoals, team)) continue;
        const GroupGoal& goal = world.groups[group].group_goals[i];
        Add(wanted, goal.condition);
        // Goals for other amounts put their tasks on the group without singling out a craft.
        if (goal.amount != Amount::Special) continue;
        special_alone = true;
        // First a look has to tell which one is special.
        wanted.inspect |= !world.group_stats[group].special[kEventIdentified];
    }
    return special_alone;
}

std::array<Trigger, 4> GetTriggers(const TeamGoalRecord& goal)
{
    // Flattens the two pairs, so that callers test each trigger by itself, whatever way the pairs
    // are combined.
    return {goal.pair_1.a, goal.pair_1.b, goal.pair_2.a, goal.pair_2.b};
}

void AddTeamGoals(WantedTasks& wanted, int group, int team)
{
    for (const Trigger& trigger : GetTriggers(mission_tables.team_goals[team][kPrimaryGoals]))
        if (trigger.condition != Condition::None &&
            FlightGroupMatchesTarget(group, trigger.target_kind, trigger.target))
            Add(wanted, trigger.condition);
}

void FitToCraft(WantedTasks& wanted, int row, int team, bool special_alone)
{
    // Once the team knows the craft, looking at it again brings nothing, whichever goal asked for
    // it.
    if (world.craft[row].known_to_team[team]) wanted.inspect = false;
    // A craft that must be boarded has to lie still first.
    if ((wanted.capture || wanted.board) && world.extensions[row].speed != 0) wanted.disable = true;
    // Comes after the step that adds disabling, so that this is taken back as well for an ordinary
    // craft of the group. Inspecting stays, since it is how the special one is found.
    if (special_alone && !IsSpecialCraft(row))
        wanted.capture = wanted.board = wanted.disable = wanted.destroy = false;
}

bool IsNamedByGoals(int row, int set, int team)
{
    const int group = world.objects[row].flight_group;
    // Goals that cost points are to be avoided.
    for (int i = 0; i < kGroupGoals; ++i)
        if (IsPending(group, i, set, team) && world.groups[group].group_goals[i].points >= 0)
            return true;
    // Objects without a craft record can only be named through their group's goals; the team's
    // triggers are matched against craft alone.
    if (!GetCraft(row)) return false;
    // Always has to be skipped here, where any match counts. AddTeamGoals can let it through,
    // because Add has no flag for it.
    for (const Trigger& trigger : GetTriggers(mission_tables.team_goals[team][set]))
        if (trigger.condition != Condition::Always && trigger.condition != Condition::None &&
            ObjectMatchesTarget(row, trigger.target_kind, trigger.target))
            return true;
    return false;
}

bool IsGoalObject(int row, int set, int slot)
{
    const PlayerRecord& player = world.players[slot];
    // Leaves out unused rows, the player's own craft and everything of the player's team.
    if (!IsInUse(row) || row == player.craft_row || GetGroupOf(row).team == player.team)
        return false;
    // State and veil are asked only of rows with a craft record; other objects go straight on to
    // the goals.
    if (GetCraft(row)) {
        const CraftState state = world.craft[row].state;
        if (!IsCraft(row) || IsVeiled(row) ||
            (state != CraftState::Flying && state != CraftState::JumpingIn))
            return false;
    }
    return IsNamedByGoals(row, set, player.team);
}

}  // namespace

WantedTasks FindWantedTasks(int row, int team)
{
    const int group = world.objects[row].flight_group;
    WantedTasks wanted;
    const bool special_alone = AddGroupGoals(wanted, group, team);
    AddTeamGoals(wanted, group, team);
    // Has to come last, because it trims the flags from both sources. Objects that aren't craft
    // keep them as collected.
    if (IsCraft(row)) FitToCraft(wanted, row, team, special_alone);
    return wanted;
}

TargetTask GetTargetTask(int row, int slot)
{
    // Texts that go through by_orders need the next number free for the player's own version: 337
    // becomes 338 when the player has orders about the craft.
    enum { kDestroy = 337, kCapture = 341, kInspect = 344, kBoard = 345, kDisable = 347 };
    const PlayerRecord& player = world.players[slot];
    const WantedTasks wanted = FindWantedTasks(row, player.team);

    // Each of these texts is followed by the one for a task of the player's own.
    const auto by_orders = [&](int text, BuiltinPlan plan) {
        const bool is_his_own = HasOrderAbout(player.craft_row, plan, row);
        return TargetTask{text + is_his_own, is_his_own};
    };
    if (wanted.inspect) return {kInspect, true};
    // Disabling comes before capture and boarding but is worded by the final aim: a moving craft
    // to be boarded gives 345, or 346 under the player's own orders. Once it lies still, the lines
    // below give the text.
    if (wanted.disable)
        return by_orders(wanted.capture ? kCapture
                         : wanted.board ? kBoard
                                        : kDisable,
                         BuiltinPlan::disableldr1pln);
    if (wanted.capture) return {kCapture, false};
    if (wanted.board) return {kBoard, false};
    if (wanted.destroy) return by_orders(kDestroy, BuiltinPlan::capfreeldr1pln);
    // Also reached when attacking is the only thing wanted, which has no text here.
    return {kMessageEmpty, false};
}

int FindGoalTarget(int goal_set, int slot)
{
    Nearest own_task, other;
    for (int row = 0; row < kObjectRows; ++row) {
        // The row is used right after the jump without another look at the loop's limit, so
        // kExtraBase has to be below kObjectRows.
        if (row == kCraftRows) row = kExtraBase;  // no goal is about shots or debris
        if (!IsGoalObject(row, goal_set, slot)) continue;
        // An object without a craft record counts as the player's own task without asking for its
        // text.
        const bool is_his_own = !GetCraft(row) || GetTargetTask(row, slot).is_his_own;
        (is_his_own ? own_task : other).Offer(row, GetDistanceToObject(slot, row));
    }
    // Distance decides only within each kind: an own task 9000 away is chosen over another's 500
    // away. With neither, the result is kNoRow.
    return own_task.row != kNoRow ? own_task.row : other.row;
}

// The plan is the index, so a new plan needs its entry at the same place as in the data: plan 3
// gives text 183. The entries are bytes, which limits these texts to numbers up to 255.
int GetActivityText(int plan)
{
    // The messages of the plans, by their numbers in data/paiplan.pln.
    constexpr std::uint8_t kPlanTexts[] = {
        159, 159, 159, 183, 178, 186, 183, 178, 183, 178, 183, 178, 162, 164, 166,
        163, 162, 165, 165, 167, 164, 166, 165, 165, 168, 169, 164, 166, 165, 169,
        164, 166, 165, 170, 173, 170, 170, 171, 170, 172, 170, 174, 189, 189, 174,
        175, 174, 176, 177, 187, 181, 179, 180, 182, 181, 159, 178, 183, 183, 184,
        185, 161, 161, 183, 183, 187, 188, 190, 170, 162, 191, 191, 191};
    // Negative numbers and plans beyond the table give 0, which callers take as no text.
    return plan >= 0 && plan < std::ssize(kPlanTexts) ? kPlanTexts[plan] : 0;
}
