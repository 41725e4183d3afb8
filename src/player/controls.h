// The local player's hands. Once a frame the keyboard and the joystick are sampled into an input,
// which is queued, sent to the other players and later applied, by the same functions for all of
// them. A sample delivers at most one key code: a key, else a joystick button, else a step of the
// throttle; the others wait for later samples.
#pragma once

#include <array>
#include <cstdint>

#include "world/rollback/timed_inputs.h"

// Buttons 1 to 16 of the joystick and the four directions of its hat: forward, right, back, left.
constexpr int kJoystickButtons = 20;

struct JoystickSample {
    int x = 0, y = 0, throttle = 0;  // -127 to 127: left, forward and full throttle are below 0
    std::uint32_t buttons = 0;
};

// Turns samples of the devices into inputs, and keeps for later samples what one input can't hold.
class InputSampler {
public:
    FlightInput Sample(std::uint8_t key, const JoystickSample& joystick);

    // Says whether the throttle rests, with none of its steps still to be delivered.
    bool IsThrottleSettled() const { return throttle_settled_; }
    // Sets the throttle's position without delivering the steps on the way.
    void PutThrottle(int throttle);
    // Makes the lever of another joystick count only once it moves.
    void ForgetThrottle() { throttle_ = -1; }

private:
    std::uint8_t TakeButton(std::uint32_t buttons, std::uint8_t code);
    std::uint8_t TakeThrottleStep(int throttle);

    int throttle_ = -1;  // smoothed, 0 to 255; -1 before the first sample
    bool throttle_settled_ = true;
    std::uint32_t previous_buttons_ = 0;
};

void InitFlightInput();  // at the start of a flight
// Runs after each step, so that the mouse's wheel goes on from the craft's throttle, whatever has
// set that.
void TakeOverThrottle();
FlightInput PollFlightInput();  // samples the local player's devices
// Tells whether a key that a server frame brings is one that the local player has pressed. A host
// may put any keys into the frames.
bool TakeOwnPress(std::uint8_t key);

// The input that the current player's update acts on.
struct FlightControls {
    std::uint8_t key = 0;  // flight key code, 0 none
    int x = 0, y = 0;      // the stick's position, scaled for steering
    int buttons = 0;       // HeldButton
};
extern FlightControls flight_controls;
void SetFlightControls(const FlightInput& input);
void ApplyDeadZones();  // takes an almost centred stick for centred
