// The one clock of the program. Every loop that waits calls SleepMs once a turn: under a manual
// clock time stands still between the sleeps.
#pragma once

#include <cstdint>
#include <functional>

namespace platform {

std::uint32_t NowMs();  // monotonic, wraps at 32 bits, never 0
void SleepMs(std::uint32_t ms = 1);
// Returns a number that differs with every start: the time of day, or the manual clock's time.
std::uint32_t GetClockSeed();

// Scripted runs use the manual clock. Its time starts at 1000 ms and moves only inside SleepMs;
// `every_ms` runs after each millisecond. A loop that reads the time and never sleeps still ends,
// but slowly.
void UseManualClock(std::function<void(std::uint32_t now)> every_ms);
void UseSystemClock();
bool IsClockManual();

}  // namespace platform
