/*
 * Carries the flight's messages both ways. ReceiveNetworkMessages empties the inbox and passes
 * each message to TakeMessage, which checks its sender and receiver by the kMessages table before
 * a handler runs; on the host the same loop also sends the server frames that are due.
 * SendLocalInput goes the other way: it stamps the local input with the clock, sends it at once or
 * in a batch, and stores it for the local world. The handlers change flight_network, local_flight
 * and the lag, by which the main loop then leads its clock.
 */
#include "shell/netplay/network_play.h"

#include <algorithm>

#include "net/flight_messages.h"
#include "net/player_table.h"
#include "net/reports.h"
#include "player/controls.h"
#include "player/reports.h"
#include "player/session.h"
#include "shell/frame_loop.h"
#include "shell/netplay/flight_network.h"
#include "shell/netplay/network_start.h"
#include "shell/netplay/network_wait.h"
#include "shell/netplay/server_frames.h"
#include "shell/netplay/world_sync.h"
#include "shell/netplay/world_transfer.h"
#include "world/rollback/timed_inputs.h"
#include "world/world.h"

// ---- Small messages

void SendKeepAlive()
{
    SendToHost(ComposeMessage(GameMessage::KeepAlive));
}

void BroadcastKeepAlive()
{
    if (GetNetPlayerCount() > 1) SendNetMessage(kEverybody, ComposeMessage(GameMessage::KeepAlive));
}

void SendInputStop()
{
    SendToAllPlayers(ComposeMessage(GameMessage::InputStop, std::int32_t{local_flight.player}));
}

// The host's message comes between the same two server frames on all machines.
void SendDropPlayer(int slot)
{
    // Alone in the table there is nobody to tell. A guest's message is only a request to the host,
    // whose TakeDrop answers it with the host's own Drop to everybody.
    if (GetNetPlayerCount() == 1) return;
    const Bytes message = ComposeMessage(GameMessage::Drop, std::int32_t{slot});
    SendNetMessage(IsNetHost() ? kEverybody : GetHostPlayerId(), message);
}

void SendQuitMessage()
{
    SendToAllPlayers(ComposeMessage(GameMessage::HostLeaves));
}

// ---- Leaving

namespace {

void EndFlightHere()
{
    world.mission.over = 1;
    GetOwnPlayer().state = PlayerState::Absent;
}

}  // namespace

void LeaveFlight()
{
    const int self = local_flight.player;
    if (IsNetHost()) {
        SendQuitMessage();
    } else {
        SendDropPlayer(self);
        // A guest marks itself now, because once absent it reads no more messages and would miss
        // the host's answer.
        MarkPlayerGone(self);
    }
    EndFlightHere();
}

bool FlightQuitReceived()
{
    return flight_network.quit_received;
}

std::int32_t TellMissionClock()
{
    return GetMissionClock();
}

std::string_view GetLaggingPlayerName()
{
    const int slot = FindNetPlayer(flight_network.waited_for);
    // An id that is unknown, or whose player is absent or dropped, leads to the host's name
    // instead. The range check in IsSlotActive must come before dropped_at is indexed.
    const bool is_there = IsSlotActive(slot) && !local_flight.dropped_at[slot];
    return GetNetPlayerName(is_there ? slot : FindNetPlayer(GetHostPlayerId()));
}

// ---- Inputs

