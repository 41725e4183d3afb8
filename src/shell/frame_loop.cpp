/*
 * Runs the flight frame by frame: it turns real milliseconds into ticks, takes in messages, steps
 * the world, serves wishes and draws. In flight_clock, tick_counter is the present, last_sim_tick
 * the end of the stepped world and server_tick the host's last frame. Alone, a step makes the last
 * two equal; with others, last_sim_tick runs ahead on predicted inputs, and FollowHostClock keeps
 * the lead near net_lag. BeginStep puts the clock at the step's end, so its callers save the clock
 * before and restore it after the step.
 */
#include "shell/frame_loop.h"

#include <algorithm>
#include <cstdlib>

#include "cockpit/cockpit.h"
#include "net/player_table.h"
#include "platform/clock.h"
#include "player/controls.h"
#include "player/keys.h"
#include "player/session.h"
#include "shell/flight_window.h"
#include "shell/frame_render.h"
#include "shell/netplay/flight_network.h"
#include "shell/netplay/host_wait.h"
#include "shell/netplay/network_play.h"
#include "shell/wishes.h"
#include "sound/flight_sound.h"
#include "world/reports.h"
#include "world/rollback/remote_smoothing.h"
#include "world/rollback/timed_inputs.h"
#include "world/world.h"
#include "world/world_step.h"

namespace {

constexpr int kShortestFrame = 8;                 // ticks
constexpr int kMostAhead = 7 * kTicksPerSecond;   // of the host; then a guest waits
constexpr int kLongestEnd = 5 * kTicksPerSecond;  // until the host has decided the flight's end

std::uint32_t tick_base = 0;  // milliseconds; 0: not started
std::uint32_t ticks_ever = 0;

}  // namespace

void ResetTicks()
{
    tick_base = 0;
}

// Moves the base by whole ticks only, so no time is lost: 11 ms after the base gives 2 ticks, the
// base moves by 8 ms and 3 ms stay. The unsigned difference stays right when the millisecond
// counter wraps.
int GetElapsedTicks()
{
    const std::uint32_t now = platform::NowMs();
    if (tick_base == 0) tick_base = now;
    const std::uint32_t ticks = (now - tick_base) / kTickMs;
    tick_base += ticks * kTickMs;
    ticks_ever += ticks;
    return static_cast<int>(ticks);
}

void AdvanceClock()
{
    flight_clock.tick_counter += GetElapsedTicks();
}

void DiscardTime()
{
    GetElapsedTicks();
}

std::uint32_t GetTicksEver()
{
    return ticks_ever;
}

// After a step of 24 ticks that ended at 1000, the next one ends between 1021 and 1027; with the
// clock at 1040 it ends at 1027, and later steps catch up. After a length of 0, or of 40 and more,
// the clock is taken as it is.
int ChooseStepTarget(const FrameLoop& last, int clock)
{
    constexpr int kLongStep = 40;  // ticks
    if (last.step_length == 0 || last.step_length >= kLongStep) return clock;
    const int expected = last.step_target + last.step_length;
    const int most = std::max(last.step_length / 8, 1);
    return std::clamp(clock, expected - most, expected + most);
}

