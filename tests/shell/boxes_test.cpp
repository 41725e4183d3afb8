// Everything that the engine itself draws, in every size and depth of the screen. The pictures stay
// in build/pictures/flight_boxes/.
#include "shell/boxes.h"

#include "flight_test.h"
#include "frontend/ui/front_display.h"
#include "player/keys.h"
#include "render/text_output.h"
#include "shell/flight_graphics.h"
#include "world/reports.h"

namespace {

const std::filesystem::path kPictures = "build/pictures/flight_boxes";

// One screen to run the test on. The view can be smaller than the mode: 512 by 384 is flown with a
// view of 480 by 360.
struct Screen {
    DisplayMode mode;
    int view_width, view_height;
};

class Boxes : public FlightTest, public testing::WithParamInterface<Screen> {
protected:
    Boxes()
    {
        // Cleared first, so that nothing set by the previous screen carries over. Mode and view
        // size must be in place before the display opens with them.
        flight_display = {};
        flight_display.mode = GetParam().mode;
        flight_display.view_width = GetParam().view_width;
        flight_display.view_height = GetParam().view_height;
        OpenFlightDisplay(GetMainWindow());
        InitKeyboardInput(GetMainWindow());
        LoadFlightPalette("train\\2loosecorks.zun");
    }
    ~Boxes() override
    {
        // Releases what InitFlightGraphics loads in the test body.
        FreeFlightGraphics();
        ShutdownKeyboardInput();
    }

    // Width and depth are part of the name, as in "wait-640-16.png", so the six screens do not
    // overwrite each other's pictures.
    void Keep(const std::string& name) const
    {
        const DisplayMode& mode = GetParam().mode;
        std::filesystem::create_directories(kPictures);
        WritePng(shown, kPictures / (name + '-' + std::to_string(mode.width) + '-' +
                                     std::to_string(mode.bytes_per_pixel * 8) + ".png"));
    }

    // Shows the picture, and lets `box` change it. Afterwards it must be the same again.
    void ExpectNoTrace(const std::string& name, const std::function<void()>& box)
    {
        // Presenting first brings `shown` up to date, so the copy taken next is really what the
        // box will cover. The text state is copied too, since a box that left its font, cursor or
        // clipping behind would spoil later text.
        CopyViewToBackBuffer();
        PresentFrame();
        const ScreenPicture before = shown;
        const TextState text = text_state;
        box();
        EXPECT_EQ(FindDifference(before, shown), 0) << name;
        EXPECT_EQ(text_state.font, text.font) << name;
        EXPECT_EQ(text_state.cursor_x, text.cursor_x) << name;
        EXPECT_EQ(text_state.clip_right, text.clip_right) << name;
    }
};

TEST_P(Boxes, ShowAndGoWithoutATrace)
{
    flight_display.asked_hardware_3d = true;
    InitFlightGraphics();
    StartLoadingBar();
    for (int step = 0; step < 64; ++step) StepLoadingBar();
    Keep("loading");
    FinishLoadingBar();
    Keep("loaded");

    // The boxes wait for a key before they return, so picture and key press are scheduled
    // beforehand, the picture first. The name is captured by value because the action runs after
    // this call has ended.
    const auto keep_after = [this](std::uint32_t wait, const std::string& name) {
        After(wait, [this, name] { Keep(name); });
    };
    ExpectNoTrace("retry", [&] {
        keep_after(20, "retry");
        PressAfter(50, 'r');
        EXPECT_EQ(ShowRetryFailBox("RESOURCE\\icons640.ico", ""), 'r');
    });
    ExpectNoTrace("message", [&] {
        keep_after(20, "message");
        PressAfter(50, ' ');
        EXPECT_EQ(ShowFlightMessageBox("Not enough memory"), ' ');
    });
    ExpectNoTrace("long", [&] {
        // Letters drawn outside of the box would stay when it goes, and the comparison would find
        // them.
        PressAfter(50, ' ');
        ShowFlightMessageBox(std::string(200, 'M'));  // wider than the box
    });
    ExpectNoTrace("wait", [&] {
        // This box does not wait for a key. It stays until CloseWaitBox, so Keep can be called
        // directly.
        OpenWaitBox();
        ShowWaitBoxText(WaitBoxLine::Heading, "Waiting for Issa Corker", 52);
        ShowWaitBoxText(WaitBoxLine::Status, "Leaving the game in 12.5 seconds", 52);
        Keep("wait");
        CloseWaitBox();
    });
}

// Three sizes, each with one and with two bytes per pixel.
INSTANTIATE_TEST_SUITE_P(
    EveryScreen, Boxes,
    testing::Values(Screen{{320, 240, 1}, 320, 240}, Screen{{512, 384, 1}, 480, 360},
                    Screen{{640, 480, 1}, 640, 480}, Screen{{320, 240, 2}, 320, 240},
                    Screen{{512, 384, 2}, 480, 360}, Screen{{640, 480, 2}, 640, 480}));

}  // namespace
