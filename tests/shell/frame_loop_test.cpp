#include "shell/frame_loop.h"

#include <gtest/gtest.h>

#include "platform/clock.h"
#include "world/world.h"

namespace {

TEST(Ticks, LoseNoMillisecond)
{
    platform::UseManualClock({});
    ResetTicks();
    EXPECT_EQ(GetElapsedTicks(), 0);
    platform::SleepMs(5);
    EXPECT_EQ(GetElapsedTicks(), 1);
    platform::SleepMs(3);
    EXPECT_EQ(GetElapsedTicks(), 1);
    platform::SleepMs(4003);
    EXPECT_EQ(GetElapsedTicks(), 1000);
    platform::UseSystemClock();
}

TEST(FrameLoop, KeepsItsStepsEven)
{
    const struct {
        int last_target, last_length, clock, target;
    } cases[] = {
        {0, 0, 37, 37},                            // the first frame
        {37, 0, 45, 45},                           // the second
        {100, 40, 140, 140}, {100, 40, 143, 143},  // 3 late: at once
        {100, 32, 142, 136},                       // no more than 4 at a time
        {100, 40, 170, 170},                       // an eighth would be 5: all of it
        {100, 40, 134, 134}, {100, 8, 118, 109},  {100, 4, 114, 105},  // at least one
        {100, 4, 100, 103},
    };
    for (const auto& [last_target, last_length, clock, target] : cases)
        EXPECT_EQ(ChooseStepTarget({.step_target = last_target, .step_length = last_length}, clock),
                  target)
            << clock;
}

TEST(FrameLoop, LeadsTheClockTowardTheHost)
{
    const struct {
        int clock, server, lag, step_length, new_clock;
    } cases[] = {
        {1030, 1000, 30, 40, 1030}, {1031, 1000, 30, 40, 1030},  // at least one tick
        {1031, 1000, 30, 4, 1030},   // even when an eighth of a step is none
        {1078, 1000, 30, 40, 1075},  // a sixteenth of the way
        {1500, 1000, 30, 40, 1495},  // at most an eighth of a step
        {1010, 1000, 30, 40, 1011},  //
        {990, 1000, 30, 40, 1030},   // behind the host: all at once
    };
    for (const auto& [clock, server, lag, step_length, new_clock] : cases) {
        frame_loop = {};
        frame_loop.step_length = step_length;
        flight_clock = {};
        flight_clock.tick_counter = clock;
        flight_clock.server_tick = server;
        flight_clock.net_lag = lag;
        FollowHostClock();
        EXPECT_EQ(flight_clock.tick_counter, new_clock) << clock;
        // The time that pings are measured by runs on.
        EXPECT_EQ(flight_clock.tick_counter + frame_loop.clock_adjustment, clock);
    }
    frame_loop = {};
    flight_clock = {};
}

}  // namespace
