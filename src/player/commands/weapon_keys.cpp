// Which weapon a player's trigger fires, and how; the beam and the countermeasures.
#include "player/commands/hand.h"
#include "player/keys.h"
#include "player/target_selection.h"
#include "world/combat/craft_systems.h"
#include "world/combat/shots.h"
#include "world/combat/weapons.h"
#include "world/message_numbers.h"
#include "world/objects/type_tables.h"

namespace {

// ---- Selection

bool HasAnyWarheads(const CraftRecord& craft)
{
    // A craft without launchers never enters the loop and counts as having none.
    for (int launcher = 0; launcher < craft.launchers; ++launcher)
        if (HasWarheads(craft, launcher)) return true;
    return false;
}

// Makes the tube with more warheads fire first.
void PrepareLauncher(CraftRecord& craft)
{
    // When both tubes fire together, there is no first one to choose.
    if ((craft.launcher_mode[0] & kFireModeBits) == kBothTubes) return;
    const CraftTypeRecord& type = GetCraftType(craft);
    const int first = craft.hardpoint[type.launcher_first[0]].ammunition;
    const int second = craft.hardpoint[type.launcher_last[0]].ammunition;
    // With 3 and 5 warheads the second tube is marked as next; with 5 and 3 the mask drops the
    // mark and keeps the fire mode. Equal numbers leave the order as it was.
    if (second > first) craft.launcher_mode[0] |= kSecondTubeNext;
    if (second < first) craft.launcher_mode[0] &= kFireModeBits;
}

void AnnounceWeapon(const Hand& hand)
{
    constexpr int kBankMessages = 3, kLauncherMessages = 8;
    constexpr int kFirstBankSound = 45, kSecondBankSound = 46, kLauncherSound = 47;
    const int bank = hand.player.selected_bank;
    const bool warheads = hand.player.weapon_mode != kGunsChosen;
    // Only the system behind the chosen weapon counts. If it doesn't work, its report takes the
    // place of the weapon's name, though the selection itself stands.
    if (!(hand.craft->systems_working & (warheads ? kLauncherBit : kLaserBit))) {
        ReportSystem(warheads ? +kLauncherText : kGunText + bank, hand.slot);
        hand.Sound(kSoundFirstRate);  // as for a recharge that is switched off
    } else if (warheads) {
        // Launchers are announced by what they carry, gun banks by their position.
        hand.Say(kLauncherMessages + GetWarheadNumber(hand.craft->warhead_type[bank]));
        hand.Sound(kLauncherSound);
    } else {
        hand.Say(kBankMessages + bank);
        hand.Sound(bank == 0 ? kFirstBankSound : kSecondBankSound);
    }
}

void SelectNextWeapon(const Hand& hand, int)
{
    PlayerRecord& player = hand.player;
    CraftRecord& craft = *hand.craft;
    // Guns and warheads share selected_bank as their index, so weapon_mode has to be known before
    // it means anything. With two gun banks and two loaded launchers the key goes through gun bank
    // 0, gun bank 1, launcher 0, launcher 1 and back to gun bank 0.
    ++player.selected_bank;
    const int banks = player.weapon_mode != kGunsChosen ? craft.launchers : craft.gun_banks;
    if (player.selected_bank >= banks) {
        player.selected_bank = 0;
        // Past the last bank the kind changes, if there is something to change to. Guns without
        // any warheads start again at bank 0, and so do launchers on a craft without guns.
        if (player.weapon_mode == kGunsChosen && HasAnyWarheads(craft)) {
            player.weapon_mode = kWarheadsChosen;
            // An empty first launcher is passed over, since AnnounceWeapon looks up the warhead
            // type of the selected one.
            if (craft.warhead_type[0] == kNoObject) player.selected_bank = 1;
            LoseLock(hand.slot);
            PrepareLauncher(craft);
        } else if (craft.gun_banks != 0) {
            player.weapon_mode = kGunsChosen;
        }
    }
    AnnounceWeapon(hand);
}

void ChangeLauncherMode(const Hand& hand)
{
    constexpr int kBothMessages = 28, kSingleMessages = 18;
    // The bits in which the two modes differ. Flipping them turns one mode into the other and
    // leaves the rest of launcher_mode, such as the mark for the next tube, untouched.
    constexpr int kBothBit = kOneTube ^ kBothTubes;
    const int launcher = hand.player.selected_bank;
    std::uint8_t& flags = hand.craft->launcher_mode[launcher];
    flags ^= kBothBit;
    hand.Say((flags & kBothBit ? kBothMessages : kSingleMessages) +
             GetWarheadNumber(hand.craft->warhead_type[launcher]));
}

void ChangeBankMode(const Hand& hand)
{
    constexpr int kModeMessages = 4;
    const int bank = hand.player.selected_bank;
    const CraftTypeRecord& type = GetCraftType(*hand.craft);
    const int guns = type.bank_guns[bank];
    // A single gun has no other mode, so there is no message; ChangeFireMode still makes its
    // sound.
    if (guns == 1) return;
    int mode = hand.craft->fire_mode[bank] + 1;
    // The wrap comes before the test for pairs, so a mode past the last one starts over at
    // kSingle. A bank of two or three guns then skips kPaired and goes on to kAllGuns.
    if (mode > kAllGuns) mode = kSingle;
    if (mode == kPaired && guns != 4) mode = kAllGuns;  // only four guns make pairs
    hand.craft->fire_mode[bank] = static_cast<std::uint8_t>(mode);
    // The new mode starts from the type's first gun, wherever the old one had got to in its
    // sequence.
    hand.craft->bank_first_gun[bank] = type.bank_first_gun[bank];
    hand.Say(kModeMessages + mode);
}

void ChangeFireMode(const Hand& hand, int)
{
    if (hand.player.weapon_mode != kGunsChosen)
        ChangeLauncherMode(hand);
    else
        ChangeBankMode(hand);
    hand.Sound(kSoundDone);
}

// ---- Beam and countermeasures

void SwitchBeam(const Hand& hand, int)
{
    constexpr int kNoCharge = 255, kFullPower = 0xffff;
    constexpr int kOnMessages = 236, kNoTargetMessages = 248;
    // Indexed directly by beam_fitted, so it has to have an entry for each kind from 0 to 4.
    constexpr int kSounds[] = {0, kSoundTowStart, kSoundJamStart, kSoundVeilStart, kSoundLampStart};
    CraftRecord& craft = *hand.craft;
    // Asked before CheckSystem, so that a craft without a beam gets its own message and not a
    // report on the system.
    if (!hand.IsFitted(kBeamBit)) return hand.Say(kMessageNoBeam);
    if (!hand.CheckSystem(kBeamBit)) return;
    const int kind = craft.beam_fitted;
    // The beam can be switched off at any charge, but switched on only with some energy left.
    if (craft.beam_active) {
        craft.beam_active = 0;
        craft.beam_power = 0;
        hand.Sound(kSoundClick);
        hand.Say(kMessageBeamOff + kind);
    } else if (craft.beam_energy > 0) {
        craft.beam_active = 1;
        craft.beam_power = kFullPower;
        // The beam goes on without a target too, and only the message differs: kind 2 gives 238
        // with a target and 250 without. A veil needs no target and always gets the first sort.
        hand.Say((hand.HasTarget() || kind == kVeil ? kOnMessages : kNoTargetMessages) + kind);
        hand.Sound(kSounds[kind]);
    } else {
        hand.Sound(kSoundClick);
        hand.Say(kNoCharge);
    }
}

void UseCountermeasure(const Hand& hand, int)
{
    constexpr int kNoneMessages = 362, kJammerOn = 367, kDecoyAway = 370;
    constexpr int kJammerSeconds = 10, kJammerSound = 18, kDecoySound = 20;
    CraftRecord& craft = *hand.craft;
    if (!hand.CheckSystem(kCountermeasureBit, kSystemGoneText)) return;
    // Still cooling down: the key does nothing, without a message or a sound.
    if (craft.countermeasure_cooldown != 0) return;
    const int kind = craft.countermeasure_kind;
    // Catches an empty rack before the count is lowered below, so that the count can't go under 0.
    if (kind == 0 || craft.countermeasure_count == 0) {
        hand.Say(kNoneMessages + kind);
        hand.Sound(kSoundClick);
    } else if (kind == kTimedJammer) {
        // Adds to the time that is left instead of replacing it: with 4 still on the timer,
        // another use makes it 14.
        craft.countermeasure_timer += kJammerSeconds;
        // Groups with kNeverDepletes get the same effect without losing one from the count.
        if (!HasStatus(world.objects[hand.row].flight_group, kNeverDepletes))
            --craft.countermeasure_count;
        hand.Say(kJammerOn);
        hand.Sound(kJammerSound);
    } else if (LaunchCountermeasure(hand.row) != kNoRow) {
        hand.Say(kDecoyAway);
        hand.Sound(kDecoySound);
    }
}

// ---- The joystick's buttons, which also come as keys

void PickTarget(const Hand& hand, int)
{
    // While the stick steers the camera, neither this nor Fire reaches the craft;
    // SwitchCameraSteering sets the flag.
    if (!hand.player.steers_camera) SetPlayerTarget(FindTargetUnderSight(hand.slot), hand.slot);
}

void Fire(const Hand& hand, int)
{
    if (!hand.player.steers_camera) FirePrimaryForPlayer(hand.slot);
}

// These entries lack kOnce, unlike the view keys for flight. 'c' is free to mean a countermeasure
// here because its other use, centring the map, is limited to kOnMap.
constexpr KeyCommand kKeys[] = {
    {'w', kInFlight, SelectNextWeapon},
    {'x', kInFlight, ChangeFireMode},
    {'b', kInFlight, SwitchBeam},
    {'c', kInFlight, UseCountermeasure},
    {Alt('1'), kInFlight | kNotOnCourse, PickTarget},
    {kPrimaryFireButton, kInFlight, Fire},
};

}  // namespace

KeyTable GetWeaponKeys()
{
    return kKeys;
}
