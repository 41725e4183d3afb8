/*
 * Each player has a queue of inputs in the order of their ticks, and ApplyInputsUpTo works through
 * it. For each input that counts, the player's craft is first moved alone to the input's tick,
 * then UpdatePlayer acts on the input, and the craft is kept in the player's record. A late input
 * starts again from that kept craft. The kept craft is part of the world and goes back with a
 * restored snapshot, while the queues are not, so their inputs can be applied again afterwards.
 */
#include "world/rollback/timed_inputs.h"

#include <algorithm>

#include "player/update_player.h"
#include "world/objects/craft_motion.h"
#include "world/objects/object_motion.h"
#include "world/world.h"
#include "world/world_step.h"

namespace {

// The first `count` entries are in use, sorted by tick, with at most one for a tick. `current` is
// the input applied last.
struct InputQueue {
    std::array<TimedInput, kInputQueue> entries;
    int count = 0;
    FlightInput current;

    TimedInput* begin() { return entries.data(); }
    TimedInput* end() { return entries.data() + count; }
};
std::array<InputQueue, kPlayers> queues;
int latest_own_tick = 0;  // of the local player's applied inputs; only later ones are heard

bool IsInSession(int player)
{
    return world.players[player].state != PlayerState::Absent;
}
bool IsRemote(int player)
{
    return player != local_flight.player && IsInSession(player);
}
// Says whether inputs count that the host has not decided: they do in a predicted step, and for a
// player alone.
bool CountsEveryInput()
{
    return step.predicting || IsSinglePlayer();
}

// ---- The craft as the last input has left it

void KeepCraft(PlayerRecord& player)
{
    const SpaceObject& object = world.objects[player.craft_row];
    const ObjectExtension& extension = world.extensions[player.craft_row];
    player.saved_position = object.position;
    player.saved_roll = object.roll;
    // The pitch is kept from the craft's command, not from the object. BringCraftBack writes it to
    // both.
    player.saved_pitch = static_cast<std::uint16_t>(world.craft[player.craft_row].pitch_command);
    player.saved_heading = object.heading;
    player.saved_speed = extension.speed;
    for (int i = 0; i < 3; ++i)
        player.saved_forward[i] = static_cast<std::uint16_t>(extension.forward[i]);
    player.saved_serial = object.serial;
    player.saved_dead = player.dead;
}

void BringCraftBack(const PlayerRecord& player)
{
    SpaceObject& object = world.objects[player.craft_row];
    ObjectExtension& extension = world.extensions[player.craft_row];
    // Must come before own_clock is set back, since it needs the difference: with the clock at 200
    // and the last input at 180, 20 ticks are given back.
    GiveTicksBack(player.craft_row, extension.own_clock - player.last_input_tick);
    extension.own_clock = player.last_input_tick;
    object.position = player.saved_position;
    object.roll = player.saved_roll;
    object.pitch = player.saved_pitch;
    object.heading = player.saved_heading;
    extension.speed = player.saved_speed;
    for (int i = 0; i < 3; ++i)
        extension.forward[i] = static_cast<std::int16_t>(player.saved_forward[i]);
    world.craft[player.craft_row].pitch_command = static_cast<std::int16_t>(player.saved_pitch);
    extension.MarkTurned();
}

// The serial differs when the row now holds another craft, and `dead` when the player has died or
// returned since. The kept state then belongs to something else and must not be used.
bool IsKept(const PlayerRecord& player)
{
    return player.saved_serial == world.objects[player.craft_row].serial &&
           player.saved_dead == player.dead;
}

// ---- Applying

// Restores the world's tick and step after an input, which may move one craft at another tick.
class CatchUp {
public:
    // The destructor does the restoring, so it also happens when ApplyInput returns early.
    CatchUp() : sim_tick_(flight_clock.last_sim_tick), ticks_(step.ticks) {}
    ~CatchUp()
    {
        flight_clock.last_sim_tick = sim_tick_;
        step.single_row = -1;
        step.sound_gate = SoundGate::ForGood;
        SetStepTicks(ticks_);
    }
    CatchUp(const CatchUp&) = delete;
    CatchUp& operator=(const CatchUp&) = delete;

