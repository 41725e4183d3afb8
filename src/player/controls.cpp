#include "player/controls.h"

#include <algorithm>
#include <array>
#include <cstdlib>

#include "platform/joystick.h"
#include "platform/mouse_stick.h"
#include "player/keys.h"
#include "profile/settings.h"
#include "world/rollback/timed_inputs.h"
#include "world/world.h"

FlightControls flight_controls;

namespace {

InputSampler sampler;
std::array<std::uint8_t, 256> own_presses{};  // of each key, that no server frame has brought back

// Scales a position of 0 to 65535 to -127 to 127, with a dead zone of a tenth in the middle.
int ScaleAxis(std::uint32_t position)
{
    constexpr int kRange = 65535, kCentre = kRange / 2, kDeadZone = kRange / 20;
    const int offset = static_cast<int>(position) - kCentre;
    return std::abs(offset) > kDeadZone ? offset * 255 / kRange : 0;
}

// Returns what a button sends when it is let go: one that made the player look aside makes him look
// ahead again.
std::uint8_t GetReleaseCode(std::uint8_t code)
{
    if (code == kKeypad0) return kKeypad0;
    return code > kKeypad0 && code <= kKeypad9 ? kKeypad8 : kNoKey;
}

// Reads the first joystick. When that is pulled out, the next one takes over, or the mouse.
JoystickSample ReadFirstJoystick()
{
    constexpr std::uint32_t kButtons = 0xffff, kHatForward = 0x10000;
    auto state = platform::ReadJoystick(0);
    if (!state) {
        platform::FindJoysticks();
        sampler.ForgetThrottle();
        state = platform::ReadJoystick(0);
    }
    if (!state) return {};  // this one was pulled out as well: the next reading looks again
    JoystickSample sample{ScaleAxis(state->x), ScaleAxis(state->y), ScaleAxis(state->z),
                          state->buttons & kButtons};
    if (state->hat != platform::kHatCentred)
        sample.buttons |= kHatForward << state->hat / platform::kHatQuarter;
    return sample;
}

}  // namespace

FlightInput InputSampler::Sample(std::uint8_t key, const JoystickSample& joystick)
{
    key = TakeButton(joystick.buttons, key);
    throttle_settled_ = false;  // a key or button keeps the throttle waiting
    if (key == kNoKey) key = TakeThrottleStep(joystick.throttle);

    // Packets have the held buttons in the lowest bits of the axes.
    FlightInput input{key, static_cast<std::int8_t>(joystick.x & ~1),
                      static_cast<std::int8_t>(joystick.y & ~1), 0};
    for (int slot = 0; slot < kJoystickButtons; ++slot) {
        if (!(joystick.buttons >> slot & 1)) continue;
        if (settings.joybutton[slot] == kPrimaryFireButton) input.buttons |= kFireHeld;
        if (settings.joybutton[slot] == kSecondaryFireButton) input.buttons |= kSecondHeld;
    }
    return input;
}

// Returns the code if there is one, else that of the first button that went down or up. The other
// buttons' changes are left for later samples.
std::uint8_t InputSampler::TakeButton(std::uint32_t buttons, std::uint8_t code)
{
    std::uint32_t seen = buttons;
    for (int slot = 0; slot < kJoystickButtons; ++slot) {
        const std::uint32_t mask = 1u << slot;
        const std::uint8_t assigned = settings.joybutton[slot];
        if (assigned == kNoKey || (buttons & mask) == (previous_buttons_ & mask)) continue;
        const std::uint8_t change = buttons & mask ? assigned : GetReleaseCode(assigned);
        if (change == kNoKey) continue;
        if (code == kNoKey)
            code = change;
        else
            seen ^= mask;
    }
    previous_buttons_ = seen;
    return code;
}

std::uint8_t InputSampler::TakeThrottleStep(int throttle)
{
    // Begins at the axis' low end: full throttle, then 15 steps down to no throttle.
    constexpr std::uint8_t kCodes[17] = {'\b', 231, 230, 229, 228, ']', 227, 226, 225,
                                         224,  223, '[', 222, 221, 220, 219, '\\'};
    const auto find_step = [](int position) { return std::clamp((position + 8) / 16, 0, 16); };
    const int position = throttle + 128, old = throttle_;
    if (old < 0) {
        throttle_ = position;
        return kNoKey;
    }
    throttle_ = old + (position - old) / 4;
    throttle_settled_ = throttle_ == old;
    const int reached = find_step(throttle_);
    return reached == find_step(old) ? std::uint8_t{kNoKey} : kCodes[reached];
}

void InputSampler::PutThrottle(int throttle)
{
    throttle_ = throttle + 128;
}

void InitFlightInput()
{
    platform::FindJoysticks();
    sampler = {};
    own_presses = {};
}

void TakeOverThrottle()
{
    const CraftRecord* craft = GetCraft(GetOwnPlayer().craft_row);
    if (!craft || !sampler.IsThrottleSettled()) return;
    if (const auto position = platform::SetMouseThrottle(kFullThrottle - craft->throttle))
        sampler.PutThrottle(ScaleAxis(*position));
}

FlightInput PollFlightInput()
{
    const std::uint8_t key = IsKeyPressWaiting() ? TakeKeyPress() : std::uint8_t{kNoKey};
    const FlightInput input = sampler.Sample(key, ReadFirstJoystick());
    ++own_presses[input.key];
    return input;
}

bool TakeOwnPress(std::uint8_t key)
{
    if (own_presses[key] == 0) return false;
    --own_presses[key];
    return true;
}

void SetFlightControls(const FlightInput& input)
{
    constexpr int kTurnScale = 120, kPitchScale = 50;
    flight_controls = {input.key, input.x * kTurnScale, input.y * kPitchScale,
                       input.buttons & (kFireHeld | kSecondHeld)};
}

void ApplyDeadZones()
{
    // Smaller than the steps of a joystick, which has its dead zone from ScaleAxis.
    constexpr int kTurnDeadZone = 64, kPitchDeadZone = 24;
    if (std::abs(flight_controls.x) <= kTurnDeadZone) flight_controls.x = 0;
    if (std::abs(flight_controls.y) <= kPitchDeadZone) flight_controls.y = 0;
}
