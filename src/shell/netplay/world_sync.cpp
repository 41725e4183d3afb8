#include "shell/netplay/world_sync.h"

#include <algorithm>

#include "net/flight_messages.h"
#include "net/player_table.h"
#include "player/camera.h"
#include "shell/flight_graphics.h"
#include "shell/frame_loop.h"
#include "shell/netplay/world_transfer.h"
#include "sound/flight_sound.h"
#include "world/rollback/snapshot.h"
#include "world/rollback/timed_inputs.h"
#include "world/world.h"
#include "world/world_step.h"

namespace {

enum class Stage { BeforeStart, AwaitsWorld, Flies };

// Frames that may have to be applied once more, on the host's world.
class HeldFrames {
public:
    void Clear() { bytes_.clear(); }
    void Add(Bytes frame)
    {
        constexpr std::size_t kMost = 1 << 18;  // of a minute
        bytes_.reserve(kMost);
        const auto size = static_cast<std::uint16_t>(frame.size());
        if (bytes_.size() + sizeof size + size > kMost) return;
        const auto* head = reinterpret_cast<const std::uint8_t*>(&size);
        bytes_.insert(bytes_.end(), head, head + sizeof size);
        bytes_.insert(bytes_.end(), frame.begin(), frame.end());
    }
    template <class Action>
    void ForEach(Action action) const
    {
        for (ByteReader reader(bytes_); !reader.AtEnd();)
            action(reader.ReadBytes(reader.Read<std::uint16_t>()));
    }

private:
    std::vector<std::uint8_t> bytes_;
};

struct {
    Stage stage = Stage::BeforeStart;
    bool is_compared = true;  // with the host's, since the last mark
    std::int32_t last_frame_tick = 0;
    MarkedWorld marked;
    HeldFrames held;
} synced;

struct FrameHead {
    std::int32_t tick;
    bool marked;
};
FrameHead ReadHead(ByteReader& frame)
{
    constexpr std::uint32_t kMark = 0x80000000;
    const auto word = frame.Read<std::uint32_t>();
    return {static_cast<std::int32_t>(word & ~kMark), (word & kMark) != 0};
}

// Calls back with each input and its player's slot. False: this is no server frame.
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
    if (TimedInput* entry = InsertTimedInput(slot, sent.tick, sent.input))
        entry->state = InputState::Authoritative;
}

// The host says how far his frames lie apart. Another distance means that some are lost for good.
void FollowFrameStep(int step)
{
    constexpr int kSteps[] = {29, 39, 59};
    if (step == flight_clock.server_frame_step) return;
    if (std::ranges::find(kSteps, step) == std::end(kSteps)) return ResetNetQueue();
    flight_clock.server_frame_step = step;
    SetServerFrameStep(step);
}

void ReportSums()
{
    SendNetMessage(GetHostPlayerId(),
                   ComposeMessage(GameMessage::SumsToHost, synced.marked.tick, synced.marked.sums));
}

void CompareWorlds()
{
    const Bytes saved = GetSavedWorld();
    synced.marked.tick = flight_clock.server_tick;
    synced.marked.bytes.assign(saved.begin(), saved.end());
    synced.marked.sums = ChecksumWorld();
    synced.is_compared = IsNetHost();
    synced.held.Clear();
    if (IsNetHost())
        SendToAllPlayers(
            ComposeMessage(GameMessage::SumsToAll, synced.marked.tick, synced.marked.sums));
    else
        ReportSums();
}

void ApplyServerFrame(Bytes bytes)
{
    ByteReader frame(bytes);
    const std::int32_t tick = ReadHead(frame).tick;
    if (tick <= flight_clock.server_tick) return;

    PrunePredictedInputsAll();
    RestoreWorld();
    flight_clock.last_sim_tick = flight_clock.server_tick;
    if (!ForEachInput(frame, tick, [](int, const SentInput&) {})) return;
    FollowFrameStep(tick - flight_clock.server_tick);
    ForEachInput(frame, tick, QueueInput);

    step.predicting = false;
    WorldStep(tick);
    PlaceCameras();
    flight_clock.last_sim_tick = flight_clock.server_tick = tick;
    FlushSoundQueue();
    SaveWorld();
}

void ApplyHeldFrames()
{
    synced.held.ForEach(ApplyServerFrame);
    synced.held.Clear();
}

}  // namespace

void ResetWorldSync()
{
    synced = {};
}

void StartWorldSync()
{
    synced.stage = Stage::Flies;
    ApplyHeldFrames();
}

void StartWorldSyncAsNewcomer()
{
    synced.stage = Stage::AwaitsWorld;
}

bool HasWorldOfHost()
{
    return synced.stage == Stage::Flies;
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
    const bool flies = synced.stage == Stage::Flies;
    if (frame.Failed() || (flies && tick - flight_clock.server_tick > kLongestSilence)) return;
    synced.last_frame_tick = std::max(synced.last_frame_tick, tick);
    if (!flies || !synced.is_compared) synced.held.Add(bytes);
    if (flies) ApplyServerFrame(bytes);
    if (marked && synced.stage == Stage::AwaitsWorld) flight_clock.server_tick = tick;
    if (marked && flight_clock.server_tick == tick) CompareWorlds();
}

void CompareWithHost(GameLetter& letter)
{
    const auto tick = letter.content.Read<std::int32_t>();
    const auto sums = letter.content.Read<WorldChecksum>();
    if (IsNetHost() || letter.content.Failed() || tick != synced.marked.tick ||
        sums != synced.marked.sums)
        return;
    synced.is_compared = true;
    synced.held.Clear();
}

void CompareWithGuest(GameLetter& letter)
{
    const auto tick = letter.content.Read<std::int32_t>();
    const auto sums = letter.content.Read<decltype(WorldChecksum::sums)>();
    const bool counts = !letter.content.Failed() && tick == synced.marked.tick &&
                        letter.slot != local_flight.player && !local_flight.dropped_at[letter.slot];
    if (counts && sums != synced.marked.sums.sums) SendWorldTo(letter.slot);
}

bool TakeMarkedWorld(Bytes bytes)
{
    if (!TakeSavedWorld(bytes)) return false;
    synced.marked.bytes.assign(bytes.begin(), bytes.end());
    synced.marked.sums = ChecksumWorld();
    synced.stage = Stage::Flies;
    synced.is_compared = true;
    flight_clock.server_tick = flight_clock.last_sim_tick = synced.marked.tick;
    LoadMissingGraphics();
    ReportSums();
    ApplyHeldFrames();
    return true;
}
