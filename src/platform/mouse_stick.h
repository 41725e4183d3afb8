// The mouse as a joystick: movement deflects the stick, which eases back to the centre. So the
// farther the hand moves, the farther the craft turns. The wheel is the throttle.
#pragma once

#include "platform/joystick.h"

namespace platform {

// Counts more buttons than a mouse has: so the settings have an action for each button of a
// joystick that is attached later.
inline constexpr JoystickInfo kMouseStick{10, false};

// Each change centres the stick and releases its buttons.
void SwitchMouseStick(bool on);
JoystickState ReadMouseStick();

// While the flight stands still the pointer shows and may leave the window. Buttons and wheel still
// count.
void ReleasePointer(bool released);

// Puts the wheel at the notch nearest to this position (0 to 65535, 0 is full), and returns that
// notch's position. Returns nothing when the mouse is no stick now, or when the wheel has turned
// since the last reading.
std::optional<std::uint32_t> SetMouseThrottle(int position);

}  // namespace platform
