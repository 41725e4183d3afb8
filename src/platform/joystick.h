// Joysticks by number. Where none is attached, or with DRAVOLIS_STICK=mouse, joystick 0 is the
// mouse: centred and released until a flight switches it on.
#pragma once

#include <cstdint>
#include <optional>

namespace platform {

inline constexpr int kAxisCentre = 32768;
inline constexpr std::uint32_t kHatCentred = 0xFFFF, kHatQuarter = 9000;

struct JoystickState {
    std::uint32_t x, y, z;  // 0 to 65535; forward, left and full throttle are 0
    std::uint32_t buttons;
    std::uint32_t hat;  // hundredths of a degree clockwise from forward, or kHatCentred
};

struct JoystickInfo {
    int buttons;
    bool hat;
};

// Looks for attached joysticks anew, and returns how many there are. Their ids count from 0.
int FindJoysticks();
std::optional<JoystickInfo> GetJoystickInfo(int id);
std::optional<JoystickState> ReadJoystick(int id);  // nothing once other joysticks are attached

// The mouse as joystick 0 moves only while this is on, and the pointer then stays in the window.
void FlyWithMouse(bool on);

// Hides the player's own joysticks from a scripted run, which then sees only those that it made.
void IgnoreAttachedJoysticks();

}  // namespace platform
