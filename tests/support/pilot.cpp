/*
 * Drives one simulated player frame by frame: stick, buttons and a tapped key go in as a timed
 * input, then the world steps to that input's tick. Fly, Press, Type and FlyToward all end in
 * FlyFrame, so time moves only inside them. Stick and buttons last from call to call, a key for
 * one frame.
 */
#include "support/pilot.h"

#include <algorithm>

#include "model/queries.h"
#include "world/objects/objects.h"
#include "world/rollback/timed_inputs.h"
#include "world/world.h"
#include "world/world_step.h"

namespace {

// The stick is pulled to its end when the goal lies aside by an eighth of its distance ahead.
std::int8_t ToStick(std::int64_t aside, std::int64_t ahead)
{
    constexpr int kEnd = 120;
    if (ahead <= 0) return aside < 0 ? -kEnd : kEnd;
    // A goal 100 aside and 1600 ahead gives 100 * 960 / 1600 = 60, half of the way.
    return static_cast<std::int8_t>(
        std::clamp<std::int64_t>(aside * 8 * kEnd / ahead, -kEnd, kEnd));
}

Vector32 GetPlace(int row, int component)
{
    if (component < 0) return world.objects[row].position;
    return GetModelPlace(row, GetComponentCentre(world.objects[row].type, component));
}

}  // namespace

bool IsThere(int row)
{
    return IsCraft(row) || (row >= kExtraBase && IsInUse(row));
}

void Pilot::FlyFrame(std::uint8_t key)
{
    const int tick = flight_clock.last_sim_tick + frame_ticks_;
    FlightInput input = input_;
    input.key = key;
    // The input must be in place before the world steps to its tick.
    InsertTimedInput(player_, tick, input);
    WorldStep(tick);
}

void Pilot::Fly(double seconds)
{
    // A begun frame is flown whole: 30 ticks in frames of 29 make 58.
    for (int ticks = static_cast<int>(seconds * kTicksPerSecond); ticks > 0; ticks -= frame_ticks_)
        FlyFrame(0);
}

void Pilot::Press(std::uint8_t key)
{
    FlyFrame(key);
}

void Pilot::Type(std::string_view keys)
{
    for (char key : keys) Press(static_cast<std::uint8_t>(key));
}

void Pilot::Steer(int x, int y)
{
    input_.x = static_cast<std::int8_t>(x);
    input_.y = static_cast<std::int8_t>(y);
}

void Pilot::FlyToward(int row, double seconds, int component)
{
    const int own = world.players[player_].craft_row;
    for (int ticks = static_cast<int>(seconds * kTicksPerSecond);
         ticks > 0 && IsThere(row) && IsCraft(own); ticks -= frame_ticks_) {
        // Taken anew each frame, for both may move. Ahead is the model's negative y.
        const Vector32 way = GetPlace(row, component) - world.objects[own].position;
        const Vector32 seen = WorldToModel(own, way);
        input_.x = ToStick(seen.x, -seen.y);
        input_.y = ToStick(seen.z, -seen.y);
        FlyFrame(0);
    }
    Steer(0, 0);
}
