/*
 * Turns one player's input for the current step into actions. The input is put into
 * flight_controls, which the handlers share: keys for this machine's display come first, then the
 * buttons, then either chat or flight keys, and last the stick. That order matters, because the
 * button code can take the second button out of flight_controls before the later handlers run.
 * Predicted steps skip the global keys and the check for vanished objects.
 */
#include "player/update_player.h"

#include <utility>

#include "player/camera.h"
#include "player/commands/hand.h"
#include "player/controls.h"
#include "player/target_selection.h"
#include "player/views.h"
#include "world/combat/weapons.h"
#include "world/message_numbers.h"
#include "world/objects/objects.h"
#include "world/rollback/timed_inputs.h"

namespace {

// Leaves the views of objects that are gone.
void LeaveVanishedViews(int slot)
{
    PlayerRecord& player = world.players[slot];
    // kNoRow means that nothing is viewed, which is not the same as a vanished object.
    const auto is_gone = [](int row) { return row != kNoRow && !IsInUse(row); };
    if (is_gone(player.view_object)) {
        if (player.map_mode)
            player.view_object = kNoRow;
        else
            ReturnToCockpit(slot);
    }
    if (player.map_mode && is_gone(player.watched_object)) player.watched_object = kNoRow;
}

// Keys that change what this machine shows, whatever its player is doing.
void HandleGlobalKey(int slot)
{
    constexpr struct {
        std::uint8_t key;
        FlightWish wish;
    } kWishes[] = {
        {'L', FlightWish::MessageLog},        {Alt('B'), FlightWish::Brightness},
        {Alt('D'), FlightWish::DetailPreset}, {Alt('I'), FlightWish::SkipOddLines},
        {Alt('P'), FlightWish::PauseBox},     {kControlPrintScreen, FlightWish::Screenshot},
    };
    constexpr int kVersion = 0, kNoticesOn = 401;
    const std::uint8_t key = flight_controls.key;
    for (const auto& [wanted, wish] : kWishes)
        if (key == wanted && (wish != FlightWish::PauseBox || IsSinglePlayer())) WishFor(wish);
    if (key == Alt('S')) {
        local_flight.notices_on = !local_flight.notices_on;
        ShowFlightMessage(local_flight.notices_on ? kNoticesOn : kMessageNoticesOff, slot);
    } else if (key == Alt('V')) {
        // No predicted step has played this click yet.
        const SoundGate gate = std::exchange(step.sound_gate, SoundGate::ForGood);
        PlaySoundEffect(kSoundClick, kInCockpit, slot);
        // Putting the old gate back limits ForGood to this click; later sounds of the step follow
        // their usual rule.
        step.sound_gate = gate;
        ShowFlightMessage(kVersion, slot);
    }
}

// ---- The buttons

constexpr int kTapTicks = kTicksPerSecond / 4;  // held for less, the second button picks a target

// While a course is on or the player steers the camera, row stays kNoRow and SetPlayerTarget keeps
// the old target.
void PickByTap(int slot)
{
    const PlayerRecord& player = world.players[slot];
    int row = kNoRow;
    if (player.map_mode)
        row = FindNearestInView(slot);
    else if (!world.mission.course_on && !player.steers_camera)
        row = FindTargetUnderSight(slot);
    SetPlayerTarget(row, slot);
}

// Tells a tap from a hold. Until kTapTicks are reached the button is hidden from later handlers,
// and a release before that picks a target. With steps of a tenth of a second, the first two are
// hidden and the third, at 0.3 seconds, passes the button on.
void HandleSecondButton(int slot)
{
    PlayerRecord& player = world.players[slot];
    const int buttons = flight_controls.buttons;
    const bool was_held = player.prev_buttons & kSecondHeld;
    if (buttons & kSecondHeld) {
        player.hold_ticks =
            static_cast<std::uint16_t>((was_held ? player.hold_ticks : 0) + step.ticks);
        if (player.hold_ticks < kTapTicks) flight_controls.buttons &= ~kSecondHeld;
    } else {
        if (was_held && player.hold_ticks < kTapTicks) PickByTap(slot);
        player.hold_ticks = 0;
    }
    // Stores the buttons as read, before the bit was hidden. With the changed value was_held would
    // be false in the next step and the count would start again.
    player.prev_buttons = static_cast<std::uint16_t>(buttons);
}

void HandleButtons(int slot)
{
    const PlayerRecord& player = world.players[slot];
    if (player.hyperspace_stage) return;
    if (flight_controls.buttons & kFireHeld && !player.steers_camera && !player.map_mode)
        FirePrimaryForPlayer(slot);
    HandleSecondButton(slot);
}

}  // namespace

void UpdatePlayer(int slot)
{
    const PlayerRecord& player = world.players[slot];
    if (world.mission.over) return;
    if (!step.predicting) LeaveVanishedViews(slot);
    SetFlightControls(GetCurrentInput(slot));
    if (slot == local_flight.player && !step.predicting &&
        (IsSinglePlayer() || TakeOwnPress(flight_controls.key)))
        HandleGlobalKey(slot);
    // A dead player still gets the global keys above, but no buttons, flight keys or stick.
    if (player.dead) return;

    HandleButtons(slot);
    if (player.chat_mode)
        HandleChatKey(slot);
    else
        HandleFlightKey(slot);
    // The record is asked again, since the buttons and keys just handled may have changed it.
    if (player.state != PlayerState::Absent && !player.dead) ApplyFlightInput(slot);
}
