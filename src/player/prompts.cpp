/*
 * Puts questions to a player and carries out his yes. An asking function checks whether the
 * question makes sense and stores its kind in his record; AnswerPrompt later reads the kind,
 * clears it and branches to leaving, calling support or obeying another player's request. The
 * record also holds the row that a question is about and the player who asked, and both are kNoRow
 * for the questions asked here. That decides how Leave goes on for a player who flies: with a row
 * he docks there, without one he gives up his craft.
 */
#include "player/prompts.h"

#include <algorithm>

#include "net/player_table.h"
#include "player/commands/hand.h"
#include "player/seats.h"
#include "player/target_selection.h"
#include "player/views.h"
#include "player/wingmen.h"
#include "world/message_numbers.h"
#include "world/mission/mission_codes.h"
#include "world/mission/player_craft.h"

namespace {

constexpr int kLeavingCost = 2000, kSupportCost = 5000;

// Replaces whatever question was waiting and starts the time to answer anew. Clearing the object
// matters: a row left from an earlier question would make Leave dock the player there.
void SetPrompt(const Hand& hand, Prompt prompt)
{
    hand.player.prompt_kind = static_cast<std::uint8_t>(prompt);
    hand.player.prompt_object = hand.player.prompt_from = kNoRow;
    hand.player.prompt_timer = kQuestionTicks;
}

// ---- Support

// Says whether a flight group arrives when this team calls for it.
bool CanCallSupport(int team)
{
    const auto is_call = [team](const Trigger& trigger) {
        return trigger.condition == Condition::CalledHelp && trigger.target == team;
    };
    return std::any_of(world.groups.begin(), world.groups.begin() + world.header.group_count,
                       [&](const FlightGroupRecord& group) {
                           // One match among the four triggers is enough, however the pairs are
                           // combined. Whether the group has arrived already isn't looked at.
                           return is_call(group.arrival_a.a) || is_call(group.arrival_a.b) ||
                                  is_call(group.arrival_b.a) || is_call(group.arrival_b.b);
                       });
}

// Shows the message to everybody on the player's side, and has the commander say it.
void TellSide(const Hand& hand, int message, int line)
{
    const int local = local_flight.player;
    if (world.players[local].side != hand.player.side) return;
    ShowFlightMessage(message, local, {}, {hand.player.side});
    SayReactionLine(kAboutNoCraft, line, -1, kAlways);
}

void CallSupport(const Hand& hand)
{
    constexpr int kOnItsWay = 231, kOnItsWayLine = 76;
    // AskForSupport reads this mark and refuses a second call. The price comes off the team's goal
    // points, not off the player's own score.
    world.mission.team_requests[hand.player.team] = 1;
    world.mission.goal_points[hand.player.team] -= kSupportCost;
    TellSide(hand, kOnItsWay, kOnItsWayLine);
}

// ---- What other players asked

constexpr int kGone = 265;  // the message that the object is no longer there

void ReportToAsker(const Hand& hand, int text)
{
    if (hand.player.prompt_from == local_flight.player)
        ShowOrderAnswer(hand.row, text, GetOrderSpeech(text), false);
}

void AcceptTarget(const Hand& hand, int report)
{
    PlayerRecord& player = hand.player;
    if (!hand.CheckSystem(kTargetingBit)) return;
    // The object may have gone or become veiled while the question waited.
    const bool is_there = MayTarget(player.prompt_object) && !IsVeiled(player.prompt_object);
    if (is_there) {  // else he keeps the target that he has
        player.target = player.prompt_object;
        player.target_component = 0;
        if (player.target_view) player.view_object = player.target;
        LoseLock(hand.slot);
    }
    hand.Say(is_there ? kMessageTargetTaken : kGone);
    ReportToAsker(hand, report);
}

void PickOtherEnemy(const Hand& hand)
{
    const int enemy = FindNearestEnemy(hand.slot, hand.player.prompt_object);
    if (enemy != kNoRow)
        SetPlayerTarget(enemy, hand.slot);
    else
        hand.player.target = kNoRow;
}

void DropTarget(const Hand& hand)
{
    constexpr int kLeftAlone = 266;
    const int ignored = hand.player.prompt_object;
    // If he has chosen another target since the question came, there is nothing to drop.
    if (!hand.CheckSystem(kTargetingBit) || hand.player.target != ignored) return;
    PickOtherEnemy(hand);
    // With no object in the prompt and no target either, the test above lets him through: he may
    // get an enemy, but has nothing to report.
    if (ignored == kNoRow) return;
    hand.Say(IsInUse(ignored) ? kLeftAlone : kGone);
    ReportToAsker(hand, kIgnoreOrder);
}

void ObeyThrottle(const Hand& hand, std::uint16_t throttle, int message, int report)
{
    hand.craft->throttle = throttle;
    hand.Sound(kSoundClick);
    hand.Say(message);
    ReportToAsker(hand, report);
}

// Called only with a craft and outside the map, which AnswerPrompt checks, so ObeyThrottle can use
// hand.craft without a test.
void AnswerPlayer(const Hand& hand, Prompt prompt)
{
    constexpr int kWaiting = 267, kGoingOn = 268;
    switch (prompt) {
        case Prompt::TakeTarget:
            return AcceptTarget(hand, kAttackOrder);
        case Prompt::Help:
            return AcceptTarget(hand, kHelpOrder);
        case Prompt::DropTarget:
            return DropTarget(hand);
        case Prompt::GoHome:
            ReportToAsker(hand, kGoHomeOrder);
            return EngageHyperspace(hand.slot);
        case Prompt::Wait:
            return ObeyThrottle(hand, 0, kWaiting, kWaitOrder);
        case Prompt::GoOn:
            return ObeyThrottle(hand, kFullThrottle, kGoingOn, kGoOnOrder);
        case Prompt::FightAtWill:
            PickOtherEnemy(hand);
            hand.Say(kMessageTargetTaken);
            return ReportToAsker(hand, kFightAtWillOrder);
        default:
            return;
    }
}

// ---- Leaving

void SoundQuestion(const Hand& hand)
{
    hand.Sound(kSoundDone);
    hand.Sound(kSoundDone);  // at the same time, which makes it louder
}

// A player alone in a melee loses points by leaving before his team has won.
bool CostsPoints(const PlayerRecord& player)
{
    return world.header.IsMelee() && IsSinglePlayer() &&
           world.mission.outcome[player.team][kPrimaryGoals] != GoalOutcome::Complete;
}

void Dock(const Hand& hand)
{
    constexpr int kFliesNextCraft = 292;
    const GroupLink& first_home = world.groups[hand.player.flight_group].departure[0];
    const int carrier = world.objects[hand.player.prompt_object].flight_group;
    // A carrier other than the group's first home, or one whose link is off, is recorded as the
    // second home without a further comparison.
    const bool is_first = first_home.on && carrier == first_home.group;
    TakeCraftHome(hand.slot, is_first ? kEventAboardHome : kEventAboardSecondHome, kFliesNextCraft);
}

void GiveUp(const Hand& hand)
{
    // He still counts as flying here, so more than one means that somebody else flies too.
    // RetirePlayer below changes the count, so this has to come first.
    const bool others_fly = CountFlyingPlayers() > 1;
    if (others_fly) {
        SilenceCraft(hand.slot);
        ReleasePlayerCraft(hand.slot);
    }
    if (CostsPoints(hand.player)) {
        hand.player.score -= kLeavingCost;
        world.mission.kill_points[hand.player.team] -= kLeavingCost;
    }
    RetirePlayer(hand.slot);
    if (!hand.IsLocal())
        ShowFlightMessage(kMessageHasLeft, local_flight.player, {GetNetPlayerName(hand.slot)});
}

void Leave(const Hand& hand)
{
    if (step.predicting) return;
    step.sound_gate = SoundGate::ForGood;  // no predicted step has played the sounds yet
    if (hand.player.state != PlayerState::Flying)
        LeaveSession(hand.slot);
    else if (hand.player.prompt_object != kNoRow && hand.craft)
        Dock(hand);
    else
        GiveUp(hand);
}

}  // namespace

