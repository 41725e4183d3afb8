// What a mission's goals want of the craft that a player sees.
#include <array>

#include "ai/pilots.h"
#include "player/player.h"
#include "player/targets.h"
#include "player/wingmen.h"
#include "world/combat.h"
#include "world/goals.h"
#include "world/mission_codes.h"
#include "world/world.h"

namespace {

struct Wanted {
    bool inspect = false, disable = false, capture = false, board = false, destroy = false;
    bool special_alone = false;

    void Add(int condition)
    {
        inspect |= condition == Condition::Identified;
        disable |= condition == Condition::Disabled;
        capture |= condition == Condition::Captured || condition == Condition::Taken;
        board |= condition == Condition::Boarded;
        destroy |= condition == Condition::Destroyed;
    }
};

bool IsPending(int group, int goal, int set, int team)
{
    const GroupGoal& record = world.groups[group].group_goals[goal];
    return record.goal_set == set && record.for_team[team] &&
           world.group_stats[group].goal_state[team][goal] == kTriggerPending;
}

void AddGroupGoals(Wanted& wanted, int group, int team)
{
    for (int i = 0; i < kGroupGoals; ++i) {
        if (!IsPending(group, i, kPrimaryGoals, team)) continue;
        const GroupGoal& goal = world.groups[group].group_goals[i];
        wanted.Add(goal.condition);
        if (goal.amount != Amount::Special) continue;
        wanted.special_alone = true;
        wanted.inspect |= !world.group_stats[group].special[kEventIdentified];
    }
}

std::array<Trigger, 4> GetTriggers(const TeamGoalRecord& goal)
{
    return {goal.pair_1.a, goal.pair_1.b, goal.pair_2.a, goal.pair_2.b};
}

void AddTeamGoals(Wanted& wanted, int group, int team)
{
    for (const Trigger& trigger : GetTriggers(mission_tables.team_goals[team][kPrimaryGoals]))
        if (trigger.condition != kNoCondition &&
            FlightGroupMatchesTarget(group, trigger.target_kind, trigger.target))
            wanted.Add(trigger.condition);
}

void FitToCraft(Wanted& wanted, int row, int team)
{
    if (world.craft[row].known_to_team[team]) wanted.inspect = false;
    // Who must be boarded has to lie still first.
    if ((wanted.capture || wanted.board) && world.extensions[row].speed != 0) wanted.disable = true;
    if (wanted.special_alone && !IsSpecialCraft(row))
        wanted.capture = wanted.board = wanted.disable = wanted.destroy = false;
}

bool IsNamedByGoals(int row, int set, int team)
{
    const int group = world.objects[row].flight_group;
    for (int i = 0; i < kGroupGoals; ++i)
        if (IsPending(group, i, set, team) && world.groups[group].group_goals[i].points >= 0)
            return true;
    if (!GetCraft(row)) return false;
    for (const Trigger& trigger : GetTriggers(mission_tables.team_goals[team][set]))
        if (trigger.condition != Condition::Always && trigger.condition != kNoCondition &&
            ObjectMatchesTarget(row, trigger.target_kind, trigger.target))
            return true;
    return false;
}

bool IsGoalCraft(int row, int set, int slot)
{
    const PlayerRecord& player = world.players[slot];
    if (!IsInUse(row) || row == player.craft_row ||
        world.groups[world.objects[row].flight_group].team == player.team)
        return false;
    if (GetCraft(row)) {
        const CraftState state = world.craft[row].state;
        if (!IsCraft(row) || IsUntargetable(row) ||
            (state != CraftState::Flying && state != CraftState::Holding))
            return false;
    }
    return IsNamedByGoals(row, set, player.team);
}

}  // namespace

TargetTask GetTargetTask(int row, int slot)
{
    enum { kNothing = 331, kDestroy = 337, kCapture = 341, kInspect = 344, kBoard, kDisable = 347 };
    const PlayerRecord& player = world.players[slot];
    const int group = world.objects[row].flight_group;
    Wanted wanted;
    AddGroupGoals(wanted, group, player.team);
    AddTeamGoals(wanted, group, player.team);
    if (IsCraft(row)) FitToCraft(wanted, row, player.team);

    // The text after each says that it is his own task.
    const auto by_orders = [&](int text, BuiltinPlan plan) {
        const bool is_his_own = HasOrderAbout(player.craft_row, plan, row);
        return TargetTask{text + is_his_own, is_his_own};
    };
    if (wanted.inspect) return {kInspect, true};
    if (wanted.disable)
        return by_orders(wanted.capture ? kCapture
                         : wanted.board ? kBoard
                                        : kDisable,
                         BuiltinPlan::disableldr1pln);
    if (wanted.capture) return {kCapture, false};
    if (wanted.board) return {kBoard, false};
    if (wanted.destroy) return by_orders(kDestroy, BuiltinPlan::capfreeldr1pln);
    return {kNothing, false};
}

int FindGoalTarget(int goal_set, int player)
{
    Nearest own_task, other;
    for (int row = 0; row < kObjectRows; ++row) {
        if (row == kCraftRows) row = kGunnerBase;
        if (!IsGoalCraft(row, goal_set, player)) continue;
        Nearest& nearest =
            !GetCraft(row) || GetTargetTask(row, player).is_his_own ? own_task : other;
        nearest.Offer(row, GetDistanceToObject(player, row));
    }
    return own_task.row != kNoRow ? own_task.row : other.row;
}
