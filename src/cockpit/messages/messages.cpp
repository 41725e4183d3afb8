// Which messages are shown, for how long, and which ones replace others.
#include "cockpit/messages/messages.h"

#include <algorithm>
#include <array>

#include "base/bounded_list.h"
#include "cockpit/pages/pages.h"
#include "cockpit/panel.h"
#include "player/goal_targets.h"
#include "player/pages.h"
#include "player/reports.h"
#include "player/views.h"
#include "profile/settings.h"
#include "world/message_numbers.h"
#include "world/sound_numbers.h"
#include "world/world.h"

namespace {

// The waiting list has a fixed capacity of nine messages. The message in the line is not one of
// them, as it sits in shown.
constexpr int kMostWaiting = 9;

// All state of the messages on screen. A place is empty while the id of its entry is negative, so
// assigning a default FlightMessage frees it. How long a message still stays is not kept here but
// in the player's countdowns.
struct MessageBoard {
    std::array<FlightMessage, kMessagePlaces> shown;
    BoundedList<FlightMessage, kMostWaiting> waiting;  // for the line
    int target_task = kMessageEmpty;                   // of which the player was told last
} board;

// Events, side events, the player's own acts and other messages fall through to the line, the one
// place with a queue.
MessagePlace GetPlace(MessageKind kind)
{
    switch (kind) {
        case kNotice:
        case kQuestion:
        case kUrgentNotice:
            return kNoticePlace;
        case kTypedLine:
            return kChatPlace;
        default:
            return kMessageLine;
    }
}

// ---- How long messages stay

std::int16_t& GetTimer(MessagePlace place)
{
    // The entries follow the order of MessagePlace, which is the index below.
    constexpr PlayerCountdown kTimers[] = {kMessageLineCountdown, kNoticeCountdown, kChatCountdown};
    return local_flight.player_countdowns[local_flight.player][kTimers[place]];
}

// The time is fixed when a message is shown, so one that arrives later doesn't shorten it. An
// event stays 6 seconds, or one and a half if others are waiting at that moment.
std::int16_t GetShowingTime(MessageKind kind)
{
    constexpr std::int16_t kSeconds[] = {0, 6, 6, 2, 8, 7, 7, 2, 8};  // by kind
    constexpr std::int16_t kHurried = 3 * kTicksPerSecond / 2;
    const bool others_wait = GetPlace(kind) == kMessageLine && !board.waiting.IsEmpty();
    return others_wait ? kHurried : static_cast<std::int16_t>(kSeconds[kind] * kTicksPerSecond);
}

// ---- Showing

void PlayItsSound(const FlightMessage& message)
{
    const int player = local_flight.player;
    // The count is still 0 on the first showing only, so a message that was pushed back and
    // returns isn't spoken again.
    if (message.voice && message.times_shown == 0 && settings.voice_special)
        QueueVoiceMessage(message.voice);
    if (message.id == kMessageChatLine) PlaySoundEffect(kSoundChat, kInCockpit, player);
}

// Overwrites whatever is in the place, so a message worth keeping must be moved to the queue
// first. The sound comes before the count goes up because it depends on the old count.
void Show(const FlightMessage& message)
{
    const MessagePlace place = GetPlace(message.kind);
    FlightMessage& shown = board.shown[place];
    shown = message;
    PlayItsSound(shown);
    ++shown.times_shown;
    GetTimer(place) = GetShowingTime(shown.kind);
    RepaintMessages(place);
}

// The countdown is left as it is, since UpdateMessageArea passes over empty places.
void TakeAway(MessagePlace place)
{
    board.shown[place] = {};
    RepaintMessages(place);
}

// ---- The line and the messages that wait for it

// A message that has hardly been read comes back after the one that takes its place.
void ShiftMessageQueue()
{
    // It returns only if it was in the line for less than a whole second and for the first time.
    // On its second showing the count reaches 2, so two messages can't keep pushing each other
    // back.
    const FlightMessage& head = board.shown[kMessageLine];
    if (head.age < 1 && head.times_shown < 2) board.waiting.Insert(board.waiting.begin(), head);
}

void PopMessageQueue()
{
    // The message is copied and removed before it is shown. Thus GetShowingTime sees only those
    // still waiting, and the last of the queue gets its full time.
    const FlightMessage next = board.waiting[0];
    board.waiting.Remove(board.waiting.begin());
    Show(next);
}

// What a new message does to the one in the line.
enum class Turn { Waits, PushesBack, Replaces };
// A side event waits behind all but kOtherMessage, and an event waits behind another event. An
// event does push back a side event or an own act.
Turn FindTurn(MessageKind shown, MessageKind next)
{
    if (shown == kOtherMessage) return Turn::Replaces;
    if (next == kSideEvent || (next == kEvent && shown == kEvent)) return Turn::Waits;
    return Turn::PushesBack;
}

void PostInLine(const FlightMessage& message)
{
    const FlightMessage& head = board.shown[kMessageLine];
    const Turn turn = head.IsThere() ? FindTurn(head.kind, message.kind) : Turn::Replaces;
    if (turn == Turn::Waits) return board.waiting.Add(message);
    // This must precede Show, which overwrites the head. If the old message goes back to the
    // queue, the new one finds it waiting and stays only one and a half seconds.
    if (turn == Turn::PushesBack) ShiftMessageQueue();
    Show(message);
}

// Notices don't queue: one that arrives during a question is dropped, even if it is a question
// itself.
void PostNotice(const FlightMessage& message)
{
    const FlightMessage& shown = board.shown[kNoticePlace];
    const bool is_question_shown = shown.IsThere() && shown.kind == kQuestion;
    if (is_question_shown && message.kind != kUrgentNotice) return;
    // While notices are off, only the one that says so is shown.
    if (local_flight.notices_on || message.id == kMessageNoticesOff) Show(message);
}

// ---- What the mission wants of the player's target, when that has changed

void RemindOfTarget()
{
    // Runs in each step that isn't predicted, and speaks up when the text number of the target's
    // task differs from the one noted last.
    const PlayerRecord& player = GetOwnPlayer();
    const bool looks_ahead =
        IsCockpitView(player.view_mode) || player.view_mode == PlayerView::Target;
    if (!looks_ahead)
        board.target_task = kMessageEmpty;  // The player is told when looking ahead again.
    if (local_flight.player_countdowns[local_flight.player][kTargetDescriptionCountdown] > 0 ||
        !looks_ahead || !IsInUse(player.target) || GetShot(player.target))
        return;
    const TargetTask task = GetTargetTask(player.target, local_flight.player);
    if (task.text != board.target_task && task.is_his_own)
        DescribeTarget(player.target, local_flight.player);
}

}  // namespace

