// A flight among the desktop's habits: the wheel, the focus, a stick that is pulled out.
#include <SDL.h>

#include "flight_test.h"
#include "profile/settings.h"
#include "program.h"
#include "shell/flight_engine.h"
#include "shell/frame_loop.h"
#include "world/world.h"

namespace {

class Desktop : public FlightTest {
protected:
    // RunFlightEngine returns only when the flight is over, so a test schedules its events before
    // calling this. A failed ASSERT_TRUE leaves this function alone, and the checks after the call
    // still run.
    void FlyFor(std::uint32_t milliseconds)
    {
        After(milliseconds, [] { world.mission.over = 1; });
        ASSERT_TRUE(RunFlightEngine("train\\2loosecorks.zun ~~ Issa 1 Game 0 1 nopilot"));
    }
    static int GetRow() { return world.players[0].craft_row; }
};

TEST_F(Desktop, TheWheelGoesOnFromWhatTheKeysHaveSet)
{
    struct Step {
        char key;
        int notches, sixteenths;
    };
    // The throttle is counted in sixteenths of 65536. '[' sets a third, about 5.3, and a notch
    // down leads to about 4; ']' sets two thirds, about 10.7, and a notch up leads to about 12.
    // After '\\' it is 0, and a notch down must not take it lower.
    std::vector<Step> steps = {{'[', -1, 4}, {']', 1, 12}, {'\\', 3, 3}, {'\\', -1, 0}};
    // These steps press no key: sixteen notches open the throttle fully and sixteen close it
    // again, each going on from the last.
    for (int i = 1; i <= 16; ++i) steps.push_back({0, 1, i});
    for (int i = 15; i >= 0; --i) steps.push_back({0, -1, i});
    std::uint32_t time = 1000;
    for (const Step& next : steps) {
        if (next.key) PressAfter(time, next.key);
        After(time + 150, [this, next] { Devices().RollWheel(next.notches); });
        // Read 50 before the next step begins, so one check never sees the following notch.
        After(time + 700, [next] {
            EXPECT_NEAR(world.craft[GetRow()].throttle / 4096.0, next.sixteenths, 0.5);
        });
        time += 750;
    }
    FlyFor(time);
}

TEST_F(Desktop, AFlightAloneStandsStillWhileItsPilotIsInAnotherWindow)
{
    After(1000, [this] { Devices().SetFocus(false); });
    After(3000, [this] { Devices().RollWheel(-2); });
    After(5000, [this] { Devices().SetFocus(true); });
    PressAfter(6000, 'x');
    FlyFor(8000);
    // Flown are the first second and the last two, from the key at 6000 on. Neither the wheel nor
    // the returning focus may start the clock again.
    EXPECT_NEAR(flight_clock.last_sim_tick, 3000 / kTickMs, 40);
}

TEST_F(Desktop, TheMouseSteersWhileTheStickIsPulledOut)
{
    PlugStick(true);
    std::uint16_t heading = 0, throttle = 0;
    After(1000, [&] {
        // With the stick plugged in, this movement of the pointer must not turn the craft. The
        // same kind of movement turns it after the stick is gone.
        heading = world.objects[GetRow()].heading;
        Devices().MovePointer(300, 0);
    });
    After(2000, [&] {
        EXPECT_EQ(world.objects[GetRow()].heading, heading);
        Devices().UnplugStick();
    });
    After(2500, [this] { Devices().MovePointer(600, 0); });
    After(5000, [&] {
        EXPECT_NE(world.objects[GetRow()].heading, heading);
        heading = world.objects[GetRow()].heading;
        throttle = world.craft[GetRow()].throttle;
        // The new stick arrives with its lever at the closed end. That resting position must not
        // replace the throttle set so far, so only axis 0 may have an effect here.
        PlugStick(true);
        Devices().MoveStickAxis(2, 100);  // closed
    });
    After(5500, [this] { Devices().MoveStickAxis(0, 100); });
    FlyFor(6500);
    EXPECT_NE(world.objects[GetRow()].heading, heading);
    EXPECT_EQ(world.craft[GetRow()].throttle, throttle) << "the lever counts once it moves";
}

TEST_F(Desktop, AHeldButtonActsOnceWhateverElseIsPluggedIn)
{
    PlugStick(true);
    std::unique_ptr<ScriptedDevices> another;
    After(1000, [this] {
        // Buttons are numbered from 1 and the settings from 0, so button 4 uses entry 3. It is
        // never released in this test.
        settings.joybutton[3] = '[';
        Devices().SetStickButton(4, true);
    });
    After(2000, [] { EXPECT_NEAR(world.craft[GetRow()].throttle / 65536.0, 0.33, 0.01); });
    PressAfter(2500, ']');
    // If a new device made the held button count as pressed again, '[' would pull the throttle
    // back from 0.67 to 0.33.
    After(3000, [&] { another = std::make_unique<ScriptedDevices>(true); });
    FlyFor(4000);
    EXPECT_NEAR(world.craft[GetRow()].throttle / 65536.0, 0.67, 0.01);
}

TEST_F(Desktop, ThePointerStaysFreeDuringAPauseWhateverIsPulledOut)
{
    PlugStick(true);
    After(1000, [this] { Devices().PressKey(FindKeyStroke("Alt+P").value()); });
    After(1100, [this] { Devices().ReleaseKey(FindKeyStroke("Alt+P").value()); });
    // Without the stick the mouse takes over the steering, but it may capture the pointer only
    // once 'x' has ended the pause.
    After(2000, [this] { Devices().UnplugStick(); });
    After(3000, [] { EXPECT_FALSE(SDL_GetRelativeMouseMode()); });
    PressAfter(3500, 'x');
    After(4000, [] { EXPECT_TRUE(SDL_GetRelativeMouseMode()) << "the mouse steers"; });
    FlyFor(5000);
}

TEST(Program, EndsWithAWordWhereItsDataAreMissingOrHelpIsWanted)
{
    // An empty home has no game data, so the program must return 1 and name the folder where it
    // looked. Help goes to the standard output and counts as success.
    const FreshHome home;
    testing::internal::CaptureStderr();
    EXPECT_EQ(RunProgram({}), 1);
    const std::string complaint = testing::internal::GetCapturedStderr();
    EXPECT_NE(complaint.find(platform::GetDataRoots().own), complaint.npos) << complaint;

    testing::internal::CaptureStdout();
    EXPECT_EQ(RunProgram(std::vector<std::string>{"--help"}), 0);
    EXPECT_NE(testing::internal::GetCapturedStdout().find("nofullscreen"), std::string::npos);
}

}  // namespace
