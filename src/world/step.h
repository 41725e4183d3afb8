// The world's one way forward: WorldStep. It runs the simulation's passes in a fixed order, in
// sub-steps, with the players' inputs applied where they fall.
#pragma once

#include <array>
#include <cstdint>
#include <span>
#include <vector>

#include "world/records.h"

void WorldStep(int target_tick);
void SetStepTicks(int ticks);  // and what follows from them

// While it lives, the step has the length by which this object still has to move: that of the
// world's step, or up to its end from the object's own clock.
class ObjectStep {
public:
    explicit ObjectStep(int row);
    ~ObjectStep();
    ObjectStep(const ObjectStep&) = delete;
    ObjectStep& operator=(const ObjectStep&) = delete;

    int EndTick() const { return end_tick_; }
    bool IsDone() const { return done_; }  // it is there already

private:
    int old_ticks_, end_tick_;
    bool done_;
};

// What a player's hands did in one frame, as it is queued, sent and applied.
struct FlightInput {
    std::uint8_t key = 0;  // flight key code, 0 none
    std::int8_t x = 0, y = 0;
    std::uint8_t buttons = 0;  // bit 0 fire, bit 1 secondary
    friend bool operator==(const FlightInput&, const FlightInput&) = default;
};

enum class InputState : std::uint8_t { Authoritative = 0, Real = 1, Predicted = 2 };
struct TimedInput {
    bool pending = false;  // still to be sent in a server frame
    InputState state = InputState::Real;
    std::int32_t tick = 0;
    FlightInput input;
};
constexpr int kInputQueue = 450;

void ClearInputQueues();
// In tick order. Null when the queue is full or the tick is taken by an input that holds.
TimedInput* InsertTimedInput(int player, int tick, const FlightInput& input);
void RemoveTimedInput(int player, const TimedInput* entry);
std::span<TimedInput> GetTimedInputs(int player);
void PrunePredictedInputs(int player);
void PrunePredictedInputsAll();
TimedInput* LastPendingInput(int player);
void PredictRemoteInputs(int ticks);
void ApplyInputsUpTo(int tick);
const FlightInput& GetCurrentInput(int player);  // the one applied last

void ClearRemoteStates();
void RecordRemoteStates();
void ExtrapolateRemoteCraft();

// The saved world: every row in use and everything else that machines must agree on. A restore
// brings back the same bytes.
void SaveWorld();
void RestoreWorld();
struct WorldChecksum {
    std::array<std::int32_t, 16> sums{}, lengths{};
    friend bool operator==(const WorldChecksum&, const WorldChecksum&) = default;
};
WorldChecksum ChecksumWorld();  // of the saved world
std::span<const std::uint8_t> GetSavedWorld();
// In place of the saved world, and restored. False: the bytes are not a world of this mission, and
// nothing has changed.
bool TakeSavedWorld(std::span<const std::uint8_t> bytes);
