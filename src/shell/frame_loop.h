// The flight's clock and its frames. A tick is 4 ms of real time; the game's second has 236 of
// them. Alone, the world is stepped to the local clock; with others it is stepped ahead of the
// host's last server frame, and the local clock is led toward the host's.
#pragma once

#include <cstdint>

#include "world/world.h"

constexpr int kTickMs = 4;
// After this many ticks of silence a guest leaves the host, and the host drops a guest: at the
// latest when the guest's link ends (kLongestLinkSilence in net/link.h).
constexpr int kLongestSilence = 30 * kTicksPerSecond;

// Starts the count anew: time runs from the next call of GetElapsedTicks.
void ResetTicks();
// Returns the ticks since the last call. What is left of a tick counts for the next call.
int GetElapsedTicks();
// Adds the elapsed ticks to flight_clock.tick_counter.
void AdvanceClock();
// Drops the elapsed ticks, so that the flight's clock has stood still meanwhile.
void DiscardTime();
// Returns the sum of all elapsed ticks, dropped ones included. Waits measure their time by it.
std::uint32_t GetTicksEver();

void RunMainLoop();  // returns when the mission is over or the local player has left

// ---- The loop's rules, by themselves

// Returns the tick at which the next step ends. That is the clock's, but a short step is at most an
// eighth longer or shorter than the last one.
int ChooseStepTarget(const FrameLoop& last, int clock);
// Adds to the local clock. The time by which pings are measured goes on as before.
void TurnClock(int ticks);
// Leads the local clock toward the host's tick and the lag.
void FollowHostClock();