namespace {

bool IsPlausible(const SentInput& sent)
{
    // Limits the tick to less than 60 seconds (14160 ticks) beyond the host's last frame.
    return sent.tick > 0 && sent.tick - flight_clock.server_tick < 2 * kLongestSilence;
}

// The host puts what it takes into its frames; a guest only predicts with it.
void TakeInputs(GameLetter& letter, int count)
{
    FlightPeer& peer = flight_network.peers[letter.slot];
    peer.silence = 0;
    PrunePredictedInputs(letter.slot);
    while (count--) {
        // Even an input that is then skipped must be read: a short code holds only the tick's last
        // 7 bits and is completed from the tick before, so the reader has to follow each input
        // that the sender wrote.
        const SentInput sent = peer.inputs.Read(letter.content);
        if (letter.content.Failed()) return;
        if (!IsPlausible(sent) || sent.tick <= peer.last_input) continue;
        peer.last_input = sent.tick;
        if (TimedInput* entry = InsertTimedInput(letter.slot, sent.tick, sent.input))
            entry->pending = IsNetHost();
    }
}

void TakeInput(GameLetter& letter)
{
    TakeInputs(letter, 1);
}

void TakeInputBatch(GameLetter& letter)
{
    TakeInputs(letter, letter.content.Read<std::uint8_t>());
}

void TakeInputStop(GameLetter& letter)
{
    if (letter.content.Read<std::int32_t>() == letter.slot)
        flight_network.peers[letter.slot].takes_inputs = false;
}

// ---- Who is there

void DropSilentPlayers()
{
    for (int slot = 0; slot < GetNetPlayerCount(); ++slot) {
        if (slot == local_flight.player || !IsSlotActive(slot) || local_flight.dropped_at[slot])
            continue;
        int& silence = flight_network.peers[slot].silence;
        // The silence is counted in ticks of server frames and set to 0 by inputs and keep-alives.
        // It is not reset here, so the Drop is sent again with each frame until TakeDrop has noted
        // the first.
        silence += flight_clock.server_frame_step;
        if (silence > kLongestSilence || !IsNetPlayerPresent(slot)) SendDropPlayer(slot);
    }
}

void TakeFrame(GameLetter& letter)
{
    frame_loop.host_silence = 0;
    TakeServerFrame(letter.content.ReadBytes(letter.content.Left()));
    if (IsNetHost()) DropSilentPlayers();
}

void TakeHostLeaves(GameLetter&)
{
    flight_network.quit_received = true;
    EndFlightHere();
}

// Only the host's word counts: with the same message a guest only asks to leave.
void TakeDrop(GameLetter& letter)
{
    const auto slot = letter.content.Read<std::int32_t>();
    if (letter.content.Failed() || slot < 0 || slot >= kPlayers) return;
    // A guest may name only itself. The host then sends its own Drop, which comes back here with
    // the host's id and takes the branches below.
    if (letter.from != GetHostPlayerId()) {
        if (IsNetHost() && slot == letter.slot) SendDropPlayer(slot);
    } else if (slot == local_flight.player) {
        MarkPlayerGone(slot);
        EndFlightHere();
    } else if (!local_flight.dropped_at[slot]) {
        // The first Drop counts. As it lies between the same two frames everywhere, all machines
        // note the same tick.
        local_flight.dropped_at[slot] = GetLastFrameTick();
    }
}

void TakeKeepAlive(GameLetter& letter)
{
    if (letter.from == GetHostPlayerId()) frame_loop.host_silence = 0;
    flight_network.peers[letter.slot].silence = 0;
    flight_network.loading_player = letter.slot;
}

void TakeWaitingFor(GameLetter& letter)
{
    flight_network.waited_for = letter.content.Read<std::int32_t>();
}

void TakeReady(GameLetter& letter)
{
    flight_network.peers[letter.slot].is_ready = true;
}

// ---- The lag

void SendPing()
{
    flight_network.ping_time = GetSteadyTime();
    SendToHost(ComposeMessage(GameMessage::Ping, flight_network.ping_time, flight_clock.net_lag));
}

constexpr int kLongestLag = 2 * kTicksPerSecond;

// Moves the lag halfway to the target, and at least by a tick. With a lag below `least` the clock
// would fall behind the next server frame, and jump.
void MoveLagToward(int target)
{
    const int least = flight_clock.server_frame_step * 3 / 4;
    const int way = std::max(target, least) - flight_clock.net_lag;
    // From 40 toward 61 the way is 21, so the lag becomes 50. A way of 1 or -1 halves to 0 and is
    // then gone in full, or the lag would stop one short.
    if (way != 0) flight_clock.net_lag += way / 2 ? way / 2 : way;
}

void TakePing(GameLetter& letter)
{
    const auto time = letter.content.Read<std::int32_t>(),
               lag = letter.content.Read<std::int32_t>();
    if (letter.content.Failed() || lag < 0 || lag > kLongestLag) return;
    SendNetMessage(letter.from, ComposeMessage(GameMessage::Pong, time));
    // The host follows half of a guest's lag, in an asynchronous game of three or more all of it.
    const bool follows_all = local_flight.async_mode && world.session_player_count > 2;
    MoveLagToward(follows_all ? lag : lag / 2);
}

void TakePong(GameLetter& letter)
{
    constexpr int kReserve = 20;  // ticks
    const auto time = letter.content.Read<std::int32_t>();
    if (IsNetHost() || letter.content.Failed() || time != flight_network.ping_time) return;
    const int round_trip = GetSteadyTime() - time;
    // An answer after 30 ticks gives a target of 50; from 452 ticks on the measurement is dropped.
    if (round_trip >= 0 && round_trip + kReserve < kLongestLag)
        MoveLagToward(round_trip + kReserve);
}

// Pings wait for the clock's start, which sets back the time that they are measured by.
void TakeSumsOfHost(GameLetter& letter)
{
    CompareWithHost(letter);
    if (HasWorldSyncStarted()) SendPing();
}

// ---- All messages of a flight

// Players are in the players' table; flyers are also still in the world.
enum class From { Player, Flyer, Host };
enum class To { All, Host };

// A handler runs only after TakeMessage has checked its row, so those for the host need not test
// for it, and letter.slot is a place in the players' table. A type that has no row is ignored.
constexpr struct {
    GameMessage type;
    From from;
    To to;
    void (*take)(GameLetter&);
} kMessages[] = {
    {GameMessage::Input, From::Flyer, To::All, TakeInput},
    {GameMessage::InputBatch, From::Flyer, To::All, TakeInputBatch},
    {GameMessage::InputStop, From::Player, To::All, TakeInputStop},
    {GameMessage::ServerFrame, From::Host, To::All, TakeFrame},

    {GameMessage::KeepAlive, From::Player, To::All, TakeKeepAlive},
    {GameMessage::WaitingFor, From::Host, To::All, TakeWaitingFor},
    {GameMessage::Drop, From::Player, To::All, TakeDrop},
    {GameMessage::HostLeaves, From::Host, To::All, TakeHostLeaves},
    {GameMessage::Ping, From::Player, To::Host, TakePing},
    {GameMessage::Pong, From::Host, To::All, TakePong},
    {GameMessage::Ready, From::Player, To::Host, TakeReady},

    {GameMessage::StartReport, From::Flyer, To::Host, TakeStartReport},
    {GameMessage::StartTable, From::Host, To::All, TakeStartTable},
    {GameMessage::TauntLines, From::Player, To::All, TakeTaunts},
    {GameMessage::ClockRequest, From::Player, To::Host, TakeClockRequest},
    {GameMessage::ClockStart, From::Host, To::All, TakeClockStart},

    {GameMessage::SumsToHost, From::Flyer, To::Host, CompareWithGuest},
    {GameMessage::SumsToAll, From::Host, To::All, TakeSumsOfHost},
    {GameMessage::SliceSums, From::Flyer, To::Host, TakeSliceSums},
    {GameMessage::PieceTaken, From::Flyer, To::Host, TakePieceReceipt},
    {GameMessage::ChangeMask, From::Host, To::All, ReceiveWorld},
    {GameMessage::WorldPiece, From::Host, To::All, TakeWorldPiece},
    {GameMessage::WorldEnd, From::Host, To::All, TakeWorldEnd},
};

void TakeMessage(const NetMessage& message)
{
    const auto rule = std::ranges::find(kMessages, static_cast<GameMessage>(message.type),
                                        [](const auto& known) { return known.type; });
    if (rule == std::end(kMessages) || (rule->to == To::Host && !IsNetHost())) return;
    const int slot = FindNetPlayer(message.from);
    if (slot == kMostNetPlayers) return;
    if (rule->from == From::Host && message.from != GetHostPlayerId()) return;
    if (rule->from == From::Flyer && !IsSlotActive(slot)) {
        // The sender may not have heard yet that it is out.
        if (IsNetHost())
            SendNetMessage(message.from, ComposeMessage(GameMessage::Drop, std::int32_t{slot}));
        return;
    }
    GameLetter letter{slot, message.from, ByteReader(message.content)};
    rule->take(letter);
    ++flight_network.messages_taken;
}

// ---- A machine that can't keep up with the messages that come

constexpr int kLongestReception = 7 * kTicksPerSecond / 2;

// Shows the wait box from its construction to the end of ReceiveNetworkMessages. A guest also asks
// the others to stop their inputs, which it uses only to predict; the host needs them for its
// frames and keeps them.
class Overload {
public:
    Overload() : box_(EngineText::WaitingFor, GetLaggingPlayerName(), kDelayColor)
    {
        if (IsNetHost()) return;
        DropMessagesOfGuests();
        SendInputStop();
    }
    void Show() { box_.Blink(EngineText::PleaseWait, EngineText::HowToLeave); }

private:
    NetworkWait box_;
};

// Tells whether the flight is over for this player. A predicted end may still come out otherwise.
bool IsOut()
{
    return (world.mission.over && IsWorldDecided()) || !IsSlotActive(local_flight.player);
}

}  // namespace

