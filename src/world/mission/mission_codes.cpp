// Checks the codes of a mission that are places in tables of the game: none may lie beyond its
// table.
#include "world/mission/mission_codes.h"

#include <initializer_list>

#include "world/mission/formations.h"
#include "world/mission/mission_file.h"
#include "world/objects/type_tables.h"
#include "world/session_records.h"

namespace {

// Ends of the ranges, not highest values: an escort place of 27 passes and 28 is wrong.
constexpr int kSides = 6, kDifficulties = 8, kEscortPlaces = 28;

// Remembers the first wrong code of the mission.
class CodeCheck {
public:
    // Once a fault is noted, later ones are ignored, so the text names the first. Escort place 28
    // in group 4 reads "flight group 4 names escort place 28".
    void Look(int code, int end, const char* what)
    {
        if (fault_.empty() && (code < 0 || code >= end))
            fault_ = place_ + " names " + what + ' ' + std::to_string(code);
    }
    template <std::size_t N>
    void LookAtAll(const std::uint8_t (&codes)[N], int end, const char* what)
    {
        for (int i = 0; i < static_cast<int>(N); ++i) Look(codes[i], end, what);
    }
    void LookAtPairs(std::initializer_list<TriggerPair> pairs)
    {
        for (const TriggerPair& pair : pairs)
            for (const Trigger& trigger : {pair.a, pair.b}) {
                Look(trigger.condition, kConditions, "condition");
                // The target is a team number just for this condition and these two kinds. In
                // other triggers it isn't checked here.
                if (trigger.condition == Condition::CalledHelp ||
                    trigger.target_kind == TargetKind::Team ||
                    trigger.target_kind == TargetKind::NotTeam)
                    Look(trigger.target, kTeams, "team");
            }
    }
    // Has to be called before the checks of a new record, or a fault would be reported under the
    // previous one.
    void Enter(const char* kind, int number) { place_ = kind + std::to_string(number); }
    const std::string& GetFault() const { return fault_; }

private:
    std::string place_, fault_;
};

void CheckOrders(CodeCheck& check, const FlightGroupRecord& group)
{
    for (const MissionOrder& order : group.orders) {
        check.Look(order.code, kMissionOrderCodes, "order");
        // The meaning of the counts depends on the order, so they are checked for these two orders
        // alone.
        if (order.code == kEscortOrder) check.Look(order.count, kEscortPlaces, "escort place");
        // Allows kFlightGroups itself, one more than the highest group number.
        if (order.code == kDropOffOrder)
            check.Look(order.second_count, kFlightGroups + 1, "delivered group");
    }
}

void CheckGroup(CodeCheck& check, const FlightGroupRecord& group)
{
    check.Look(group.craft_code, kCraftCodes, "craft type");
    check.Look(group.warhead_code, kWarheadCodes, "warhead");
    check.Look(group.beam_code, kBeamCodes, "beam");
    check.Look(group.iff, kSides, "side");
    check.Look(group.team, kTeams, "team");
    check.Look(group.ai_rank, kAiRanks, "rank");
    check.Look(group.formation, kFormations, "formation");
    check.Look(group.difficulty, kDifficulties, "difficulty");
    check.Look(group.numbering_pool, kNumberPools, "number pool");
    check.LookAtAll(group.craft_choices, kCraftCodes, "craft choice");
    check.LookAtAll(group.warhead_choices, kWarheadCodes, "warhead choice");
    check.LookAtAll(group.beam_choices, kBeamCodes, "beam choice");
    // The carrier's number matters only with its flag set, and the departure links below are
    // treated the same way. The limit is the size of the group table, not the number of groups in
    // this mission.
    if (group.from_mothership) check.Look(group.mothership, kFlightGroups, "carrier");
    for (const GroupLink& link : group.departure)
        if (link.on) check.Look(link.group, kFlightGroups, "home group");
    CheckOrders(check, group);
    check.LookAtPairs({group.arrival_a, group.arrival_b, group.finish_pair, group.order_pair});
    // These goals hold a bare condition without a trigger, so LookAtPairs can't cover them.
    for (const GroupGoal& goal : group.group_goals) {
        check.Look(goal.goal_set, kGoalSets, "goal set");
        check.Look(goal.condition, kConditions, "condition");
    }
}

}  // namespace

// Goes through groups, then messages, then team goals, and reports the first wrong code in that
// order. The result is empty if there is none.
std::string FindWrongCode(const MissionFile& mission)
{
    CodeCheck check;
    for (std::size_t i = 0; i < mission.groups.size(); ++i) {
        check.Enter("flight group ", static_cast<int>(i));
        CheckGroup(check, mission.groups[i]);
    }
    for (const auto& [index, message] : mission.messages) {
        check.Enter("message ", index);
        check.LookAtPairs({message.trigger_a, message.trigger_b});
    }
    for (int team = 0; team < kTeams; ++team) {
        check.Enter("a goal of team ", team);
        for (const TeamGoalRecord& goal : mission.goals[team])
            check.LookAtPairs({goal.pair_1, goal.pair_2});
    }
    return check.GetFault();
}