    // The world's tick from before the input. The flight clock itself may be set back in the
    // meantime.
    int SimTick() const { return sim_tick_; }

private:
    int sim_tick_, ticks_;
};

// Takes the player's craft back for an input that the world has passed already. If no state of this
// craft is saved, the input counts a little later, or not at all: then returns false.
bool GoBackFor(TimedInput& entry, PlayerRecord& player)
{
    if (IsKept(player)) {
        const int row = player.craft_row;
        if (world.extensions[row].own_clock > player.last_input_tick) BringCraftBack(player);
        const int own_clock = world.extensions[row].own_clock;
        // The clock goes back to the craft's own time, so that MoveCraftAlone gets the right
        // length. With the world at 200, the last input at 180 and a late one for 190, the craft
        // returns to 180 and then flies 10 ticks.
        if (own_clock != 0)
            flight_clock.last_sim_tick = std::min(flight_clock.last_sim_tick, own_clock);
        return true;
    }
    if (!CountsEveryInput()) return false;
    // With nothing to go back to, the input is put just after the present tick. `entry` is
    // ApplyInput's copy, so the queue keeps the original tick.
    player.last_input_tick = flight_clock.last_sim_tick;
    entry.tick = flight_clock.last_sim_tick + kShortestStep;
    return true;
}

void MoveCraftAlone(const TimedInput& entry, PlayerRecord& player)
{
    // Limits the two motion calls below to this craft. It must be reset before UpdatePlayer runs.
    step.single_row = player.craft_row;
    SetStepTicks(static_cast<std::uint16_t>(entry.tick - flight_clock.last_sim_tick));
    UpdateCraftMotion();
    MoveObjects();
    world.extensions[player.craft_row].own_clock = entry.tick;
    KeepCraft(player);
    step.single_row = -1;
}

void ApplyInput(int slot, TimedInput entry)
{
    PlayerRecord& player = world.players[slot];
    const CatchUp catch_up;
    // A player without a craft skips the motion, but the input still reaches UpdatePlayer.
    const bool has_craft = IsCraft(player.craft_row);
    if (has_craft && entry.tick <= flight_clock.last_sim_tick && !GoBackFor(entry, player)) return;
    if (has_craft) MoveCraftAlone(entry, player);

    // UpdatePlayer gets the time since this player's last input, not since the world's last step.
    // So the length is taken before last_input_tick is overwritten.
    SetStepTicks(std::max<int>(static_cast<std::uint16_t>(entry.tick - player.last_input_tick),
                               kShortestStep));
    player.last_input_tick = entry.tick;
    FlightInput& input = queues[slot].current;
    input = entry.input;
    // Where no host has decided, the keys and buttons of a late input do not count. The local
    // player's do in a predicted step: what this player has done must not seem undone.
    const bool is_own = step.predicting && slot == local_flight.player;
    if (CountsEveryInput() && !is_own && entry.tick <= catch_up.SimTick())
        input.key = input.buttons = 0;
    if (!IsSinglePlayer() && slot == local_flight.player) {
        // After a restore the same input may be applied again. Its tick is then no longer new and
        // the gate is closed, so that its sounds are not heard twice.
        const bool is_new = entry.tick > latest_own_tick;
        step.sound_gate = is_new ? SoundGate::Predicted : SoundGate::Closed;
        if (is_new) latest_own_tick = entry.tick;
    }
    // The player may have lost or changed craft in this call, so has_craft is not relied on after
    // it.
    UpdatePlayer(slot);
    // A late input goes on from the turn, or the jump, that this one has made.
    if (IsCraft(player.craft_row) && IsKept(player)) KeepCraft(player);
}

void ApplyQueue(int slot, int up_to)
{
    InputQueue& queue = queues[slot];
    const PlayerRecord& player = world.players[slot];
    // A predicted step in a shared flight keeps its applied inputs, since the world may be
    // restored and need them again.
    if (!step.predicting || IsSinglePlayer()) {  // applied inputs are not needed again
        const auto is_done = [&](const TimedInput& entry) {
            // Pending entries stay even when their tick has passed.
            return entry.tick <= player.last_input_tick && !entry.pending;
        };
        queue.count =
            static_cast<int>(std::remove_if(queue.begin(), queue.end(), is_done) - queue.begin());
    }
    // The session is tested again before each input, because the one before may have ended the
    // player's part in it.
    for (int i = 0; i < queue.count && IsInSession(slot); ++i) {
        const TimedInput& entry = queue.entries[i];
        if (entry.tick > up_to) break;
        // An input that does not count yet is passed over, not removed, as the host may still
        // decide it. Once a later one is applied, its tick has passed and it is no longer used.
        const bool counts = CountsEveryInput() || entry.state == InputState::Authoritative;
        if (counts && entry.tick > player.last_input_tick) ApplyInput(slot, entry);
    }
}

}  // namespace