void ReceiveNetworkMessages()
{
    if (!IsSlotActive(local_flight.player)) return;
    if (IsSinglePlayer()) {
        // Reading answers those who visit the session meanwhile.
        while (PollNetMessage()) continue;
        return;
    }
    // Server frames are due by this fixed time, not by the advancing clock, so a long reception
    // does not call for ever more of them.
    const int start = flight_clock.tick_counter;
    int passed = 0;
    std::optional<Overload> overload;
    const auto advance = [&passed] {
        const int ticks = GetElapsedTicks();
        flight_clock.tick_counter += ticks;
        passed += ticks;
    };
    do {
        advance();
        // Once over 826 ticks, passed stays there, so the box is shown each round. LeaveFlight
        // makes IsOut true, and the loop ends after this round.
        if (passed > kLongestReception) {
            if (!overload) overload.emplace();
            overload->Show();
            if (PollGivingUp()) LeaveFlight();
        }
        // Waiting messages come first, so that the inputs in them can still count in the frame.
        // The loop ends when the inbox is empty and no frame is due.
        if (const auto message = PollNetMessage())
            TakeMessage(*message);
        else if (IsNetHost() && IsServerFrameDue(start))
            SendServerFrame();
        else
            break;
    } while (!IsOut());
    // With 1000 ticks passed in an overload, 174 are taken back and 826 stay.
    advance();
    // The flight did not go on meanwhile.
    if (overload) flight_clock.tick_counter -= passed - kLongestReception;
}

