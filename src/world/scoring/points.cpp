/*
 * Values craft and other objects, and pays the bonus goals that flight groups carry for events.
 * The paying functions filter a group's goals by condition, amount and time limit, then by team.
 * They differ in where the points land: AwardGoalBonusPoints adds to one player's score or to a
 * team's kill points and may reduce the pay by level, while the other two add to goal points in
 * full. The values are computed afresh from the world's state at each call.
 */
#include "world/scoring/points.h"

#include <algorithm>

#include "world/combat/weapons.h"
#include "world/message_numbers.h"
#include "world/mission/mission_codes.h"
#include "world/objects/type_tables.h"
#include "world/reports.h"
#include "world/scoring/goals.h"
#include "world/world.h"

namespace {

// Says whether this is a bonus goal that pays for the event now.
bool Pays(const GroupGoal& goal, int condition, bool special)
{
    return goal.goal_set == kBonusGoals && goal.condition == condition &&
           (goal.amount == Amount::Each || (goal.amount == Amount::EachSpecial && special)) &&
           IsInTime(goal);
}

// Returns what a goal pays at a level from 1 to 10: the higher, the smaller a reward and the larger
// a penalty.
int GetPointsAtLevel(int points, int level)
{
    // A reward of 2500 at level 3 loses 2 * 250 and pays 2000, and at level 10 still pays 250. For
    // a penalty of -2500 the part is itself negative, so level 3 takes 3000.
    const int part = (level - 1) * (points / 10);
    return points > 0 ? points - part : points + part;
}

}  // namespace

int AwardGoalBonusPoints(int condition, int flight_group, int player, int level, bool special,
                         int team)
{
    int sum = 0;
    for (const GroupGoal& goal : world.groups[flight_group].group_goals) {
        if (!Pays(goal, condition, special) || !goal.for_team[team]) continue;
        const int points = GetPointsAtLevel(goal.points * kPointUnit, level);
        (player >= 0 ? world.players[player].score : world.mission.kill_points[team]) += points;
        sum += points;
    }
    if (sum != 0 && player == local_flight.player)
        ShowFlightMessage(sum > 0 ? kMessagePointsWon : kMessagePointsLost, player,
                          {std::abs(sum)});
    return sum;
}

void PayTeamBonusGoals(int condition, int flight_group, bool special, int team)
{
    for (const GroupGoal& goal : world.groups[flight_group].group_goals)
        if (goal.for_team[team] && Pays(goal, condition, special))
            world.mission.goal_points[team] += goal.points * kPointUnit;
}

void PayGroupBonusGoals(int condition, int flight_group, bool special)
{
    for (int team = 0; team < kTeams; ++team)
        PayTeamBonusGoals(condition, flight_group, special, team);
}

int GetObjectValue(int row)
{
    const int type = GetTypeOfCraftCode(GetGroupOf(row).craft_code);
    if (object_types[type].kind == ObjectKind::Craft) return ComputeCraftValue(row);
    // Whatever is neither craft nor stationary gets the low value. In a melee the two values
    // become 120 and 1500.
    const bool is_mine_or_rock = object_types[type].object_class != kStationaryClass;
    const int value = is_mine_or_rock ? 40 : 500;
    return world.header.IsMelee() ? value * 3 : value;
}

int ComputeCraftValue(int row)
{
    constexpr int kCountermeasureValue[] = {0, 150, 100, 150};
    constexpr int kBeamValue[] = {0, 150, 150, 250, 50, 0};
    const CraftRecord& craft = world.craft[row];
    const CraftTypeRecord& type = GetCraftType(craft);
    // Only the type's own value doubles for the flagship, not its equipment. A type value of 10
    // with countermeasure kind 1 and beam 4 gives 400 + 150 + 50 = 600, or 1000 for the flagship,
    // plus the warheads left.
    int value = type.point_value * (world.objects[row].type == kFlagship ? 2 : 1) * kCraftPointUnit;
    for (int bank = 0; bank < craft.launchers; ++bank)
        value += CountWarheads(craft, bank) * GetWeaponKind(craft.warhead_type[bank]).point_cost;
    return value + kCountermeasureValue[std::min<int>(craft.countermeasure_kind, 3)] +
           kBeamValue[std::min<int>(craft.beam_fitted, 5)];
}