namespace {

void WaitForNextFrame()
{
    for (;;) {
        AdvanceClock();
        const int missing =
            kShortestFrame - (flight_clock.tick_counter - flight_clock.last_sim_tick);
        if (missing <= 0) return;
        platform::SleepMs(static_cast<std::uint32_t>(missing * kTickMs));
    }
}

void MeasureFrame()
{
    constexpr int kMeasuredTicks = 4 * kTicksPerSecond;
    if (frame_loop.measured_ticks > kMeasuredTicks)
        frame_loop.measured_ticks = frame_loop.measured_frames = 0;
    frame_loop.measured_ticks += frame_loop.step_length;
    ++frame_loop.measured_frames;
}

// Begins a step: chooses its end, sets the clock to it and returns it.
int BeginStep()
{
    // The lower bound moves the step forward even when the choice falls at or before the last
    // simulated tick.
    const int target = std::max(ChooseStepTarget(frame_loop, flight_clock.tick_counter),
                                flight_clock.last_sim_tick + kShortestStep);
    // The first step covers all the time before it, so the next one must not go by its length.
    frame_loop.step_length = frame_loop.step_target == 0 ? 0 : target - frame_loop.step_target;
    frame_loop.step_target = target;
    MeasureFrame();
    // SendLocalInput stamps the input with this clock, so the input belongs to the tick at which
    // the step ends.
    flight_clock.tick_counter = target;
    return target;
}

void StepAlone()
{
    // The machine was asleep or busy: nobody was there to fly.
    if (flight_clock.tick_counter - flight_clock.last_sim_tick > kTicksPerSecond)
        flight_clock.tick_counter = flight_clock.last_sim_tick + kShortestFrame;
    // The clock is read before BeginStep overwrites it; time that the step leaves over counts for
    // the next one.
    const int clock = flight_clock.tick_counter, target = BeginStep();
    SendLocalInput();
    step.predicting = false;
    flight_clock.server_frame_step = target - flight_clock.last_sim_tick;
    WorldStep(target);
    flight_clock.last_sim_tick = flight_clock.server_tick = target;
    flight_clock.tick_counter = clock;
    FlushSoundQueue();
}

void PredictStep()
{
    // There may be nothing to step yet: the clock can be turned back, or the last step can have
    // ended beyond it.
    if (flight_clock.tick_counter <= flight_clock.last_sim_tick) return;
    const int clock = flight_clock.tick_counter, target = BeginStep();
    SendLocalInput();
    PredictRemoteInputs(frame_loop.step_length);
    step.predicting = true;
    WorldStep(target);
    step.predicting = false;  // what is reported between two steps is final
    flight_clock.last_sim_tick = target;
    flight_clock.tick_counter = clock;
}

// Returns by how much the local clock leads the host's last frame beyond the lag.
int GetTicksAheadOfHost()
{
    return flight_clock.tick_counter - flight_clock.net_lag - flight_clock.server_tick;
}

void RenderViews()
{
    DisplaceRemoteCraft();
    RenderAllViews();
    FlushSoundQueue();
    PutRemoteCraftBack();
}

enum class Ending { NotYet, Waiting, Now };
Ending FindEnding()
{
    if (!CheckSessionOver()) return Ending::NotYet;
    // Whoever is out gets no more frames.
    if (GetOwnPlayer().state == PlayerState::Absent) return Ending::Now;
    // No new step begins while the end is waited for, so this distance can grow to the limit of
    // 1180 ticks; past it the flight ends undecided.
    const bool waited_long = flight_clock.tick_counter - flight_clock.last_sim_tick > kLongestEnd;
    return IsWorldDecided() || waited_long ? Ending::Now : Ending::Waiting;
}

}  // namespace

// The adjustment takes the opposite amount, so the sum of both, which GetSteadyTime returns, does
// not change.
void TurnClock(int ticks)
{
    flight_clock.tick_counter += ticks;
    frame_loop.clock_adjustment -= ticks;
}

void FollowHostClock()
{
    const int ahead = GetTicksAheadOfHost();
    if (ahead != 0) {
        // At least a tick, even while the steps are so short that an eighth of them is none.
        const int most = frame_loop.step_length / 8;
        // A lead of 64 ticks after a step of 24 gives min(4, 3), so the clock goes back by 3; a
        // lead of 5 gives 0, which is raised to 1.
        const int turn = std::max(std::min(std::abs(ahead) / 16, most), 1);
        TurnClock(ahead > 0 ? -turn : turn);
    }
    // A clock behind the host's last frame is not led gently but put at once to server_tick +
    // net_lag.
    const bool is_behind_frame = flight_clock.tick_counter < flight_clock.server_tick;
    if (is_behind_frame) TurnClock(-GetTicksAheadOfHost());
}

void RunMainLoop()
{
    frame_loop.step_target = 0;
    step.sound_gate = SoundGate::ForGood;
    for (;;) {
        WaitForNextFrame();
        ServiceMessages();
        ReceiveNetworkMessages();
        if (IsWindowClosed() || (!IsNetHost() && frame_loop.host_silence > kLongestSilence)) {
            LeaveFlight();
            break;
        }
        AdvanceClock();
        const Ending ending = FindEnding();
        if (ending == Ending::Now) break;
        if (ending == Ending::Waiting) {
            platform::SleepMs(kTickMs);
            continue;
        }

        if (IsSinglePlayer()) {
            StepAlone();
        } else {
            FollowHostClock();
            if (!IsNetHost() && GetTicksAheadOfHost() > kMostAhead && !WaitForHost()) break;
            PredictStep();
        }
        TakeOverThrottle();
        TakeKeysAsText(GetOwnPlayer().chat_mode != 0);
        if (IsSinglePlayer() && !HasWindowFocus()) WishFor(FlightWish::PauseBox);
        ServeWishes();
        AdvanceClock();
        // One level for each two seconds of lead: 1000 ticks make 1000 / 472 = 2, and a clock
        // behind the host gives 0.
        frame_loop.lag_level = std::clamp(GetTicksAheadOfHost() / (2 * kTicksPerSecond), 0, 3);
        RenderViews();
    }
    if (message_log_on) WriteMessageLog();
    message_log_on = false;
}
