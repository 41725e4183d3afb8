/*
 * Keeps the wishes noted during a step as one bit each and serves them later, when the frame loop
 * calls ServeWishes. Noting a wish twice before then serves it once. Pausing and counting the
 * course bonus hold up the caller with loops of their own; the others do their work and return.
 */
#include "shell/wishes.h"

#include <bitset>
#include <iostream>

#include "base/palette.h"
#include "cockpit/cockpit.h"
#include "cockpit/instruments/course.h"
#include "cockpit/messages/messages.h"
#include "platform/clock.h"
#include "platform/mouse_stick.h"
#include "player/controls.h"
#include "profile/engine_options.h"
#include "render/flight_display.h"
#include "shell/flight_window.h"
#include "shell/frame_loop.h"
#include "shell/frame_render.h"
#include "sound/flight_sound.h"
#include "world/message_numbers.h"
#include "world/mission/training_course.h"
#include "world/reports.h"
#include "world/sound_numbers.h"
#include "world/world.h"

namespace {

std::bitset<32> wishes;

void Click()
{
    PlaySoundEffect(kSoundClick, kInCockpit, local_flight.player);
}

void Say(int message, const MessageArguments& arguments = {})
{
    ShowFlightMessage(message, local_flight.player, arguments);
}

void TakeScreenshot()
{
    Click();
    if (!SaveFlightScreenshot()) std::cerr << "Dravolis: cannot write the screenshot\n";
}

// Only an 8-bit display can change its brightness in flight.
void ChangeBrightness()
{
    if (flight_display.mode.bytes_per_pixel != 1) return;
    brightness_factor += kBrightnessStep;
    // Past the highest level it goes round to the plain one, which the message counts as level 1.
    if (brightness_factor > kHighestBrightness) brightness_factor = kPlainBrightness;
    ApplyPalette();
    Say(kMessageBrightness,
        {static_cast<int>((brightness_factor - kPlainBrightness) / kBrightnessStep) + 1});
    Click();
}

void SetNextDetailPreset()
{
    constexpr struct {
        int star_density_divisor;
        bool backdrop, space_dust;
    } kPresets[] = {{2, false, false}, {1, false, false}, {1, false, true}, {1, true, true}};
    // Goes round the four rows: 0, 1, 2, 3, then 0 again. The messages must be numbered in the
    // same order as the rows.
    engine_options.detail_preset =
        (engine_options.detail_preset + 1) % static_cast<int>(std::size(kPresets));
    const auto& preset = kPresets[engine_options.detail_preset];
    engine_options.star_density_divisor = preset.star_density_divisor;
    engine_options.backdrop_on = preset.backdrop;
    local_flight.space_dust_on = preset.space_dust;
    Say(kMessageDetailPreset + engine_options.detail_preset);
    Click();
}

void SwitchMessageLog()
{
    message_log_on = !message_log_on;
    if (!message_log_on) WriteMessageLog();
    Say(message_log_on ? kMessageLogBegins : kMessageLogEnds);
}

// Lasts until any key, button or movement of the throttle while the window has the focus.
void Pause()
{
    AdvanceClock();
    Say(kMessagePaused);
    // Drawn after the message is posted, because the loop below draws nothing. The click comes
    // after all sounds are stopped, or it would be stopped with them, and is flushed here since
    // the loop does not flush either.
    RenderAllViews();
    StopAllSlotSounds();
    Click();
    FlushSoundQueue();
    platform::ReleasePointer(true);
    // Input is polled before the focus is checked, so a key that arrives without focus is used up
    // and does not end the pause.
    while (!IsWindowClosed() && (PollFlightInput().key == 0 || !HasWindowFocus())) {
        ServiceMessages();
        platform::SleepMs(kTickMs);
    }
    platform::ReleasePointer(false);
    DiscardTime();
    Say(kMessageResumed);
}

// Shows how the seconds that were left of the lap become points: they run down while bonus and
// score grow to what they are.
void CountCourseBonus()
{
    constexpr int kTicksPerCount = 4, kPointsPerSound = 100;
    MissionState& mission = world.mission;
    const int seconds = mission.lap_bonus / kLapPointsPerSecond;
    // The score already holds the bonus, so it is taken out and paid back second by second. With 3
    // seconds left, the frames show 2, 1 and 0 seconds beside 1, 2 and 3 times
    // kLapPointsPerSecond.
    mission.course_score -= mission.lap_bonus;
    AdvanceClock();
    for (int counted = 1; counted <= seconds; ++counted) {
        const int bonus = counted * kLapPointsPerSecond;
        mission.course_score += kLapPointsPerSecond;
        if (mission.course_score % kPointsPerSound == 0)
            PlaySoundEffect(kSoundDone, kInCockpit, local_flight.player);
        FlushSoundQueue();
        ShowFrame([&] { DrawCourseClock(seconds - counted, bonus); });
        platform::SleepMs(kTicksPerCount * kTickMs);
    }
    DiscardTime();
}

void Serve(FlightWish wish)
{
    switch (wish) {
        case FlightWish::Screenshot:
            return TakeScreenshot();
        case FlightWish::Brightness:
            return ChangeBrightness();
        case FlightWish::PauseBox:
            return Pause();
        case FlightWish::MessageLog:
            return SwitchMessageLog();
        case FlightWish::FullMessageLog:
            return WriteFullMessageLog();
        case FlightWish::DetailPreset:
            return SetNextDetailPreset();
        case FlightWish::SkipOddLines:
            engine_options.skip_odd_lines = !engine_options.skip_odd_lines;
            return;
        case FlightWish::CourseBonus:
            return CountCourseBonus();
    }
}

}  // namespace

void WishFor(FlightWish wish)
{
    wishes.set(static_cast<std::size_t>(wish));
}

void ServeWishes()
{
    for (std::size_t wish = 0; wishes.any() && wish < wishes.size(); ++wish) {
        if (!wishes[wish]) continue;
        // Cleared before serving, so that the same wish noted meanwhile is kept for the next call.
        // One with a higher number is still served in this pass.
        wishes.reset(wish);
        Serve(static_cast<FlightWish>(wish));
    }
}
