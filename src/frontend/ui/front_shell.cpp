/*
 * Runs the menus from the command line to the saved pilot. RunFrontEnd picks the first screen, and
 * RunFrontShell clears `front`, puts that screen in level 0, sets up the display and enters the
 * main loop. There WaitForNextFrame handles events and paces the frames, RunOneFrame draws, and
 * FinishFrame moves fade, clicks and music on. The loop ends when the first screen leaves or
 * `front.closing` is set; an exception ends it too, but saving and shutdown still follow.
 */
#include "frontend/ui/front_shell.h"

#include <exception>
#include <filesystem>
#include <iostream>

#include "base/text_table.h"
#include "frontend/ui/front_display.h"
#include "frontend/ui/front_input.h"
#include "frontend/ui/front_music.h"
#include "frontend/ui/front_sound.h"
#include "frontend/ui/front_state.h"
#include "frontend/ui/launch_options.h"
#include "frontend/ui/movie_player.h"
#include "frontend/ui/screen_list.h"
#include "net/lobby_session.h"
#include "platform/clock.h"
#include "platform/files.h"
#include "platform/instance.h"
#include "profile/pilot_files.h"
#include "profile/settings.h"

namespace {

// Whole division gives 41 ms, so frames come slightly faster than 24 a second.
constexpr std::uint32_t kFramePeriod = 1000 / kFramesPerSecond,
                        kJoystickPeriod = 100;  // milliseconds
constexpr std::uint8_t kScanCodeO = 0x18;

// Lies outside `front`, so clearing that does not disturb the sequence.
std::uint32_t random_state;

void PollJoysticksWhenDue(std::uint32_t now)
{
    if (now - front.last_joystick_poll < kJoystickPeriod) return;
    front.last_joystick_poll = now;
    PollFrontJoysticks();
}

FirstScreen ChooseFirstScreen()
{
    const LaunchOptions& options = launch_options;
    if (options.skip_intro || options.is_host || options.is_client)
        return {RunHomeScreen, LeaveHomeScreen, InitFrontEnd};
    return {.frame = RunOpeningScreen, .init = InitOpeningScreen};
}

// Returns the same text for every way of writing the folder, whether it exists yet or not.
std::string GetPlayersFolder()
{
    const std::filesystem::path& named = platform::GetDataRoots().writable;
    std::error_code error;
    const std::filesystem::path root =
        std::filesystem::weakly_canonical(std::filesystem::absolute(named, error), error);
    if (root.empty()) return named;  // the fault is reported when the folder is read
    // A path that ends in a separator has no file name: "/games/players/" becomes
    // "/games/players", the same text as without the separator.
    return root.has_filename() ? root : root.parent_path();
}

void FrontMainLoop()
{
    // Clearing `front` left both times at 0; from here the first frame waits a full period.
    front.last_present = front.last_joystick_poll = GetFrontTicks();
    while (WaitForNextFrame()) {
        // True means that the screen has left, and only then does the music fade out. When the
        // window closes, the loop just ends and ShutdownFrontEnd stops the music.
        if (RunOneFrame(QueuedPopup::Opens)) {
            FadeOutMenuMusic();
            return;
        }
        FinishFrame();
    }
}

}  // namespace

int RunFrontEnd(std::span<const std::string> arguments)
{
    launch_options = ReadLaunchOptions(arguments);
    if (!platform::BeginInstance("Dravolis " + GetPlayersFolder())) return 0;
    const int status = RunFrontShell(ChooseFirstScreen());
    // The instance lasts until RunFrontShell has saved the pilot and the settings.
    platform::EndInstance();
    return status;
}

int RunFrontShell(const FirstScreen& first, int bits_per_pixel)
{
    front = {};
    SeedFrontRand(platform::GetClockSeed());
    front.screens.levels[0].frame = first.frame;
    front.screens.levels[0].leave = first.leave;
    int status = 0;
    try {
        InitFrontWindowAndVideo(!launch_options.windowed,
                                bits_per_pixel == 8 ? PixelFormat::Indexed : PixelFormat::Rgb565);
        if (first.init) first.init();
        FrontMainLoop();
    } catch (const std::exception& error) {
        std::cerr << "Dravolis: " << error.what() << '\n';
        status = 1;
    }
    // Without a pilot the settings may not have been read yet, and must not replace the player's.
    if (SavePilot()) WriteConfig();
    ShutdownFrontEnd();
    return status;
}

void ShutdownFrontEnd()
{
    CloseLobbySessionNoHandshake();
    ShutdownFrontSound();
    CloseMenuMusic();
    FreeFrontTexts();
    // This comes last, because the calls above still use the music and sounds in `front`. It also
    // resets `closing`.
    front = {};
}

void CloseFrontEnd()
{
    front.closing = true;
}

bool IsFrontEndClosing()
{
    return front.closing;
}

std::uint32_t GetFrontTicks()
{
    return platform::NowMs();
}

void SeedFrontRand(std::uint32_t seed)
{
    random_state = seed;
}

// The product wraps at 32 bits, and the shift keeps the top 15, since the low bits of such a
// generator repeat quickly. A state of 0 becomes 1013904223 and returns 7735.
int FrontRand()
{
    random_state = random_state * 1664525 + 1013904223;
    return static_cast<int>(random_state >> 17);
}

// ---- A frame, of screens and popups alike

bool WaitForNextFrame()
{
    platform::Window& window = GetMainWindow();
    for (;;) {
        while (const auto event = window.Poll()) HandleFrontEvent(*event);
        if (front.closing) return false;

        const std::uint32_t now = GetFrontTicks(), passed = now - front.last_present;
        if (window.Active()) PollJoysticksWhenDue(now);
        // The other players of a game go on while this one looks at another window.
        if (passed >= kFramePeriod && (window.Active() || IsLobbySessionOpen())) {
            // Counting from now, not from when the frame was due, means that a late frame is not
            // made up for by a burst.
            front.last_present = now;
            PresentFrontFrame();
            return true;
        }
        // After 15 ms it sleeps the other 26. An inactive window can be long past its period,
        // where the subtraction would wrap, so it sleeps a whole period instead.
        platform::SleepMs(passed < kFramePeriod ? kFramePeriod - passed : kFramePeriod);
    }
}

void FinishFrame()
{
    AdvanceFade();
    // Events come in during WaitForNextFrame, so clicks cleared here have been seen by one frame.
    ClearClicks();
    RunMenuMusic();
}

void HandleFrontEvent(const platform::Event& event)
{
    using enum platform::EventKind;
    switch (event.kind) {
        case Close:
            CloseFrontEnd();
            break;
        case Activate:
            ResumeMenuMusicLater();
            break;
        case Deactivate:
            PauseMenuMusic();
            break;
        case Expose:
            ShowCanvas();
            break;
        case KeyUp:
            // Releases of keys stop here and do not reach RecordInput.
            if (event.code == kScanCodeO && event.alt) SaveFrontScreenshot();
            break;
        default:
            RecordInput(event);
    }
}
