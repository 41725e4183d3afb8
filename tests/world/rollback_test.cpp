// Other players' craft on a machine that runs ahead of their inputs.
#include <gtest/gtest.h>

#include "support/test_mission.h"
#include "world/contacts/bounce.h"
#include "world/objects/object_motion.h"
#include "world/objects/objects.h"
#include "world/rollback/remote_smoothing.h"
#include "world/rollback/timed_inputs.h"
#include "world/world.h"
#include "world/world_step.h"

namespace {

constexpr int kRemote = 1, kSpeed = 200;

// Returns the row of the other player's craft, which flies along the y axis.
int StartTwo()
{
    StartMission(
        "[group Tench]\ncraft Hackle 1\nplayer 1\nstart 0 0\n"
        "[group Roach]\ncraft Hackle 1\nplayer 2\nstart 900 0\n",
        2);
    const int row = world.players[kRemote].craft_row;
    world.extensions[row].speed = kSpeed;
    return row;
}

TEST(Prediction, LateInputsSteerFromWhereTheCraftWas)
{
    // Each input is stamped with its own tick, but the world then steps to that tick plus the
    // delay. With a delay of 50 the world stands at 60 when the input for 20 comes in, 40 ticks
    // late. The last step to 200 brings both runs to the same moment, so that their craft can be
    // compared.
    const auto fly = [](int delay) {
        const int row = StartTwo();
        step.predicting = true;
        for (int tick = 10; tick <= 120; tick += 10) {
            InsertTimedInput(kRemote, tick, {0, 120, 60, 0});
            WorldStep(tick + delay);
        }
        WorldStep(200);
        // The step data are global, so the flag must not stay set for what runs next.
        step.predicting = false;
        return world.objects[row];
    };
    const SpaceObject in_time = fly(0), late = fly(50);
    // If the inputs did not turn the craft at all, the comparisons below would hold for nothing.
    // The unary plus passes a plain int, not a reference to the field.
    EXPECT_NE(+in_time.heading, 0);
    EXPECT_EQ(+late.heading, +in_time.heading);
    EXPECT_EQ(+late.pitch, +in_time.pitch);
    EXPECT_LT(ApproxDistance(late.position - in_time.position), 10);
}

TEST(Prediction, LateInputsNeitherUndoABumpNorAgeTheCraft)
{
    constexpr int kDelay = 50, kLifetime = 700;
    const int row = StartTwo();
    const ObjectExtension& extension = world.extensions[row];
    const auto fly = [](int from, int to) {
        for (int tick = from; tick <= to; tick += 10) {
            InsertTimedInput(kRemote, tick, {});
            WorldStep(tick + kDelay);
        }
    };
    step.predicting = true;
    // This leaves the world at tick 110. The bump happens there, and the next input is for tick
    // 70, so the steps that follow reach back to before the bump. From 110 to 170 only 60 ticks of
    // new time pass, whatever is made again.
    fly(10, 60);
    const int other = world.players[0].craft_row;
    // The craft start far apart, so the other one's previous place is set by hand, 300 to the
    // side, to give the bump a direction.
    world.extensions[other].previous = extension.previous + Vector32{300, 0, 0};
    BounceObjects(row, other);
    world.extensions[row].lifetime = kLifetime;
    // Taken after the bump, since these are the values that the late inputs must not undo.
    const std::uint16_t heading = world.objects[row].heading, roll = world.objects[row].roll;
    const int spin = std::abs(extension.spin), turn = GetSpinTurn(extension.spin, 60);
    fly(70, 120);
    step.predicting = false;
    EXPECT_NE(heading, 0);
    EXPECT_EQ(+world.objects[row].heading, heading);
    // Roll wraps at 16 bits, so the difference is taken as a signed value. The craft may have
    // rolled by 60 ticks of spin and no more.
    EXPECT_NEAR(static_cast<std::int16_t>(world.objects[row].roll - roll - turn), 0, 1000);
    EXPECT_EQ(+extension.lifetime, kLifetime - 60);
    // Spin dies down by 4096 a second, counted once for the 60 new ticks.
    EXPECT_NEAR(std::abs(extension.spin), spin - 60 * 4096 / kTicksPerSecond, 10);
}

TEST(Prediction, LeavesTheDustInSightWhenStepsAreMadeAgain)
{
    StartTwo();
    const auto fly = [] {
        for (int tick = 10; tick <= 100; tick += 10) WorldStep(tick);
        std::vector<Vector32> dust;
        for (int i = 0; i < kDustRows; ++i) dust.push_back(world.objects[kDustBase + i].position);
        return dust;
    };
    const auto seen = fly();
    // The clock goes back to 0 while the tick counter stands at 110, so the same ten steps are
    // made again for time that has already passed. The dust must not follow the craft to its
    // changed place.
    flight_clock.last_sim_tick = 0;
    flight_clock.tick_counter = 110;
    world.objects[world.players[0].craft_row].position.y += 10'000;  // it was there then
    EXPECT_EQ(fly(), seen);
}

TEST(Smoothing, ShowsHalfOfAJumpAndNoTurnBack)
{
    constexpr int kJump = 100'000, kTicks = 8;
    for (const bool async : {false, true}) {
        const int row = StartTwo();
        local_flight.async_mode = async;
        // Two calls of PutRemoteCraftBack then give the smoothing its history, with the roll
        // rising from 100 to 200. A roll of 150 afterwards is a turn back.
        ClearRemoteStates();
        SpaceObject& craft = world.objects[row];
        for (const int roll : {100, 200}) {
            craft.roll = static_cast<std::uint16_t>(roll);
            PutRemoteCraftBack();
        }
        craft.roll = 150;
        craft.position.x += kJump;
        // The y axis gets just the travel that the speed explains for 8 ticks, and the craft's own
        // clock moves on by as many. Only the rest, the 100,000 along x, is a jump: the craft is
        // shown 50,000 short of it.
        craft.position.y += GetTravel(kSpeed, kTicks);
        world.extensions[row].own_clock += kTicks;
        const Vector32 place = craft.position;

        DisplaceRemoteCraft();
        EXPECT_NEAR(craft.position.x, place.x - (async ? kJump / 2 : 0), 2);
        EXPECT_NEAR(craft.position.y, place.y, 2);
        EXPECT_EQ(+craft.roll, async ? 200 : 150);
        // Displacing is for drawing only. This call must bring back the exact place and roll, or
        // the error would enter the simulation.
        PutRemoteCraftBack();
        EXPECT_EQ(+craft.position.x, place.x);
        EXPECT_EQ(+craft.roll, 150);
    }
}

TEST(Smoothing, TurnsTheCraftOnlyWhileItIsDrawn)
{
    const int row = StartTwo();
    local_flight.async_mode = true;
    ClearRemoteStates();
    const auto turn_to = [&](int heading) {
        world.objects[row].heading = static_cast<std::uint16_t>(heading);
        // The heading is written directly, so the craft must be marked as turned before its basis
        // is read.
        world.extensions[row].MarkTurned();
        return GetObjectBasis(row).back;
    };
    Vector32 last{};
    // The heading rises to 0x1000, so 0xc00 below is a turn back, and the craft is drawn with the
    // basis of 0x1000 until it is put back.
    for (const int heading : {0x800, 0x1000}) {
        last = turn_to(heading);
        PutRemoteCraftBack();
    }
    const Vector32 now = turn_to(0xc00);
    DisplaceRemoteCraft();
    EXPECT_EQ(GetObjectBasis(row).back, last);
    PutRemoteCraftBack();
    EXPECT_EQ(GetObjectBasis(row).back, now);
}

}  // namespace
