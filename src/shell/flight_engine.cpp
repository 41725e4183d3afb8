#include "shell/flight_engine.h"

#include <algorithm>
#include <iostream>
#include <vector>

#include "base/palette.h"
#include "frontend/ui/front_display.h"
#include "net/player_table.h"
#include "platform/joystick.h"
#include "player/keys.h"
#include "profile/engine_options.h"
#include "profile/launch_line.h"
#include "profile/settings.h"
#include "render/draw_target.h"
#include "render/flight_display.h"
#include "render/hardware/hardware.h"
#include "shell/flight_session.h"
#include "sound/flight_sound.h"
#include "world/world.h"

namespace {

// Gives back at the end of its scope what the flight has taken over from the menus.
template <void (*Release)()>
class Lent {
public:
    Lent() = default;
    ~Lent() { Release(); }
    Lent(const Lent&) = delete;
    Lent& operator=(const Lent&) = delete;
};

NetworkStart MakeNetworkStart(const LaunchCommandLine& launch)
{
    return {launch.launch_text, launch.pilot_name, launch.host, launch.player_count,
            launch.in_progress};
}

// The sizes of the screen and of the view, by the settings screenres and windowsize.
struct ScreenSize {
    int width, height;
};
constexpr ScreenSize kScreens[] = {{320, 240}, {512, 384}, {640, 480}};
constexpr ScreenSize kViews[] = {{320, 240}, {480, 360}, {640, 480}};

// Opens the screen that comes nearest to the profile, and writes back into the profile what it got.
bool InitDisplay(GraphicsProfile& profile)
{
    std::vector<DisplayMode> offered;  // A window can show all sizes.
    for (const int bytes_per_pixel : {1, 2})
        for (const ScreenSize& size : kScreens)
            offered.push_back({size.width, size.height, bytes_per_pixel});
    const auto [width, height] = kScreens[profile.screenres];
    flight_display = {};
    const DisplayMode asked{width, height, profile.bpp || profile.use_3d_hardware ? 2 : 1};
    flight_display.asked_hardware_3d = profile.use_3d_hardware;
    const auto mode = ChooseDisplayMode(asked, offered);
    if (!mode) return false;

    flight_display.mode = *mode;
    profile.screenres = static_cast<std::uint8_t>(
        std::ranges::find(kScreens, mode->width, &ScreenSize::width) - kScreens);
    profile.bpp = mode->bytes_per_pixel == 2;

    // The view never reaches beyond the screen.
    const auto view = kViews[std::min(profile.windowsize, profile.screenres)];
    flight_display.view_width = view.width;
    flight_display.view_height = view.height;
    OpenFlightDisplay(GetMainWindow());
    flight_display.hardware_3d = profile.use_3d_hardware && mode->bytes_per_pixel == 2 &&
                                 StartHardware3D(GetFlightTarget(FlightBuffer::Back));
    profile.use_3d_hardware = flight_display.hardware_3d;
    return true;
}

void ReleaseMouse()
{
    platform::FlyWithMouse(false);
}

// Tells the player that the flight cannot start. What it has taken over goes back as the caller
// returns.
bool RefuseFlight(std::string_view reason)
{
    std::cerr << "Dravolis: the flight cannot start: " << reason << '\n';
    ShowWarningBox("Game could not start");
    return false;
}

}  // namespace

bool RunFlightEngine(std::string_view launch_line)
{
    const auto launch = ReadLaunchLine(launch_line);
    if (!launch) return false;
    ReadConfigAgain();

    const Lent<GiveBackNetwork> network;
    if (!TakeOverNetwork(MakeNetworkStart(*launch))) return false;
    GraphicsProfile& profile = settings.GetGraphics(GetNetPlayerCount());
    engine_options = MakeEngineOptions(*launch, profile);
    local_flight.space_dust_on = profile.debris;
    brightness_factor =
        std::min(kPlainBrightness + profile.brightness * kBrightnessStep, kHighestBrightness);

    const Lent<CloseFlightDisplay> display;
    if (!InitDisplay(profile)) return RefuseFlight("no size of the screen suits");
    const Lent<ShutdownKeyboardInput> keyboard;
    InitKeyboardInput(GetMainWindow());
    const Lent<ReleaseMouse> mouse;
    platform::FlyWithMouse(true);
    const Lent<ShutdownSound> sound;
    InitSound();
    return RunFlightSession(launch->mission);
}
