#include "shell/netplay/world_sync.h"

#include <algorithm>
#include <optional>

#include "net/flight_messages.h"
#include "net/player_table.h"
#include "player/camera.h"
#include "shell/flight_graphics.h"
#include "shell/frame_loop.h"
#include "shell/netplay/server_frames.h"
#include "shell/netplay/world_transfer.h"
#include "sound/flight_sound.h"
#include "world/rollback/snapshot.h"
#include "world/rollback/timed_inputs.h"
#include "world/world.h"
#include "world/world_step.h"

namespace {

struct {
    bool flies = false;           // the clock has started
    bool resync_pending = false;  // the marked world is not known to be the host's
    std::int32_t last_frame_tick = 0;
    MarkedWorld marked;
    // The frames since the mark, or before the start, each after its 16-bit length.
    ByteWriter buffered;
} synced;

struct FrameHead {
    std::int32_t tick;
    bool marked;
};
FrameHead ReadHead(ByteReader& frame)
{
    const auto word = frame.Read<std::uint32_t>();
    return {static_cast<std::int32_t>(word & ~kFrameMark), (word & kFrameMark) != 0};
}

// Calls back with each input and its player's slot. Returns false when this is no server frame.
template <class Action>
bool ForEachInput(ByteReader frame, std::int32_t tick, Action action)
{
    int blocks = frame.Read<std::uint8_t>();
    for (int slot = 0; slot < kPlayers && blocks > 0; ++slot) {
        if (!IsSlotActive(slot)) continue;
        --blocks;
        for (int count = frame.Read<std::uint8_t>(); count > 0; --count) {
            const SentInput sent = ReadFrameInput(frame, tick);
            if (frame.Failed() || sent.tick <= 0 || sent.tick > tick) return false;
            action(slot, sent);
        }
    }
    return !frame.Failed();
}

void QueueInput(int slot, const SentInput& sent)
{
    // What a player has sent to this machine alone must not keep out what the host has decided.
    const auto queue = GetTimedInputs(slot);
    if (queue.size() == kInputQueue && !queue.back().pending && queue.back().tick > sent.tick)
        RemoveTimedInput(slot, &queue.back());
    if (TimedInput* entry = InsertTimedInput(slot, sent.tick, sent.input))
        entry->state = InputState::Authoritative;
}

// The host's setting says how far frames lie apart. Any other distance means that some are lost.
void FollowFrameStep(int step)
{
    if (step == flight_clock.server_frame_step) return;
    if (!IsServerFrameStep(step)) return DropAllMessages();
    flight_clock.server_frame_step = step;
    SetServerFrameStep(step);
}

// ---- Frames that may have to be applied later, or once more on the host's world

void ClearBufferedFrames()
{
    synced.buffered.Bytes().clear();
}

void BufferServerFrame(Bytes frame)
{
    constexpr std::size_t kMostBytes = 1 << 18;  // a minute of the largest frames
    if (synced.buffered.Size() + frame.size() > kMostBytes) return;
    synced.buffered.Write(static_cast<std::uint16_t>(frame.size()));
    synced.buffered.WriteBytes(frame);
}

void ApplyServerFrame(Bytes bytes)
{
    ByteReader frame(bytes);
    const std::int32_t tick = ReadHead(frame).tick;
    if (tick <= flight_clock.server_tick || tick - flight_clock.server_tick > kLongestSilence)
        return;

    PruneAllPredictedInputs();
    RestoreWorld();
    flight_clock.last_sim_tick = flight_clock.server_tick;
    const auto only_check = [](int, const SentInput&) {};
    if (!ForEachInput(frame, tick, only_check)) return;
    FollowFrameStep(tick - flight_clock.server_tick);
    ForEachInput(frame, tick, QueueInput);

    step.predicting = false;
    WorldStep(tick);
    PlaceCameras();
    flight_clock.last_sim_tick = flight_clock.server_tick = tick;
    FlushSoundQueue();
    SaveWorld();
}

// The inputs since the mark will come again, each with its own frame.
void ForgetDecidedInputs()
{
    for (int slot = 0; slot < kPlayers; ++slot) {
        const auto queue = GetTimedInputs(slot);
        for (std::size_t i = queue.size(); i-- > 0;)
            if (queue[i].state == InputState::Authoritative) RemoveTimedInput(slot, &queue[i]);
    }
}

void ReplayBufferedFrames()
{
    for (ByteReader frames(synced.buffered.Bytes()); !frames.AtEnd();)
        ApplyServerFrame(frames.ReadBytes(frames.Read<std::uint16_t>()));
}

// ---- Comparing

void SendSumsToHost()
{
    SendToHost(ComposeMessage(GameMessage::SumsToHost, synced.marked.tick, synced.marked.sums));
}

void SendSumsToAll()
{
    SendToAllPlayers(
        ComposeMessage(GameMessage::SumsToAll, synced.marked.tick, synced.marked.sums));
}

void MarkSavedWorld()
{
    const Bytes saved = GetSavedWorld();
    synced.marked.bytes.assign(saved.begin(), saved.end());
    synced.marked.sums = ChecksumWorld();
}

void CompareWorlds()
{
    synced.marked.tick = flight_clock.server_tick;
    MarkSavedWorld();
    synced.resync_pending = !IsNetHost();
    ClearBufferedFrames();
    if (IsNetHost())
        SendSumsToAll();
    else
        SendSumsToHost();
}

// Tells whether another machine's world differs from the marked one. Returns nothing when it is of
// another tick.
std::optional<bool> DiffersFromMarked(ByteReader& content)
{
    const auto tick = content.Read<std::int32_t>();
    const auto theirs = content.Read<WorldChecksum>();
    if (content.Failed() || synced.marked.bytes.empty() || tick != synced.marked.tick) return {};
    return theirs.sums != synced.marked.sums.sums;
}

}  // namespace

void ResetWorldSync()
{
    synced = {};
}

void StartWorldSync()
{
    synced.flies = true;
    ReplayBufferedFrames();
    ClearBufferedFrames();
}

bool HasWorldSyncStarted()
{
    return synced.flies;
}

std::int32_t GetLastFrameTick()
{
    return synced.last_frame_tick;
}

const MarkedWorld& GetMarkedWorld()
{
    return synced.marked;
}

void TakeServerFrame(Bytes bytes)
{
    ByteReader frame(bytes);
    const auto [tick, marked] = ReadHead(frame);
    if (frame.Failed()) return;
    synced.last_frame_tick = std::max(synced.last_frame_tick, tick);
    if (!synced.flies || synced.resync_pending) BufferServerFrame(bytes);
    if (!synced.flies) return;
    ApplyServerFrame(bytes);
    if (marked && flight_clock.server_tick == tick) CompareWorlds();
}

void CompareWithHost(GameLetter& letter)
{
    if (DiffersFromMarked(letter.content).value_or(true)) return;
    synced.resync_pending = false;
    ClearBufferedFrames();
}

void CompareWithGuest(GameLetter& letter)
{
    if (letter.slot == local_flight.player || !IsStillFlying(letter.slot)) return;
    if (DiffersFromMarked(letter.content).value_or(false)) RepairWorldOf(letter.slot);
}

// The frames stay in their buffer: the host may find that this world still differs.
bool LoadWorldOfHost(Bytes bytes)
{
    if (!TakeSavedWorld(bytes)) return false;
    MarkSavedWorld();
    flight_clock.server_tick = flight_clock.last_sim_tick = synced.marked.tick;
    LoadMissingGraphics();
    SendSumsToHost();
    ForgetDecidedInputs();
    ReplayBufferedFrames();
    return true;
}
