// Inputs wait in one queue for each player, in the order of their ticks, until the world comes to
// them. One that comes late takes its player's craft back to where it was, and forward again.
#pragma once

#include <cstdint>
#include <span>

// The bits of FlightInput::buttons.
enum HeldButton : std::uint8_t { kFireHeld = 1, kSecondHeld = 2 };

// What a player's hands did in one frame, as it is queued, sent and applied.
struct FlightInput {
    std::uint8_t key = 0;  // flight key code, 0 none
    std::int8_t x = 0, y = 0;
    std::uint8_t buttons = 0;  // HeldButton
    friend bool operator==(const FlightInput&, const FlightInput&) = default;
};

enum class InputState : std::uint8_t {
    Authoritative = 0,  // decided by the host
    Real = 1,           // from the player's hands, not decided yet
    Predicted = 2,      // guessed by this machine
};
struct TimedInput {
    bool pending = false;  // still to be sent in a server frame
    InputState state = InputState::Real;
    std::int32_t tick = 0;
    FlightInput input;
};
constexpr int kInputQueue = 450;

void ClearInputQueues();
// Puts the input into the player's queue. Returns null when the queue is full, or holds an input of
// this tick that the host has decided or that is still to be sent.
TimedInput* InsertTimedInput(int player, int tick, const FlightInput& input);
void RemoveTimedInput(int player, const TimedInput* entry);
std::span<TimedInput> GetTimedInputs(int player);
TimedInput* GetLastPendingInput(int player);  // null: none waits to be sent
// Guesses an input of each other player, this many ticks after the last one: they go on steering as
// before, but neither fire nor give orders. The next two take such guesses out of the queues.
void PredictRemoteInputs(int ticks);
void PrunePredictedInputs(int player);
void PruneAllPredictedInputs();
void ApplyInputsUpTo(int tick);
const FlightInput& GetCurrentInput(int player);  // the one applied last
