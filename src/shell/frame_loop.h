// The flight's clock and its frames. A tick is 4 ms of real time; the game's second has 236 of
// them. Alone, the world is stepped to the local clock; with others it is stepped ahead of the
// host's last server frame, and the local clock is led toward the host's.
#pragma once

#include <cstdint>

#include "world/world.h"

constexpr int kTickMs = 4;
constexpr int kLongestSilence = 30 * kTicksPerSecond;  // of the host: then a client leaves

void ResetTicks();      // time is counted from the next call of GetElapsedTicks
int GetElapsedTicks();  // since the last call; what is left of a tick counts for the next one
void AdvanceClock();    // flight_clock.tick_counter
void DiscardTime();     // what has passed since the last call never was
std::uint32_t GetTicksEver();  // all that GetElapsedTicks has counted: for waits of their own

void RunMainLoop();  // returns when the mission is over or the local player has left

// ---- The loop's rules, by themselves

// The next step is as long as the last one, eased toward the clock.
int ChooseStepTarget(const FrameLoop& last, int clock);
// Turns the clock, but not the time that pings are measured by.
void TurnClock(int ticks);
// Leads the local clock toward the host's tick and the lag.
void FollowHostClock();