const FlightMessage& GetShownMessage(MessagePlace place)
{
    return board.shown[place];
}

void NoteTargetTask(int task)
{
    // The pause keeps RemindOfTarget silent for five seconds, even if the target or its task
    // changes meanwhile.
    constexpr std::int16_t kNextReminder = 5 * kTicksPerSecond;
    board.target_task = task;
    local_flight.player_countdowns[local_flight.player][kTargetDescriptionCountdown] =
        kNextReminder;
}

void ShowFlightMessage(int id, int player, const MessageArguments& arguments, MessageOrigin origin)
{
    // Predicted steps leave no messages.
    if (step.predicting || player != local_flight.player) return;
    const FlightMessage message = ComposeMessage(id, arguments, origin);
    if (message.length == 0) return;
    // Events are logged on arrival, so the log has them even while they wait for the line.
    if (message.kind == kEvent || message.kind == kSideEvent) AddToMessageLog(message);
    switch (GetPlace(message.kind)) {
        case kNoticePlace:
            return PostNotice(message);
        case kChatPlace:
            return Show(message);
        default:
            return PostInLine(message);
    }
}

void ClearAllMessages()
{
    // This also forgets the noted target task and the queue. All places are repainted because the
    // board is emptied without TakeAway.
    board = {};
    for (const MessagePlace place : {kMessageLine, kNoticePlace, kChatPlace})
        RepaintMessages(place);
}

void ClearMessagesButChat()
{
    // The queue goes first, though nothing moves up by itself before the next UpdateMessageArea.
    board.waiting.Clear();
    TakeAway(kMessageLine);
    TakeAway(kNoticePlace);
}

bool IsNoticeShown(int id)
{
    // An empty place has the id -1, so only ids from 0 up make sense here.
    return board.shown[kNoticePlace].id == id;
}

bool IsMessageQueued(int id)
{
    return board.shown[kMessageLine].id == id ||
           std::ranges::count(board.waiting, id, &FlightMessage::id) > 0;
}

void AgeMessageSlots()
{
    // The age stops at 255. If it wrapped to 0, an old message would count as hardly read in
    // ShiftMessageQueue.
    for (FlightMessage& message : board.shown)
        if (message.IsThere() && message.age < UINT8_MAX) ++message.age;
}

void UpdateMessageArea()
{
    if (step.predicting) return;
    for (const MessagePlace place : {kMessageLine, kNoticePlace, kChatPlace}) {
        // A message whose time is up goes. In the line the next one follows at once, but while the
        // log page is open the expired message and the queue are held until it closes.
        if (!board.shown[place].IsThere() || GetTimer(place) > 0) continue;
        if (place != kMessageLine)
            TakeAway(place);
        else if (IsPageShown(kMessageLogPage))
            continue;  // the log lies over it
        else if (!board.waiting.IsEmpty())
            PopMessageQueue();
        else
            TakeAway(place);
    }
    RemindOfTarget();
}