void ClearInputQueues()
{
    for (InputQueue& queue : queues) {
        queue.count = 0;
        queue.current = {};
    }
    // Without this, the sounds of a new flight would stay shut off until its ticks passed those of
    // the old one.
    latest_own_tick = 0;
}

// Puts the input in its place by tick. An entry of the same tick is overwritten, unless it is
// authoritative or pending. Returns null when the input was not taken. The pointer holds only
// until the queue next changes, because entries shift.
TimedInput* InsertTimedInput(int player, int tick, const FlightInput& input)
{
    InputQueue& queue = queues[player];
    TimedInput* place =
        std::lower_bound(queue.begin(), queue.end(), tick,
                         [](const TimedInput& entry, int wanted) { return entry.tick < wanted; });
    if (place != queue.end() && place->tick == tick) {
        if (place->state == InputState::Authoritative || place->pending) return nullptr;
    } else {
        // Tested before the shift, which writes one place past the last entry.
        if (queue.count == kInputQueue) return nullptr;
        std::copy_backward(place, queue.end(), queue.end() + 1);
        ++queue.count;
    }
    *place = {false, InputState::Real, tick, input};
    return place;
}

void RemoveTimedInput(int player, const TimedInput* entry)
{
    InputQueue& queue = queues[player];
    // `entry` must point into this player's queue. The detour turns it into a pointer that may be
    // written through.
    TimedInput* place = queue.begin() + (entry - queue.begin());
    std::copy(place + 1, queue.end(), place);
    --queue.count;
}

std::span<TimedInput> GetTimedInputs(int player)
{
    return std::span(queues[player].entries).first(queues[player].count);
}

void PrunePredictedInputs(int player)
{
    if (local_flight.async_mode || !IsRemote(player)) return;
    InputQueue& queue = queues[player];
    const auto is_predicted = [](const TimedInput& entry) {
        return entry.state == InputState::Predicted && !entry.pending;
    };
    queue.count =
        static_cast<int>(std::remove_if(queue.begin(), queue.end(), is_predicted) - queue.begin());
}

void PruneAllPredictedInputs()
{
    for (int player = 0; player < kPlayers; ++player) PrunePredictedInputs(player);
}

// Searches from the back, so the latest tick wins; null if none is pending.
TimedInput* GetLastPendingInput(int player)
{
    InputQueue& queue = queues[player];
    for (int i = queue.count - 1; i >= 0; --i)
        if (queue.entries[i].pending) return &queue.entries[i];
    return nullptr;
}

void PredictRemoteInputs(int ticks)
{
    if (local_flight.async_mode) return;
    for (int player = 0; player < kPlayers; ++player) {
        InputQueue& queue = queues[player];
        if (!IsRemote(player) || queue.count == 0) continue;
        // A copy, not a reference. It may itself be a prediction, so repeated calls go on from one
        // another: after 100, calls with 4 ticks give 104 and then 108.
        const TimedInput last = queue.entries[queue.count - 1];
        TimedInput* entry =
            InsertTimedInput(player, last.tick + ticks, {0, last.input.x, last.input.y, 0});
        // InsertTimedInput marks every entry as real, so the state is corrected afterwards.
        if (entry) entry->state = InputState::Predicted;
    }
}

void ApplyInputsUpTo(int tick)
{
    // Goes by slot, one player's whole queue before the next, so the order does not depend on when
    // inputs arrived.
    for (int player = 0; player < kPlayers; ++player)
        if (IsInSession(player)) ApplyQueue(player, tick);
}

const FlightInput& GetCurrentInput(int player)
{
    return queues[player].current;
}
