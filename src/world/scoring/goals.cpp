/*
 * Decides how each team stands and tells the pilot. When the goal countdown is at zero, the goals
 * of flight groups are brought up to date first, and then joined with each team's own goal into
 * one outcome for each team and set. A new outcome pays points, gives places and is announced. The
 * states kept in world tell the next pass what is already settled. The mission's messages run on a
 * slower countdown of their own.
 */
#include "world/scoring/goals.h"

#include <algorithm>

#include "base/bytes.h"
#include "profile/pilot_record.h"
#include "world/line_numbers.h"
#include "world/message_numbers.h"
#include "world/mission/mission_codes.h"
#include "world/reports.h"
#include "world/scoring/triggers.h"
#include "world/world.h"

namespace {

constexpr int kMessageTicks = 5 * kTicksPerSecond;
constexpr int kPrimaryPoints = 10000, kBonusPoints = 2500;

GoalOutcome GetOutcome(int team, int set)
{
    return world.mission.outcome[team][set];
}

void CountPlayers()
{
    MissionState& mission = world.mission;
    mission.players_present = std::count_if(
        world.players.begin(), world.players.end(),
        [](const PlayerRecord& player) { return player.state != PlayerState::Absent; });
    // This only rises, so it keeps the highest count that a pass has seen after players leave.
    mission.most_players = std::max<int>(mission.most_players, mission.players_present);
}

// ---- The goals of flight groups, each for the teams that it names

// The state of a goal is a TriggerResult, or this: it is met, and was paid event by event.
constexpr std::uint8_t kHeld = 8;

// DecideGroupGoal adds no points for such a goal when it is met, or it would be paid twice.
bool IsPaidByEvents(const GroupGoal& goal)
{
    return goal.goal_set == kBonusGoals &&
           (goal.amount == Amount::Each || goal.amount == Amount::EachSpecial);
}

// Returns the new state of a goal that was pending, and pays for it when it is met.
std::uint8_t DecideGroupGoal(int group, const GroupGoal& goal, int team)
{
    const Trigger trigger = {goal.condition, TargetKind::Group, static_cast<std::uint8_t>(group),
                             goal.amount};
    const int result = EvaluateTrigger(trigger, Departed::Escaped, team).result;
    if (result != kTriggerMet) return result;
    // The limit is looked at only once the trigger is met: a goal met too late turns into a failed
    // one, and until then it stays pending.
    if (!IsInTime(goal)) return kTriggerFailed;
    if (IsPaidByEvents(goal)) return kHeld;
    world.mission.goal_points[team] += goal.points * kPointUnit;
    return kTriggerMet;
}

void UpdateGroupGoals(int group)
{
    const FlightGroupRecord& record = world.groups[group];
    FlightGroupStats& stats = world.group_stats[group];
    // A group that is not enabled still counts when a player flies in it.
    const bool takes_part = stats.enabled || record.HasPlayer();
    for (int slot = 0; slot < kGroupGoals; ++slot) {
        const GroupGoal& goal = record.group_goals[slot];
        const bool has_goal =
            takes_part && goal.condition != Condition::Always && goal.condition != Condition::None;
        for (int team = 0; team < kTeams; ++team) {
            std::uint8_t& state = stats.goal_state[team][slot];
            if (!has_goal || !goal.for_team[team])
                state = kTriggerNone;
            else if (state == kTriggerPending)
                state = DecideGroupGoal(group, goal, team);
        }
    }
}

// ---- The goals of teams

int And(int a, int b)
{
    // Results are tested by their bits. One failed side fails the whole, and a side with neither
    // bit leaves it pending.
    if ((a & kTriggerMet) && (b & kTriggerMet)) return kTriggerMet;
    return (a | b) & kTriggerFailed ? kTriggerFailed : kTriggerPending;
}
int Or(int a, int b)
{
    // One met side is enough even if the other has failed. It takes two failed sides to fail.
    if ((a | b) & kTriggerMet) return kTriggerMet;
    return a & b & kTriggerFailed ? kTriggerFailed : kTriggerPending;
}

// A goal whose four triggers are all Always or None asks for nothing. EvaluateSet gives it
// kTriggerNone, which SetResult neither counts nor holds against the set.
bool HasConditions(const TeamGoalRecord& goal)
{
    const auto has_one = [](const Trigger& trigger) {
        return trigger.condition != Condition::Always && trigger.condition != Condition::None;
    };
    return has_one(goal.pair_1.a) || has_one(goal.pair_1.b) || has_one(goal.pair_2.a) ||
           has_one(goal.pair_2.b);
}

class TeamGoal {
public:
    TeamGoal(int team, int set) : team_(team), set_(set)
    {
        // Emptied first, because a goal without conditions is never evaluated and a second trigger
        // may be skipped. Their places would else keep the numbers of an earlier pass.
        for (int i = 0; i < 4; ++i) NoteProgress(i, {});
    }
    int Evaluate(const TeamGoalRecord& goal)
    {
        // The pairs write their progress to places 0 and 1, and 2 and 3. Both are evaluated even
        // when the first already settles the result, so that the page is complete.
        const int first = EvaluatePair(goal.pair_1, 0), second = EvaluatePair(goal.pair_2, 2);
        return goal.pairs_or == 1 ? Or(first, second) : And(first, second);
    }

private:
    int EvaluatePair(const TriggerPair& pair, int place)
    {
        const TriggerState first =
            EvaluateTrigger(pair.a, Departed::Escaped, GetCountingTeam(pair));
        NoteProgress(place, first);
        // Here the second trigger is no condition of its own. Joining with a met result passes the
        // first one on, reduced to met, failed or pending.
        if (pair.b.condition == Condition::Counts) return And(first.result, kTriggerMet);
        const TriggerState second = EvaluateTrigger(pair.b);
        NoteProgress(place + 1, second);
        return pair.either == 1 ? Or(first.result, second.result)
                                : And(first.result, second.result);
    }
    void NoteProgress(int place, const TriggerState& state)  // for the goals page
    {
        world.mission.progress_done[team_][set_][place] = state.done;
        world.mission.progress_total[team_][set_][place] = state.total;
    }
    int team_, set_;
};

// Adds up the goals of one set. In the primary and bonus sets all must be met; one failure
// condition is enough.
class SetResult {
public:
    // A set that needs all its goals starts as complete and is pulled down by what is missing. The
    // failure conditions start undecided and are lifted by the first one met.
    explicit SetResult(int set)
        : needs_all_(set != kFailureConditions),
          outcome_(needs_all_ ? GoalOutcome::Complete : GoalOutcome::Undecided)
    {
    }
    void Add(int state)
    {
        if (state == kTriggerMet) {
            ++done_;
            if (!needs_all_) outcome_ = GoalOutcome::Complete;
        } else if (needs_all_ && state == kTriggerFailed) {
            // Nothing that is added later lifts this again: met, failed, pending ends as failed.
            // In the set of failure conditions a failed state is ignored.
            outcome_ = GoalOutcome::Failed;
        } else if (needs_all_ && state == kTriggerPending && outcome_ != GoalOutcome::Failed) {
            outcome_ = GoalOutcome::Undecided;
        }
    }
    GoalOutcome Get() const
    {
        // A set without any met goal would else be complete from the start. Goals in the state
        // kHeld do not count as done either, so they cannot complete a set alone.
        return outcome_ == GoalOutcome::Complete && done_ == 0 ? GoalOutcome::Undecided : outcome_;
    }

private:
    bool needs_all_;
    GoalOutcome outcome_;
    int done_ = 0;
};

// Returns how the set stands, and pays for the team's own goal when that is newly met.
GoalOutcome EvaluateSet(int team, int set)
{
    SetResult result(set);
    TeamGoal team_goal(team, set);
    const TeamGoalRecord& record = mission_tables.team_goals[team][set];
    std::uint8_t& state = world.mission.set_state[team][set];
    // Unlike a group's goal, the team's own goal is worked out afresh on each pass, so the points
    // go by the change to met and not by the state itself.
    const int before = state;
    state = HasConditions(record) ? team_goal.Evaluate(record) : +kTriggerNone;
    if (state == kTriggerMet && before != kTriggerMet)
        world.mission.goal_points[team] += record.points * kPointUnit;
    result.Add(state);
    for (int group = 0; group < world.header.group_count; ++group)
        for (int slot = 0; slot < kGroupGoals; ++slot) {
            const GroupGoal& goal = world.groups[group].group_goals[slot];
            if (goal.goal_set == set && goal.for_team[team])
                result.Add(world.group_stats[group].goal_state[team][slot]);
        }
    return result.Get();
}

// In a melee a failure does not spoil a victory.
bool StaysUndecided(int team, int set)
{
    return world.header.IsMelee() && set == kFailureConditions &&
           GetOutcome(team, kPrimaryGoals) == GoalOutcome::Complete;
}

// ---- What an outcome brings

int CountTeamsDone(int set)
{
    int count = 0;
    for (int team = 0; team < kTeams; ++team)
        count += GetOutcome(team, set) == GoalOutcome::Complete;
    return count;
}

// In combat the second side to meet its goals gets nothing for it.
bool HasRivalWon(int team)
{
    // Allied teams are no rivals, so both of them can be paid.
    if (!world.header.IsCombat()) return false;
    for (int other = 0; other < kTeams; ++other)
        if (other != team && GetOutcome(other, kPrimaryGoals) == GoalOutcome::Complete &&
            !IsAllied(other, team))
            return true;
    return false;
}

void RewardTeam(int team, int set)
{
    MissionState& mission = world.mission;
    if (set == kPrimaryGoals) {
        // A rival's win holds back only these points. The time and the flag below are set all the
        // same.
        if (!HasRivalWon(team)) mission.goal_points[team] += kPrimaryPoints;
        mission.primary_done_at[team] = GetMissionClock();
        mission.any_primary_done = 1;
    } else if (set == kBonusGoals) {
        mission.goal_points[team] += kBonusPoints;
        mission.any_bonus_done = 1;
    }
}

int FindLastPlayer(int team)
{
    // Last means the highest slot, not the latest arrival. It stays -1 when nobody of the team is
    // present.
    int last = -1;
    for (int player = 0; player < kPlayers; ++player)
        if (world.players[player].state != PlayerState::Absent &&
            world.players[player].team == team)
            last = player;
    return last;
}

// Shows the mission's own words. If they begin with a digit from 1 to 6, that is their colour.
void ShowMissionText(std::string_view text, int tag = 0)
{
    if (text.empty()) return;
    const int player = local_flight.player;
    // The digit only selects the message here. The text is passed on whole, digit included.
    const bool has_colour = text[0] >= '1' && text[0] <= '6';
    ShowFlightMessage(has_colour ? kMessageColouredMissionText : kMessageMissionText, player,
                      {text}, {.side = world.players[player].side, .tag = tag});
}

void ShowTeamTexts(int team, int first, int tag)
{
    const TeamRecord& record = mission_tables.teams[team];
    ShowMissionText(GetText(record.team_texts[first]), tag);
    ShowMissionText(GetText(record.team_texts[first + 1]));
}

// Each value is the index of the first of two neighbouring texts: failure shows 2 and 3, and only
// the first of them carries the tag.
enum TeamText { kCompleteTexts = 0, kFailedTexts = 2, kBonusTexts = 4 };
constexpr int kCompleteTag = 111, kBonusTag = 112, kFailedTag = 113;

void AnnounceComplete(int team)
{
    const int player = local_flight.player;
    const bool is_campaign =
        pilot.selection.game_type == GameType::Training && pilot.selection.sequence_flag == 1;
    // In combat and in a campaign, goals met after a failure condition bring only the short
    // message below, without the team's texts or the spoken line. Elsewhere the success is
    // announced as usual.
    const bool lost_before = GetOutcome(team, kFailureConditions) == GoalOutcome::Complete &&
                             (world.header.IsCombat() || is_campaign);
    const MessageOrigin origin = {.side = world.players[player].side};
    if (lost_before) {
        ShowFlightMessage(kMessageGoalsMetTooLate + (team != 0), player, {}, origin);
        return;
    }
    ShowFlightMessage(kMessageGoalsMet, player, {}, origin);
    // DecideSet has stored the outcome by now, so the count includes this team: the second to
    // finish gets kPlaceTexts + 2.
    if (world.header.IsMelee() && world.session_player_count > 1)
        ShowFlightMessage(kMessageTeamPlace, player, {kPlaceTexts + CountTeamsDone(kPrimaryGoals)},
                          origin);
    ShowTeamTexts(team, kCompleteTexts, kCompleteTag);
    SayCommandLine(world.header.IsCombat() ? kCommandCombatWon : kCommandMissionWon);
}

void AnnounceFailed(int team)
{
    const int player = local_flight.player;
    // The team had met its goals before the failure condition came true, so it gets a different
    // message and no texts.
    if (world.header.IsCombat() && GetOutcome(team, kPrimaryGoals) == GoalOutcome::Complete) {
        ShowFlightMessage(kMessageLostAfterAll + (team != 0), player);
        return;
    }
    ShowFlightMessage(kMessageGoalsFailed, player);
    ShowTeamTexts(team, kFailedTexts, kFailedTag);
    SayCommandLine(world.header.IsCombat() ? kCommandCombatLost : kCommandMissionLost);
}

void AnnounceToOthers(int team)
{
    const int winner = FindLastPlayer(team);
    const bool is_race = world.header.IsMelee() || world.header.style == MissionStyle::Course;
    // One player stands for the whole team, and a team with nobody present is not announced.
    if (is_race && winner >= 0)
        AnnouncePlayerDone(winner, kPlaceTexts + CountTeamsDone(kPrimaryGoals));
}

void Announce(int team, int set, GoalOutcome outcome)
{
    const bool complete = outcome == GoalOutcome::Complete;
    if (GetOwnPlayer().team != team) {
        if (set == kPrimaryGoals && complete) AnnounceToOthers(team);
    } else if (set == kPrimaryGoals && complete) {
        AnnounceComplete(team);
    } else if (set == kPrimaryGoals) {
        // This test and the one for failure conditions below work as a pair: whichever failure
        // comes first is announced, and the other then stays silent.
        if (GetOutcome(team, kFailureConditions) != GoalOutcome::Complete) AnnounceFailed(team);
    } else if (set == kFailureConditions && complete) {
        if (GetOutcome(team, kPrimaryGoals) != GoalOutcome::Failed) AnnounceFailed(team);
    } else if (set == kBonusGoals && complete) {
        ShowTeamTexts(team, kBonusTexts, kBonusTag);
    }
}

void GivePlace(int team)
{
    for (PlayerRecord& player : world.players)
        if (player.state != PlayerState::Absent && player.team == team)
            player.place = CountTeamsDone(kPrimaryGoals);
}

void DecideSet(int team, int set)
{
    // Evaluated before any of the tests below, since this also pays for the team's own goal and
    // refreshes its progress.
    const GoalOutcome result = EvaluateSet(team, set);
    GoalOutcome& outcome = world.mission.outcome[team][set];
    // Complete is final, but a failed outcome can still become complete. An undecided result never
    // takes back what was decided.
    if (StaysUndecided(team, set) || result == outcome || result == GoalOutcome::Undecided ||
        outcome == GoalOutcome::Complete || world.header.never_decided)
        return;
    // Stored before the rewards, as places and announcements count the outcomes.
    outcome = result;
    if (result == GoalOutcome::Complete) {
        RewardTeam(team, set);
        if (set == kPrimaryGoals) GivePlace(team);
    }
    Announce(team, set, result);
}

// ---- The mission's messages

void ShowMissionMessage(int number)
{
    constexpr int kVoicedMessages = 16, kFirstMessageTag = 95;
    const MissionMessage& message = mission_tables.messages[number];
    const int player = local_flight.player;
    // Only the showing depends on the team of this machine's pilot. UpdateMessage marks the
    // message as fired either way.
    if (message.for_team[world.players[player].team] != 0)
        ShowFlightMessage(kMessageColouredMissionText, player, {GetText(message.text)},
                          {.tag = number < kVoicedMessages ? kFirstMessageTag + number : 0});
}

bool IsDue(const MissionMessage& message)
{
    const int first = EvaluateTriggerPair(message.trigger_a);
    const int second = EvaluateTriggerPair(message.trigger_b);
    // The choice between or and and is made first, then the met bit is tested.
    return (message.pairs_or == 1 ? first | second : first & second) & kTriggerMet;
}

void UpdateMessage(int number)
{
    std::uint8_t& fired = world.mission.message_fired[number];
    std::uint8_t& delay = world.mission.message_delay[number];
    if (!fired) {
        if (!IsDue(mission_tables.messages[number])) return;
        fired = 1;
        // The delay counts message passes, not seconds. With 3 the message shows on the third pass
        // after this one, and with 0 at once. A fired message whose delay has run out does nothing
        // more.
        delay = mission_tables.messages[number].delay;
        if (delay == 0) ShowMissionMessage(number);
    } else if (delay != 0 && --delay == 0) {
        ShowMissionMessage(number);
    }
}

}  // namespace

