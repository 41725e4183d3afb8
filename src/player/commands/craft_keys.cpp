// The keys for throttle, trim, boost and the jump, and those that take the player out of a craft.
#include <algorithm>

#include "player/commands/hand.h"
#include "player/pages.h"
#include "player/seats.h"
#include "world/combat/destruction.h"
#include "world/message_numbers.h"
#include "world/mission/player_craft.h"
#include "world/objects/craft_motion.h"
#include "world/objects/type_tables.h"
#include "world/scoring/kill_credit.h"
#include "world/sound_numbers.h"

namespace {

// ---- Throttle

template <std::uint16_t kThrottle>
void SetThrottle(const Hand& hand, int message)
{
    // The setting comes as a template argument because a key row carries a single value, and here
    // that value is the message number.
    hand.craft->throttle = kThrottle;
    hand.Sound(kSoundClick);
    hand.Say(message);
}

// A joystick's throttle sends one of 13 positions, or the keys for none, a third and so on.
void MoveThrottle(const Hand& hand, int position)
{
    // The row for kThrottleKeys covers 13 codes, so position runs from 0 to 12, one for each entry
    // here. The list leaves out 5 and 11; position 4, for example, picks 6 and sets 0x6000. The
    // largest result, 0xF000, still fits 16 bits.
    constexpr int kSixteenths[] = {1, 2, 3, 4, 6, 7, 8, 9, 10, 12, 13, 14, 15};
    hand.craft->throttle = static_cast<std::uint16_t>(0x1000 * kSixteenths[position]);
}

// The sum is formed as an int and cut to kFullThrottle before it is narrowed. In 16 bits 65000 +
// 2048 would wrap round to 1512 and nearly stop the craft.
void IncreaseThrottle(const Hand& hand, int by)
{
    hand.craft->throttle =
        static_cast<std::uint16_t>(std::min<int>(hand.craft->throttle + by, kFullThrottle));
    hand.Sound(kSoundClick);
}

// The difference may go below zero as an int and is then raised to 0: with 1000 left, a step of
// 2048 closes the throttle, where 16 bits alone would give 64488.
void DecreaseThrottle(const Hand& hand, int by)
{
    hand.craft->throttle = static_cast<std::uint16_t>(std::max(hand.craft->throttle - by, 0));
    hand.Sound(kSoundClick);
}

// Sets the throttle by what the target is: zero for an object without an extension, full for one
// that is no craft, and otherwise whatever GetThrottleForSpeed returns for the target's speed.
void MatchTargetSpeed(const Hand& hand, int)
{
    constexpr int kMatched = 279, kTooFast = 280;
    // While a repair is chosen, neither Enter key reaches the throttle. The main one calls
    // RepairChosenFirst, and the keypad one does nothing.
    if (IsRepairChosen(hand.slot)) {  // then Enter belongs to the damage page
        if (hand.key == kEnterKey) RepairChosenFirst();
        return;
    }
    if (!hand.HasTarget()) return;
    const ObjectExtension* target = GetExtension(hand.player.target);
    if (!target) {  // a mine or buoy
        hand.craft->throttle = 0;
    } else if (!IsCraft(hand.player.target)) {  // a shot
        hand.craft->throttle = kFullThrottle;
    } else {
        hand.craft->throttle = GetThrottleForSpeed(*hand.craft, target->speed);
        // The text depends on the resulting throttle alone, so a result of kFullThrottle is
        // reported as kTooFast.
        hand.Say(hand.craft->throttle == kFullThrottle ? kTooFast : kMatched);
    }
    hand.Sound(kSoundClick);
}

// The row for '(' spans two codes, '(' and ')', which store presets 0 and 1. RecallSettings must
// read back the same four fields.
void StoreSettings(const Hand& hand, int preset)
{
    constexpr int kStored = 123;
    auto& presets = hand.player.energy_presets;
    presets.throttle[preset] = hand.craft->throttle;
    presets.gun_recharge[preset] = hand.craft->gun_recharge;
    presets.shield_recharge[preset] = hand.craft->shield_recharge;
    presets.beam_recharge[preset] = hand.craft->beam_recharge;
    hand.Say(kStored);
    hand.Sound(kSoundClick);
}

// '9' recalls preset 0 and '0' recalls preset 1. They need two rows because '0' does not follow
// '9' in the character codes.
void RecallSettings(const Hand& hand, int preset)
{
    const auto& presets = hand.player.energy_presets;
    hand.craft->throttle = presets.throttle[preset];
    hand.craft->gun_recharge = presets.gun_recharge[preset];
    hand.craft->shield_recharge = presets.shield_recharge[preset];
    hand.craft->beam_recharge = presets.beam_recharge[preset];
    hand.Sound(kSoundClick);
}

// ---- What only some craft can do

void SwitchBoost(const Hand& hand, int)
{
    CraftRecord& craft = *hand.craft;
    if (world.objects[hand.row].type != kBarrow) return hand.Say(kMessageNoBoost);
    // Switching off is tested first, so a boost can be ended even with empty guns. Only switching
    // on asks for a gun with a charge above 0.
    if (craft.IsBoosted()) {
        craft.SetBoost(false);
        hand.Say(kMessageBoostOff);
        hand.Sound(kSoundBoostOff);
    } else if (std::any_of(craft.hardpoint, craft.hardpoint + craft.gun_count,
                           [](const Hardpoint& gun) { return gun.charge > 0; })) {
        craft.SetBoost(true);
        hand.Say(kMessageBoostOn);
        hand.Sound(kSoundBoostOn);
    } else {
        hand.Say(kMessageNoChargeForBoost);
        hand.Sound(kSoundClick);
    }
}

void SwitchTrim(const Hand& hand, int)
{
    constexpr int kNoTrim = 228, kToCombat = 126, kToCruise = 127;
    if (!CanChangeTrim(hand.row)) return hand.Say(kNoTrim);
    // The new trim is worked out before ChangeTrim runs, and the message follows this value, not
    // the craft's trim afterwards.
    const bool to_cruise = !(hand.craft->trim & kCruiseTrim);
    ChangeTrim(hand.slot, to_cruise);
    hand.Say(to_cruise ? kToCruise : kToCombat);
}

// ---- Out of the craft

void Jump(const Hand& hand, int)
{
    // This row is out of reach once hyperspace_stage is set: HandleFlightKey then goes to
    // GoOnWithJump, which has its own meaning for the same key.
    EngageHyperspace(hand.slot);
}

void ChangeCraft(const Hand& hand, int)
{
    constexpr int kYouNowFly = 289, kNoOther = 293, kNotAllowed = 294;
    if (!world.mission.craft_jumping) return hand.Say(kNotAllowed);
    // The order of the two tests matters: the craft is released only after another one is known to
    // exist, so a refusal at the first test leaves the player in the seat.
    if (!HasOtherCraft(hand.slot) || !ReleasePlayerCraft(hand.slot)) return hand.Say(kNoOther);
    // hand.row was fixed when the Hand was built, so it still names the craft just left.
    TakeOverFlightGroupCraft(hand.slot, hand.row, 0);
    if (hand.IsLocal()) ShowOwnCraftMessage(kYouNowFly);
}

// On the training course this only ends the mission.
void Eject(const Hand& hand, int)
{
    constexpr std::int16_t kTumbleTicks = 2 * kTicksPerSecond;
    if (world.mission.course_on) {
        world.mission.over = 1;
        hand.player.state = PlayerState::Out;
        return;
    }
    KeepCraftSettings(hand.slot);
    // The penalty is worked out before KillPlayer starts. The lines below use hand.row and
    // hand.craft, which keep pointing at the abandoned craft whatever happens to the player's
    // record.
    KillPlayer(hand.slot, -1, ChargeLossPenalty(hand.row, Loss::GivenUp));
    world.extensions[hand.row].spin = static_cast<std::int16_t>(DrawTumble(hand.row));
    world.extensions[hand.row].lifetime = kTumbleTicks;
    hand.craft->state = CraftState::Dying;
}

// Half of the 0x1000 that MoveThrottle counts in, so two presses equal one sixteenth.
constexpr int kThrottleStep = 2048;

// Each row has kInFlight, which makes Applies turn the key down without a craft or on the map. The
// functions above rely on that and use hand.craft without a test; a row without the rule would
// need one.
constexpr KeyCommand kKeys[] = {
    {kBackspaceKey, kInFlight, SetThrottle<kFullThrottle>, kMessageThrottleFull},
    {'\\', kInFlight, SetThrottle<0>, kMessageThrottleClosed},
    {'[', kInFlight, SetThrottle<kFullThrottle / 3>, kMessageThrottleThird},
    {']', kInFlight, SetThrottle<2 * kFullThrottle / 3>, kMessageThrottleTwoThirds},
    {kThrottleKeys, kInFlight, MoveThrottle, 0, 13},
    {'+', kInFlight, IncreaseThrottle, kThrottleStep},
    {'=', kInFlight, IncreaseThrottle, kThrottleStep},
    {kKeypadPlus, kInFlight, IncreaseThrottle, kThrottleStep},
    {'-', kInFlight, DecreaseThrottle, kThrottleStep},
    {kKeypadMinus, kInFlight, DecreaseThrottle, kThrottleStep},
    {kEnterKey, kInFlight, MatchTargetSpeed},
    {kKeypadEnter, kInFlight, MatchTargetSpeed},
    {'(', kInFlight, StoreSettings, 0, 2},
    {'9', kInFlight, RecallSettings, 0},
    {'0', kInFlight, RecallSettings, 1},
    {'n', kInFlight, SwitchBoost},
    {'v', kInFlight, SwitchTrim},
    {'h', kInFlight, Jump},
    {'j', kInFlight | kOnce, ChangeCraft},
    {Alt('E'), kInFlight | kOnce, Eject},
};

}  // namespace

KeyTable GetCraftKeys()
{
    return kKeys;
}
