#include "platform/mouse_stick.h"

#include <SDL.h>
#include <algorithm>
#include <cmath>

#include "platform/clock.h"

namespace platform {
namespace {

constexpr int kNotch = 65536 / 16;      // of the throttle, for each notch of the wheel
constexpr float kFullDeflection = 400;  // mouse steps from the centre to the end
constexpr float kEaseMs = 300;          // in this time the stick loses two thirds of its deflection
constexpr float kRest = 0.01f;          // a smaller deflection is none

// The flight (player/controls.cpp) ignores a tenth of the way from the centre to each end. The
// smallest movement gets past it.
constexpr float kDeadZone = 0.1f;

struct MouseStick {
    bool on = false;
    float x = 0, y = 0;  // -1 to 1
    int throttle = kAxisCentre;
    bool wheel_turned = false;            // since the last reading
    std::uint32_t held = 0, clicked = 0;  // clicked: pressed since the last reading
    std::uint32_t eased_at = 0;
};
MouseStick stick;
bool pointer_released = false;

void Ease()
{
    const std::uint32_t now = NowMs();
    const float left = std::exp(-static_cast<float>(now - stick.eased_at) / kEaseMs);
    stick.x *= left;
    stick.y *= left;
    stick.eased_at = now;
}

std::uint32_t GetButtonBit(int system_button)
{
    switch (system_button) {
        case SDL_BUTTON_LEFT:
            return 1;
        case SDL_BUTTON_RIGHT:
            return 2;
        case SDL_BUTTON_MIDDLE:
            return 4;
        case SDL_BUTTON_X1:
            return 8;
        case SDL_BUTTON_X2:
            return 16;
        default:
            return 0;
    }
}

int WatchMouse(void*, SDL_Event* event)
{
    switch (event->type) {
        case SDL_MOUSEMOTION: {
            Ease();
            auto deflect = [](float from, int steps) {
                return std::clamp(from + static_cast<float>(steps) / kFullDeflection, -1.f, 1.f);
            };
            stick.x = deflect(stick.x, event->motion.xrel);
            stick.y = deflect(stick.y, event->motion.yrel);
            break;
        }
        case SDL_MOUSEBUTTONDOWN:
            stick.held |= GetButtonBit(event->button.button);
            stick.clicked |= GetButtonBit(event->button.button);
            break;
        case SDL_MOUSEBUTTONUP:
            stick.held &= ~GetButtonBit(event->button.button);
            break;
        case SDL_MOUSEWHEEL: {
            // On SDL 3 whole notches may stand in preciseY alone.
            const int notches =
                event->wheel.y ? event->wheel.y : static_cast<int>(event->wheel.preciseY);
            stick.throttle = std::clamp(stick.throttle - notches * kNotch, 0, 65535);
            stick.wheel_turned = true;
            break;
        }
        default:
            break;
    }
    return 0;
}

std::uint32_t ToAxis(float deflection)
{
    if (std::abs(deflection) < kRest) return kAxisCentre;
    const float way = kDeadZone + std::abs(deflection) * (1 - kDeadZone);
    return static_cast<std::uint32_t>(kAxisCentre +
                                      std::copysign(way, deflection) * (kAxisCentre - 1));
}

}  // namespace

void SwitchMouseStick(bool on)
{
    if (on == stick.on) return;
    stick = {};
    stick.on = on;
    stick.eased_at = NowMs();
    if (on)
        SDL_AddEventWatch(WatchMouse, nullptr);
    else
        SDL_DelEventWatch(WatchMouse, nullptr);
    if (SDL_WasInit(SDL_INIT_VIDEO))
        SDL_SetRelativeMouseMode(on && !pointer_released ? SDL_TRUE : SDL_FALSE);
}

void ReleasePointer(bool released)
{
    pointer_released = released;  // also for the mouse that takes over from a joystick meanwhile
    SDL_ShowCursor(released ? SDL_ENABLE : SDL_DISABLE);
    if (stick.on) SDL_SetRelativeMouseMode(released ? SDL_FALSE : SDL_TRUE);
    stick.x = stick.y = 0;
}

std::optional<std::uint32_t> SetMouseThrottle(int position)
{
    if (!stick.on || stick.wheel_turned) return {};
    stick.throttle = std::min((position + kNotch / 2) / kNotch * kNotch, 65535);
    return static_cast<std::uint32_t>(stick.throttle);
}

JoystickState ReadMouseStick()
{
    if (stick.on) Ease();
    const std::uint32_t buttons = stick.held | stick.clicked;
    stick.clicked = 0;
    stick.wheel_turned = false;
    return {ToAxis(stick.x), ToAxis(stick.y), static_cast<std::uint32_t>(stick.throttle), buttons,
            kHatCentred};
}

}  // namespace platform
