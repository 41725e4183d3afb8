// The mouse as a joystick: movement deflects the stick, which eases back to the centre, so a turn
// is as long as the way of the hand. The wheel is the throttle.
#pragma once

#include "platform/joystick.h"

namespace platform {

inline constexpr JoystickInfo kMouseStick{5, false};

void SwitchMouseStick(bool on);  // centred and released at each change
JoystickState ReadMouseStick();

}  // namespace platform
