#include "world/rollback/remote_smoothing.h"

#include <algorithm>

#include "world/objects/object_motion.h"
#include "world/objects/objects.h"
#include "world/world.h"

namespace {

struct Angles {
    std::uint16_t heading, pitch, roll;
};

struct Turn {
    std::int16_t heading, pitch, roll;
};

struct RemoteState {
    // The craft as it was shown last.
    bool recorded = false;
    std::int32_t serial = 0, tick = 0;
    Vector32 position{};
    Angles angles{};
    Turn turned{};  // since the record before
    std::int16_t forward[3] = {};
    std::uint16_t speed = 0;
    // Where it truly is, while something else is shown.
    bool displaced = false;
    Vector32 true_position{};
    Angles true_angles{};
};
std::array<RemoteState, kPlayers> states;

Angles GetAngles(const SpaceObject& object)
{
    return {object.heading, object.pitch, object.roll};
}
void SetAngles(SpaceObject& object, const Angles& angles)
{
    object.heading = angles.heading;
    object.pitch = angles.pitch;
    object.roll = angles.roll;
}

// In the asynchronous mode, calls back with each remote player's state, craft row and slot.
template <class Action>
void ForEachRemoteCraft(Action action)
{
    if (!local_flight.async_mode) return;
    for (int slot = 0; slot < kPlayers; ++slot) {
        const PlayerRecord& player = world.players[slot];
        if (slot != local_flight.player && player.state != PlayerState::Absent &&
            GetExtension(player.craft_row))
            action(states[slot], player.craft_row, slot);
    }
}

// Returns where to show a craft: where it was expected, moved toward its true place by at most half
// of the error, and by less when the craft has flown far compared to the error.
Vector32 GetShownPlace(const RemoteState& state, const Vector32& place, int tick)
{
    constexpr int kWhole = 32768, kHalf = kWhole / 2;
    const std::int64_t travelled = GetTravel(state.speed, std::max(tick - state.tick, 0));
    const auto along = [&](std::int16_t axis) {
        return static_cast<std::int32_t>((travelled * axis) >> 15);
    };
    const Vector32 expected =
        state.position +
        Vector32{along(state.forward[0]), along(state.forward[1]), along(state.forward[2])};
    const Vector32 error = place - expected;
    const std::int64_t length = ApproxDistance(error);
    const std::int64_t large = 32 * travelled;  // from this length on, half of it is corrected
    const std::int64_t part = length < large ? length * kHalf / large : kHalf;
    const auto correct = [&](std::int32_t from, std::int64_t by) {
        return static_cast<std::int32_t>(from + by * part / kWhole);
    };
    return {correct(expected.x, error.x), correct(expected.y, error.y),
            correct(expected.z, error.z)};
}

// A craft that suddenly turns back is held where it was: that is the network, not the pilot.
std::uint16_t GetShownAngle(std::uint16_t now, std::uint16_t before, std::int16_t turned)
{
    const auto turn = static_cast<std::int16_t>(now - before);
    return (turned > 0 && turn < 0) || (turned < 0 && turn > 0) ? before : now;
}

void NoteWhatWasShown(RemoteState& state, int row)
{
    const SpaceObject& object = world.objects[row];
    const ObjectExtension& extension = world.extensions[row];
    const Angles now = GetAngles(object), before = state.recorded ? state.angles : now;
    state.recorded = true;
    state.serial = object.serial;
    state.tick = extension.own_clock;
    state.position = object.position;
    state.turned = {static_cast<std::int16_t>(now.heading - before.heading),
                    static_cast<std::int16_t>(now.pitch - before.pitch),
                    static_cast<std::int16_t>(now.roll - before.roll)};
    state.angles = now;
    for (int i = 0; i < 3; ++i) state.forward[i] = extension.forward[i];
    state.speed = extension.speed;
}

}  // namespace

void ClearRemoteStates()
{
    states = {};
}

void DisplaceRemoteCraft()
{
    ForEachRemoteCraft([](RemoteState& state, int row, int slot) {
        if (!state.recorded || state.serial != world.players[slot].craft_serial) return;
        SpaceObject& object = world.objects[row];
        const int tick = world.extensions[row].own_clock;
        state.displaced = true;
        state.true_position = object.position;
        state.true_angles = GetAngles(object);
        if (tick >= state.tick) object.position = GetShownPlace(state, object.position, tick);
        const Angles& last = state.angles;
        object.heading = GetShownAngle(object.heading, last.heading, state.turned.heading);
        object.pitch = GetShownAngle(object.pitch, last.pitch, state.turned.pitch);
        object.roll = GetShownAngle(object.roll, last.roll, state.turned.roll);
        world.extensions[row].MarkTurned();
    });
}

void PutRemoteCraftBack()
{
    ForEachRemoteCraft([](RemoteState& state, int row, int) {
        NoteWhatWasShown(state, row);
        if (state.displaced) {
            world.objects[row].position = state.true_position;
            SetAngles(world.objects[row], state.true_angles);
            world.extensions[row].MarkTurned();
            state.displaced = false;
        }
        if (world.extensions[row].forward_is_stale) RenewForward(row);
    });
}