void AnswerPrompt(const Hand& hand, int)
{
    const auto prompt = static_cast<Prompt>(hand.player.prompt_kind);
    if (prompt == Prompt::None) {
        if (hand.player.map_mode) TiltMap(hand.slot);  // the other use of the same key
        return;
    }
    // Cleared before acting, so a question is carried out once at most, and a request that finds
    // the player on the map or without a craft is used up too.
    hand.player.prompt_kind = 0;
    if (prompt == Prompt::Leave)
        Leave(hand);
    else if (prompt == Prompt::Support)
        CallSupport(hand);
    else if (hand.craft && !hand.player.map_mode)
        AnswerPlayer(hand, prompt);
}

void AskForSupport(const Hand& hand, int)
{
    constexpr int kNone = 230, kCalledBefore = 232, kQuestion = 233;
    constexpr int kNoneLine = 75, kCalledBeforeLine = 77;
    // A question that waits isn't pushed aside by this one, as it is by those about leaving.
    if (hand.player.prompt_kind != 0) return;
    if (!CanCallSupport(hand.player.team)) return TellSide(hand, kNone, kNoneLine);
    if (world.mission.team_requests[hand.player.team])
        return TellSide(hand, kCalledBefore, kCalledBeforeLine);
    hand.Say(kQuestion);
    SetPrompt(hand, Prompt::Support);
}

void AskToLeaveMission(const Hand& hand, int)
{
    constexpr int kQuestion = 215, kCostlyQuestion = 216, kAlreadyOut = 384;
    if (hand.player.state != PlayerState::Flying) return hand.Say(kAlreadyOut);
    // Only picks the wording and the warning: GiveUp works out the cost again, as the goals may be
    // completed before he answers.
    const bool costs = CostsPoints(hand.player);
    SoundQuestion(hand);
    if (costs) hand.Sound(kSoundWarheadWarning);
    hand.Say(costs ? kCostlyQuestion : kQuestion);
    SetPrompt(hand, Prompt::Leave);
}

void AskToLeaveGame(const Hand& hand, int)
{
    constexpr int kGuestQuestion = 218, kHostQuestion = 219;
    if (hand.player.state == PlayerState::Flying) return;
    SoundQuestion(hand);
    hand.Sound(kSoundWarheadWarning);
    hand.Say(hand.player.net_player_id == GetHostPlayerId() ? kHostQuestion : kGuestQuestion);
    // The same kind as in AskToLeaveMission; Leave tells the two apart by the player's state, and
    // for one who doesn't fly it calls LeaveSession.
    SetPrompt(hand, Prompt::Leave);
}
