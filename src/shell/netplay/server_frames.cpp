#include "shell/netplay/server_frames.h"

#include <algorithm>
#include <climits>

#include "net/flight_messages.h"
#include "shell/netplay/flight_network.h"
#include "world/rollback/timed_inputs.h"
#include "world/world.h"

namespace {

constexpr int kMarkTicks = 2 * kTicksPerSecond;  // from one comparison of the worlds to the next

constexpr struct FrameRate {
    int setting, step;
} kFrameRates[] = {{4, 59}, {6, 39}, {8, 29}};  // any other setting means the last

struct {
    std::int32_t next_due = 0;  // by the steady time; 0: not yet known
    std::int32_t last_tick = 0;
    int ticks_since_mark = 0;
} frames;

// Returns the tick up to which the inputs of all are known.
int FindLastTickOfAll()
{
    int last = INT_MAX;
    for (int slot = 0; slot < kPlayers; ++slot) {
        if (!IsStillFlying(slot)) continue;
        const TimedInput* input = GetLastPendingInput(slot);
        last = std::min(last, input ? input->tick : 0);
    }
    return last;
}

// Returns whether this frame is to be marked.
bool CountTowardMark(int frame_tick)
{
    frames.ticks_since_mark += frame_tick - flight_clock.server_tick;
    if (frames.ticks_since_mark <= kMarkTicks) return false;
    frames.ticks_since_mark = 0;
    return true;
}

// Writes a player's inputs up to the frame's tick. What doesn't fit comes with the next frame.
void WriteInputs(ByteWriter& frame, int slot, int frame_tick)
{
    constexpr std::size_t kMostBytes = 496;  // with a byte for each player's count
    const std::size_t room = kMostBytes - static_cast<std::size_t>(world.session_player_count);
    const std::size_t count_place = frame.Size();
    frame.Write(std::uint8_t{0});
    for (TimedInput& input : GetTimedInputs(slot)) {
        if (!input.pending || input.tick > frame_tick) continue;
        if (frame.Size() > room) return;
        WriteFrameInput(frame, frame_tick, {input.tick, input.input});
        input.pending = false;
        ++frame.Bytes()[count_place];
    }
}

}  // namespace

int GetServerFrameStep(int update_rate)
{
    return std::ranges::find(kFrameRates, std::end(kFrameRates) - 1, update_rate,
                             &FrameRate::setting)
        ->step;
}

bool IsServerFrameStep(int ticks)
{
    return std::ranges::count(kFrameRates, ticks, &FrameRate::step) != 0;
}

void ResetServerFrameTimer()
{
    frames = {};
}

bool IsServerFrameDue(int tick)
{
    constexpr int kMostLate = 5;  // steps; then the frame goes without the missing inputs
    const int length = flight_clock.server_frame_step;
    if (flight_network.holds_frames) return false;
    const int now = tick + GetSteadyTime() - flight_clock.tick_counter;
    if (frames.next_due == 0) frames.next_due = now + flight_clock.net_lag / 8;
    const int late = now - frames.next_due;
    if (late < length) return false;
    return late > kMostLate * length || frames.last_tick + length < FindLastTickOfAll();
}

void SendServerFrame()
{
    static ByteWriter frame;
    frames.next_due += flight_clock.server_frame_step;
    const std::int32_t tick = frames.last_tick += flight_clock.server_frame_step;
    const auto active = static_cast<std::uint8_t>(std::ranges::count_if(
        world.players,
        [](const PlayerRecord& player) { return player.state != PlayerState::Absent; }));
    frame.Bytes().clear();
    frame.Write(GameMessage::ServerFrame);
    frame.Write(static_cast<std::uint32_t>(tick) | (CountTowardMark(tick) ? kFrameMark : 0));
    frame.Write(active);
    for (int slot = 0; slot < kPlayers; ++slot)
        if (IsSlotActive(slot)) WriteInputs(frame, slot, tick);
    SendNetMessage(kEverybody, frame.Bytes());
}
