/*
 * Tells the time in milliseconds from the system's steady clock or, while manual holds a value,
 * from a number that SleepMs moves on. NowMs, SleepMs and GetClockSeed look at manual on each
 * call, so switching clocks takes effect at the next one.
 */
#include "platform/clock.h"

#include <chrono>
#include <optional>
#include <thread>

namespace platform {
namespace {

constexpr int kMostReadsWithoutSleep = 100'000;

struct ManualClock {
    std::function<void(std::uint32_t)> every_ms;
    std::uint32_t now = 1000;
    int reads = 0;
};
std::optional<ManualClock> manual;

std::uint32_t ReadSystemClock()
{
    using namespace std::chrono;
    static const auto start = steady_clock::now() - seconds(1);  // at 1000, as the manual clock
    return static_cast<std::uint32_t>(
        duration_cast<milliseconds>(steady_clock::now() - start).count());
}

}  // namespace

std::uint32_t NowMs()
{
    // The 100,000th read without a sleep passes one millisecond by itself, and SleepMs starts the
    // count again.
    if (manual && ++manual->reads >= kMostReadsWithoutSleep) SleepMs();
    const std::uint32_t now = manual ? manual->now : ReadSystemClock();
    return now ? now : 1;
}

void SleepMs(std::uint32_t ms)
{
    if (!manual) return std::this_thread::sleep_for(std::chrono::milliseconds(ms));
    manual->reads = 0;
    while (ms--) {
        ++manual->now;
        // every_ms must not switch the clock: the loop goes on using manual.
        if (manual->every_ms) manual->every_ms(manual->now);
    }
}

std::uint32_t GetClockSeed()
{
    using namespace std::chrono;
    if (manual) return manual->now;
    return static_cast<std::uint32_t>(
        duration_cast<microseconds>(system_clock::now().time_since_epoch()).count());
}

void UseManualClock(std::function<void(std::uint32_t now)> every_ms)
{
    manual = ManualClock{std::move(every_ms)};
}

void UseSystemClock()
{
    manual.reset();
}

bool IsClockManual()
{
    return manual.has_value();
}

}  // namespace platform
