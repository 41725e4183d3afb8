/*
 * Turns the key in flight_controls into at most one command for one player. HandleFlightKey builds
 * a Hand and offers it to the seven tables in turn, and RunCommand takes the first row that covers
 * the key and passes Applies. That row ends the search even if a damaged system then keeps it from
 * running. A player with a hyperspace stage set bypasses the tables, and GoOnWithJump handles the
 * step instead.
 */
#include "player/commands/hand.h"
#include "player/controls.h"
#include "player/hyperspace_exit.h"
#include "world/jump_stage.h"

namespace {

bool Applies(const KeyCommand& command, const Hand& hand)
{
    const int rules = command.rules;
    const bool on_map = hand.player.map_mode;
    if (rules & kInFlight && (on_map || !hand.craft)) return false;
    if (rules & kOnMap && !on_map) return false;
    if (rules & kOnce && step.predicting) return false;
    if (rules & kLocal && !hand.IsLocal()) return false;
    return !(rules & kNotOnCourse && world.mission.course_on);
}

bool CheckWhatItNeeds(const KeyCommand& command, const Hand& hand)
{
    if (hand.player.map_mode) return true;
    if (command.rules & kRadio && !hand.CheckSystem(kRadioBit)) return false;
    return !(command.rules & kComputer) || hand.CheckSystem(kTargetingBit);
}

bool RunCommand(KeyTable table, const Hand& hand)
{
    for (const KeyCommand& command : table) {
        // For the row '1' with four keys, '3' gives place 2, and the function receives the row's
        // value plus 2.
        const int place = hand.key - command.key;
        if (place < 0 || place >= command.keys || !Applies(command, hand)) continue;
        // No predicted step runs such a command, so its sounds have not been played yet.
        if (command.rules & kOnce) step.sound_gate = SoundGate::ForGood;
        if (CheckWhatItNeeds(command, hand)) command.run(hand, command.value + place);
        return true;
    }
    return false;
}

void GoOnWithJump(int slot)
{
    constexpr int kCalledOff = 107;
    PlayerRecord& player = world.players[slot];
    // Only the levelling stage can be called off; in later ones the key has no effect here.
    if (player.hyperspace_stage == kLevelling && flight_controls.key == 'h') {
        player.hyperspace_stage = kNoJump;
        ShowFlightMessage(kCalledOff, slot);
    } else {
        UpdatePlayerHyperspaceExit(slot);
    }
}

}  // namespace

// The members are set in the order hand.h declares them: row needs player, and craft needs row.
Hand::Hand(int player_slot)
    : slot(player_slot),
      player(world.players[player_slot]),
      row(IsCraft(player.craft_row) ? player.craft_row : -1),
      craft(GetCraft(row)),
      key(flight_controls.key)
{
}

bool Hand::CheckSystem(SystemBit system, int state) const
{
    if (craft && (craft->systems_working & system)) return true;
    ReportSystem(GetSystemText(system), slot, state);
    Sound(kSoundClick);
    return false;
}

void HandleFlightKey(int slot)
{
    // This comes before the test for a key, because a jump must go on in steps without one.
    if (world.players[slot].hyperspace_stage) return GoOnWithJump(slot);
    if (flight_controls.key == kNoKey) return;
    const Hand hand(slot);
    for (const KeyTable& table : {GetCraftKeys(), GetEnergyKeys(), GetWeaponKeys(), GetViewKeys(),
                                  GetTargetKeys(), GetOrderKeys(), GetSessionKeys()})
        if (RunCommand(table, hand)) return;
}
