// The front end's framework for tests: a display that nobody sees, and time that moves only while a
// popup waits.
#pragma once

#include <cstdlib>
#include <gtest/gtest.h>
#include <map>
#include <string_view>

#include "frontend/ui/draw_target.h"
#include "frontend/ui/front_input.h"
#include "frontend/ui/front_shell.h"
#include "platform/clock.h"
#include "platform/sound.h"

// Gives each test a fresh front end with a dummy display, no sound and a manual clock. Input goes
// straight to HandleFrontEvent, either at once through Type and the button methods or later
// through After. A test that runs into a waiting popup must plan its keys with After beforehand,
// because the popup holds the call until it closes.
class FrontTest : public testing::Test {
protected:
    explicit FrontTest(PixelFormat format = PixelFormat::Rgb565)
    {
        // SDL reads this variable when its video starts, so it must be set before the window is
        // made.
        setenv("SDL_VIDEODRIVER", "dummy", 1);
        platform::SetSoundOutput(platform::SoundDevice::Output::None);
        // Whenever the clock moves, the events that are due go out, earliest first. At 1000 those
        // planned for 400 and 1000 are sent, and one for 1001 stays. An event is erased after it
        // was handled; a multimap keeps the position valid even if the handling adds another.
        platform::UseManualClock([this](std::uint32_t now) {
            for (auto at = script_.begin(); at != script_.end() && at->first <= now;
                 at = script_.erase(at))
                HandleFrontEvent(at->second);
        });
        // The global state outlives a test, so it is emptied before the window is made.
        front = {};
        InitFrontWindowAndVideo(false, format);
    }
    ~FrontTest() override
    {
        ShutdownFrontEnd();
        // The manual clock's callback uses script_ through this, so the system clock must be back
        // before the members are destroyed.
        platform::UseSystemClock();
    }

    static void Type(std::string_view text)
    {
        for (char key : text) HandleFrontEvent(MakeKey(key));
    }
    static void PressButton(ScreenPoint at)
    {
        SetFrontMousePos(at);
        HandleFrontEvent({.kind = platform::EventKind::ButtonDown});
    }
    static void ReleaseButton() { HandleFrontEvent({.kind = platform::EventKind::ButtonUp}); }

    // Sends an event after `delay` milliseconds, while a popup waits.
    void After(std::uint32_t delay, platform::Event event)
    {
        // The key is the absolute time: a delay of 1000 asked for at 200 gives 1200. Events for
        // the same time keep the order in which they were added.
        script_.emplace(platform::NowMs() + delay, event);
    }
    static platform::Event MakeKey(int key)
    {
        return {.kind = platform::EventKind::Char, .code = static_cast<std::uint8_t>(key)};
    }

    static FrontColor GetPixel(int x, int y)
    {
        // The row is read in the pixel type of the display, so this works for whatever format the
        // constructor was given.
        return WithPixelType(
            [&]<class Pixel>(Pixel) { return FrontColor{GetDrawRow<Pixel>(y)[x]}; });
    }

private:
    std::multimap<std::uint32_t, platform::Event> script_;
};
