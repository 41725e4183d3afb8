#include "platform/joystick.h"

#include <SDL.h>
#include <algorithm>
#include <bit>
#include <cstdlib>
#include <fcntl.h>
#include <linux/input.h>
#include <memory>
#include <string_view>
#include <sys/ioctl.h>
#include <unistd.h>
#include <vector>

#include "platform/mouse_stick.h"

namespace platform {
namespace {

struct CloseStick {
    void operator()(SDL_Joystick* stick) const
    {
        if (SDL_WasInit(SDL_INIT_JOYSTICK)) SDL_JoystickClose(stick);
    }
};
struct Stick {
    std::unique_ptr<SDL_Joystick, CloseStick> device;
    int throttle_axis;  // equals the number of axes when there is no throttle
};

bool only_scripted = false;
bool mouse_flies = false;
int known_devices = 0;  // how many there were when the sticks were looked for

bool IsMouseChosen()
{
    const char* choice = std::getenv("DRAVOLIS_STICK");
    return choice && std::string_view(choice) == "mouse";
}

// The throttle is the axis Z, or the slider (ABS_THROTTLE) where a stick has no Z. A gamepad has no
// throttle: all its axes spring back.
int FindThrottleAxis(SDL_Joystick* device)
{
    constexpr int kPadMaker = 0x0079;  // of gamepads that SDL takes for joysticks
    const int none = SDL_JoystickNumAxes(device);
    if (SDL_JoystickGetType(device) == SDL_JOYSTICK_TYPE_GAMECONTROLLER ||
        SDL_JoystickGetVendor(device) == kPadMaker)
        return none;
    unsigned long axes = 1 << ABS_X | 1 << ABS_Y | 1 << ABS_Z;  // of a scripted stick
    if (const char* path = SDL_JoystickPath(device)) {
        const int file = open(path, O_RDONLY | O_CLOEXEC);
        ioctl(file, EVIOCGBIT(EV_ABS, sizeof axes), &axes);
        close(file);
    }
    // SDL numbers the axes in the order of their codes.
    for (const int code : {ABS_Z, ABS_THROTTLE})
        if (axes >> code & 1) return std::popcount(axes & ((1ul << code) - 1));
    return none;
}

std::vector<Stick> OpenSticks()
{
    std::vector<Stick> sticks;
    // Without the hint all axes rest while the window has no focus, and a scripted one never has.
    SDL_SetHint(SDL_HINT_JOYSTICK_ALLOW_BACKGROUND_EVENTS, "1");
    if (!SDL_WasInit(SDL_INIT_JOYSTICK) && SDL_InitSubSystem(SDL_INIT_JOYSTICK) != 0) return sticks;
    SDL_JoystickUpdate();  // notices what was plugged in or out
    known_devices = SDL_NumJoysticks();
    if (IsMouseChosen()) return sticks;
    for (int i = 0; i < known_devices; ++i) {
        if (only_scripted && !SDL_JoystickIsVirtual(i)) continue;
        std::unique_ptr<SDL_Joystick, CloseStick> device(SDL_JoystickOpen(i));
        // Some keyboards, sensors and pedals call themselves joysticks.
        if (!device || SDL_JoystickNumAxes(device.get()) < 2 ||
            SDL_JoystickNumButtons(device.get()) == 0)
            continue;
        const int throttle_axis = FindThrottleAxis(device.get());
        sticks.push_back({std::move(device), throttle_axis});
    }
    // A throttle that stands beside its stick may have been found first.
    std::ranges::stable_partition(sticks, [](const Stick& stick) {
        return SDL_JoystickGetType(stick.device.get()) == SDL_JOYSTICK_TYPE_FLIGHT_STICK;
    });
    return sticks;
}

std::optional<std::vector<Stick>> known_sticks;

std::vector<Stick>& GetSticks()
{
    if (!known_sticks) known_sticks = OpenSticks();
    return *known_sticks;
}

SDL_Joystick* FindStick(int id)
{
    const auto& sticks = GetSticks();
    return id >= 0 && id < static_cast<int>(sticks.size())
               ? sticks[static_cast<std::size_t>(id)].device.get()
               : nullptr;
}

bool IsMouse(int id)
{
    return id == 0 && GetSticks().empty();
}

std::uint32_t ReadAxis(SDL_Joystick* stick, int axis)
{
    if (axis >= SDL_JoystickNumAxes(stick)) return kAxisCentre;
    return static_cast<std::uint32_t>(SDL_JoystickGetAxis(stick, axis) + kAxisCentre);
}

std::uint32_t ReadButtons(SDL_Joystick* stick)
{
    std::uint32_t buttons = 0;
    for (int i = 0; i < SDL_JoystickNumButtons(stick) && i < 32; ++i)
        buttons |= static_cast<std::uint32_t>(SDL_JoystickGetButton(stick, i)) << i;
    return buttons;
}

std::uint32_t ReadHat(SDL_Joystick* stick)
{
    if (SDL_JoystickNumHats(stick) == 0) return kHatCentred;
    switch (SDL_JoystickGetHat(stick, 0)) {
        case SDL_HAT_UP:
            return 0;
        case SDL_HAT_RIGHTUP:
            return 4500;
        case SDL_HAT_RIGHT:
            return 9000;
        case SDL_HAT_RIGHTDOWN:
            return 13500;
        case SDL_HAT_DOWN:
            return 18000;
        case SDL_HAT_LEFTDOWN:
            return 22500;
        case SDL_HAT_LEFT:
            return 27000;
        case SDL_HAT_LEFTUP:
            return 31500;
        default:
            return kHatCentred;
    }
}

}  // namespace

int FindJoysticks()
{
    known_sticks = OpenSticks();
    SwitchMouseStick(mouse_flies && IsMouse(0));
    return GetSticks().empty() ? 1 : static_cast<int>(GetSticks().size());
}

std::optional<JoystickInfo> GetJoystickInfo(int id)
{
    if (IsMouse(id)) return kMouseStick;
    SDL_Joystick* stick = FindStick(id);
    if (!stick) return {};
    return JoystickInfo{SDL_JoystickNumButtons(stick), SDL_JoystickNumHats(stick) > 0};
}

std::optional<JoystickState> ReadJoystick(int id)
{
    SDL_Joystick* stick = FindStick(id);  // the first call also counts the devices
    if (SDL_NumJoysticks() != known_devices) return {};
    if (IsMouse(id)) return ReadMouseStick();
    if (!stick) return {};
    SDL_JoystickUpdate();
    if (!SDL_JoystickGetAttached(stick)) return {};
    const int throttle_axis = GetSticks()[static_cast<std::size_t>(id)].throttle_axis;
    return JoystickState{ReadAxis(stick, 0), ReadAxis(stick, 1), ReadAxis(stick, throttle_axis),
                         ReadButtons(stick), ReadHat(stick)};
}

void FlyWithMouse(bool on)
{
    mouse_flies = on;
    FindJoysticks();  // the last one may have been pulled out meanwhile
}

void IgnoreAttachedJoysticks()
{
    only_scripted = true;
}

}  // namespace platform