// ---- The local player's hands

namespace {

// One writer serves single inputs and batches alike, since a receiver has one reader for each
// player and both complete short ticks from the last one.
struct {
    InputWriter writer;
    ByteWriter batch;
    std::uint8_t batch_count = 0;
    std::int32_t batch_sent_at = 0;
} outgoing;

template <class Wants>
void SendToPlayers(Bytes message, const Wants& wants)
{
    for (int slot = 0; slot < GetNetPlayerCount(); ++slot)
        if (IsSlotActive(slot) && IsNetPlayerPresent(slot) && wants(slot))
            SendNetMessage(GetNetPlayerTable()[slot].id, message);
}

void SendInput(const SentInput& input)
{
    static ByteWriter message;
    message.Bytes().clear();
    message.Write(GameMessage::Input);
    outgoing.writer.Write(message, input);
    SendToPlayers(message.Bytes(), [](int slot) {
        return slot == local_flight.player || flight_network.peers[slot].takes_inputs;
    });
}

// A guest's batch goes to the host alone. The host sends one only in a game of two, to the guest.
void SendBatch()
{
    constexpr std::size_t kCountPlace = sizeof(GameMessage);
    // The count was written as 0 behind the 4 bytes of the type and is filled in now that it is
    // known.
    outgoing.batch.Bytes()[kCountPlace] = outgoing.batch_count;
    const int host = FindNetPlayer(GetHostPlayerId());
    SendToPlayers(outgoing.batch.Bytes(), [host](int slot) {
        return slot != local_flight.player &&
               (slot == host ||
                (world.session_player_count < 3 && flight_network.peers[slot].takes_inputs));
    });
    outgoing.batch_sent_at = flight_clock.tick_counter;
    outgoing.batch_count = 0;
}

void AddToBatch(const SentInput& input)
{
    // An input takes at most 8 bytes: head, full tick, key and two axes. 60 of them with type and
    // count make 485, within the 512 of a message.
    constexpr int kBatchTicks = 23, kMostInputs = 60;
    if (outgoing.batch_count == 0) {
        outgoing.batch.Bytes().clear();
        outgoing.batch.Write(GameMessage::InputBatch);
        outgoing.batch.Write(std::uint8_t{0});
    }
    outgoing.writer.Write(outgoing.batch, input);
    ++outgoing.batch_count;
    if (flight_clock.tick_counter - outgoing.batch_sent_at > kBatchTicks ||
        outgoing.batch_count == kMostInputs)
        SendBatch();
}

}  // namespace

void ResetNetworkPlay()
{
    // Peers and writer are reset together: a fresh writer sends its first input with a full tick,
    // which a fresh reader needs.
    flight_network = {};
    outgoing = {};
    ResetServerFrameTimer();
    ResetWorldSync();
    ResetWorldTransfer();
}

void SendLocalInput()
{
    // BeginStep has set the clock to the step's end, so the input is stamped with that tick and
    // not with the present.
    const SentInput sent{flight_clock.tick_counter, PollFlightInput()};
    if (!IsSinglePlayer()) {
        if (local_flight.async_mode)
            AddToBatch(sent);
        else
            SendInput(sent);
    }
    // Stored at once, so that the step that follows need not wait for the message to come back.
    TimedInput* entry = InsertTimedInput(local_flight.player, sent.tick, sent.input);
    // In a batch the host's own inputs would come too late for their frame.
    if (entry && local_flight.async_mode && !IsSinglePlayer() && IsNetHost()) entry->pending = true;
}