bool IsInTime(const GroupGoal& goal)
{
    constexpr int kTimeUnit = 5;  // seconds
    // A limit of 12 allows 60 seconds, the last one included, and 0 means no limit.
    return goal.time_limit == 0 || GetMissionClock() <= kTimeUnit * goal.time_limit;
}

void UpdateGoalsAndMessages()
{
    if (world.mission.course_on) return;
    // Once the mission is over, each call makes a goal pass without waiting for the countdown.
    if (world.countdowns[kGoalPassCountdown] == 0 || world.mission.over) {
        world.countdowns[kGoalPassCountdown] = kTicksPerSecond;
        CountPlayers();
        // All groups go before the sets, which read the states written here. A goal met now thus
        // counts in this same pass.
        for (int group = 0; group < world.header.group_count; ++group) UpdateGroupGoals(group);
        for (int team = 0; team < kTeams; ++team)
            for (int set = 0; set < kGoalSets; ++set) DecideSet(team, set);
    }
    // The end of the mission does not hurry this pass as it does the one above.
    if (world.countdowns[kMessageCountdown] == 0) {
        world.countdowns[kMessageCountdown] = kMessageTicks;
        for (int i = 0; i < kMissionMessages; ++i)
            if (mission_tables.message_present[i]) UpdateMessage(i);
    }
}
