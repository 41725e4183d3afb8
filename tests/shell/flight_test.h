// The flight engine for tests: on a window that nobody sees, with the game's data, and with time
// that moves only while it waits.
#pragma once

#include <cstdlib>
#include <functional>
#include <gtest/gtest.h>
#include <map>
#include <string>
#include <vector>

#include "frontend/ui/front_shell.h"
#include "frontend/ui/front_state.h"
#include "platform/clock.h"
#include "platform/sound.h"
#include "render/flight_display.h"
#include "support/built_data.h"
#include "support/screen_picture.h"
#include "support/scripted_devices.h"

// The constructor installs window hooks and a clock callback that capture this object, starts the
// front end and plugs in keyboard and mouse. A test then schedules events with After or PressAfter
// and reads shown and messages. The destructor must undo all of it before the members go.
class FlightTest : public testing::Test {
protected:
    FlightTest()
    {
        // SDL reads this variable when video starts, so it has to be set before
        // InitFrontWindowAndVideo.
        setenv("SDL_VIDEODRIVER", "dummy", 1);
        platform::SetSoundOutput(platform::SoundDevice::Output::None);
        platform::GetWindowHooks() = {
            [this](const std::uint16_t* pixels, int width, int height) {
                shown = {width, height, {pixels, pixels + std::ptrdiff_t{width} * height}};
                if (on_frame) on_frame();
            },
            [this](const std::string& text) { messages.push_back(text); },
            [this](const std::string& text) {
                messages.push_back(text);
                return on_retry && on_retry();
            }};
        platform::UseManualClock([this](std::uint32_t now) {
            // An event runs only when the callback is given exactly its millisecond. It leaves the
            // map before it runs, so it may itself schedule others.
            const auto due = events_.extract(now);
            if (due) due.mapped()();
        });
        front = {};
        InitFrontWindowAndVideo(false, PixelFormat::Rgb565);
        devices_ = std::make_unique<ScriptedDevices>(false);
        messages.clear();
    }
    ~FlightTest() override
    {
        // The test body has ended, and on_frame may still refer to its locals, so pictures shown
        // during the shutdown must not reach it.
        platform::GetWindowHooks().on_present = [](const std::uint16_t*, int, int) {};
        CloseFlightDisplay();
        ShutdownFrontEnd();
        platform::GetWindowHooks() = {};
        platform::UseSystemClock();
    }

    void After(std::uint32_t milliseconds, std::function<void()> event)
    {
        // One event fits in each millisecond: a second one for the same time replaces the first.
        events_[platform::NowMs() + milliseconds] = std::move(event);
    }
    void PressAfter(std::uint32_t milliseconds, char key)
    {
        After(milliseconds, [this, key] {
            devices_->PressKey(*FindKeyStroke(key));
            devices_->ReleaseKey(*FindKeyStroke(key));
        });
    }

    void CloseWindow() { devices_->CloseWindow(); }
    ScriptedDevices& Devices() { return *devices_; }
    void PlugStick(bool attached)
    {
        // The old devices must be gone before the new ones are made, so references from Devices()
        // end here.
        devices_.reset();
        devices_ = std::make_unique<ScriptedDevices>(attached);
    }

    ScreenPicture shown;  // the last frame
    std::function<void()> on_frame;
    std::vector<std::string> messages;  // of the system's boxes
    std::function<bool()> on_retry;     // the answer when one asks

    BuiltDataHome home;

private:
    std::map<std::uint32_t, std::function<void()>> events_;
    std::unique_ptr<ScriptedDevices> devices_;
};
