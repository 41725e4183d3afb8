// Four lamps warn the player of an attacking craft, an aiming turret, a beam and a warhead lock.
#include <algorithm>

#include "ai/pilots.h"
#include "cockpit/instruments/instruments.h"
#include "cockpit/instruments/target_facts.h"
#include "cockpit/panel.h"
#include "player/target_geometry.h"
#include "player/wingmen.h"
#include "world/combat/craft_systems.h"
#include "world/combat/shots.h"
#include "world/combat/weapons.h"
#include "world/reports.h"

namespace {

// One record collects the threats of all craft. AddThreatsOf only adds to it, so a craft that is
// no threat cannot put out a lamp that another one has lit.
struct Threats {
    bool attack = false, turret = false;
    int beam = 0;        // its kind
    int lock_ticks = 0;  // of the lock that has grown longest
};

bool HasFiringLaser(const CraftRecord& craft)
{
    for (int bank = 0; bank < craft.gun_banks; ++bank)
        if (IsLaserBank(craft.bank_kind[bank]) && craft.fire_mode[bank] != kHoldFire) return true;
    return false;
}

// Returns the kind of the craft's beam if that is switched on and does harm, else 0.
int GetHostileBeam(const CraftRecord& craft)
{
    const bool harms = craft.beam_fitted == kHoldingBeam || craft.beam_fitted == kDisablingBeam;
    return harms && craft.beam_active && craft.beam_energy != 0 ? craft.beam_fitted : 0;
}

// The same gun number indexes the hardpoints of the craft and the guns of its type, which name the
// component that carries the gun. A turret whose component is no longer intact does not count,
// even if its target is still set.
bool HasTurretOn(int row, int target)
{
    const CraftRecord& craft = world.craft[row];
    for (int gun = 0; gun < craft.gun_count; ++gun)
        if (craft.hardpoint[gun].kind == kTurretHardpoint &&
            craft.hardpoint_target[gun].row == target &&
            craft.component_state[GetCraftType(craft).guns[gun].component] == kComponentIntact)
            return true;
    return false;
}

bool HasUnderSight(int player, int row)
{
    constexpr std::uint32_t kReach = 0x10000;  // 1.6 km
    return EstimateDistanceBetween(row, world.players[player].craft_row) < kReach &&
           LookAlongSight(row, AimTest::Wide, player).in_view;
}

// A computer pilot is judged by its attack run, a player by the chosen target and weapon. Since
// seeks requires aims, a lock counts only while it is meant for the player's own craft.
void AddThreatsOf(int row, const OwnCraft& own, Threats& threats)
{
    const CraftRecord& craft = world.craft[row];
    const int pilot = world.objects[row].player, target = GetPilotsTarget(row);
    bool aims = false, seeks = false;
    if (pilot < 0) {
        aims = IsOnAttackRun(row, own.row);
        seeks = aims && craft.manoeuvre == Manoeuvre::RocketAttack;
        threats.attack |= aims && HasFiringLaser(craft);
    } else {
        const PlayerRecord& player = world.players[pilot];
        aims = target == own.row;
        seeks = aims && player.weapon_mode != kGunsChosen;
        // A recent hit is enough on its own. Otherwise the other player must have guns chosen and
        // the own craft near and in view, as merely choosing it as a target is no attack.
        threats.attack |=
            WasHitLatelyBy(own.row, row) || (aims && !seeks && HasUnderSight(pilot, own.row));
    }
    const bool has_turrets = GetGroupOf(row).status != kNoTurrets;
    // A ship with turrets needs no run at its target to turn a beam on it.
    if ((aims || (has_turrets && target == own.row)) && GetHostileBeam(craft) != 0)
        threats.beam = GetHostileBeam(craft);
    // Only the longest lock is kept: locks of 40 and 90 ticks leave 90, which sets the state of
    // the lamp.
    if (seeks) threats.lock_ticks = std::max<int>(threats.lock_ticks, craft.lock_ticks);
    threats.turret |= has_turrets && HasTurretOn(row, own.row);
}

Threats FindThreats(const OwnCraft& own)
{
    Threats threats;
    for (int row = 0; row < kCraftRows; ++row)
        if (row != own.row && IsCraft(row) && !world.craft[row].IsDisabled() &&
            world.craft[row].state == CraftState::Flying)
            AddThreatsOf(row, own, threats);
    return threats;
}

int GetLockState(const Threats& threats)
{
    constexpr int kBlinks = 4 * kTicksPerSecond;  // then the lamp burns steadily
    // The lock must last longer than four seconds to count as held. Until then the state falls
    // back to kNoLock in the dark half of each blink, so lamp and tone pulse together.
    return threats.lock_ticks > kBlinks            ? kLockHolds
           : threats.lock_ticks > 0 && IsBlinkOn() ? kLockThreatens
                                                   : kNoLock;
}

}  // namespace

// This updates the tone without drawing a lamp. DrawThreatWarnings also updates it, from the same
// kind of search.
void SoundIncomingLock(const OwnCraft& own)
{
    UpdateIncomingLockTone(GetLockState(FindThreats(own)));
}

void DrawThreatWarnings(const OwnCraft& own)
{
    constexpr int kAttackLamp = 90, kTurretLamp = 91, kBeamLamp = 92, kLockLamp = 93;
    const Threats threats = FindThreats(own);
    SetElementImage(InBank(kAttackLamp), threats.attack);
    SetElementImage(InBank(kTurretLamp), threats.turret);
    // The kind of the beam itself selects the picture, and 0 means that no harmful beam was found.
    // If several craft qualify, the one in the highest row decides.
    SetElementImage(InBank(kBeamLamp), threats.beam);
    const int lock_state = GetLockState(threats);
    SetElementImage(InBank(kLockLamp), lock_state);
    UpdateIncomingLockTone(lock_state);
}
