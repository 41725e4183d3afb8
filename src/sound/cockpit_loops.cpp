// Sounds that last as long as their cause: the craft's engine and beam, locks, whatever holds or
// burns the craft, and others that pass by. Every step starts and stops them as needed.
#include <algorithm>

#include "base/units.h"
#include "profile/engine_options.h"
#include "profile/settings.h"
#include "sound/effects.h"
#include "sound/flight_sound.h"
#include "sound/sound_slots.h"
#include "world/combat/craft_systems.h"
#include "world/combat/ship_systems.h"
#include "world/message_numbers.h"
#include "world/objects/objects.h"
#include "world/objects/type_tables.h"
#include "world/reports.h"
#include "world/sound_numbers.h"
#include "world/world.h"

namespace {

// What the loops must remember between two steps.
struct {
    int engine = 0, wake = 0;  // the slots that play for them, 0 none
} running_loops;

void KeepLoop(int slot, int volume, int priority = kOwnPriority)
{
    if (!CountSlotSounds(slot))
        QueueSound(slot, {.loop = true, .priority = priority, .volume = volume, .pan = kCentre});
}

void SetLoop(int slot, bool on, int volume)
{
    if (on && volume > 0)
        KeepLoop(slot, volume);
    else
        StopSlotSound(slot);
}

// Returns the local player's craft, or null if there is none or it is lost.
const CraftRecord* GetOwnCraft()
{
    const PlayerRecord& player = GetOwnPlayer();
    return IsCraft(player.craft_row) && !player.dead ? &world.craft[player.craft_row] : nullptr;
}

// ---- Engines

// What the pilot of a craft hears of its engine. Types that nobody flies have no row.
constexpr int kTovanEngine = 67, kDredgeEngine = 68, kBarbEngine = 69, kKelmarinEngine = 70,
              kPlinthEngine = 71;
constexpr struct EngineLoop {
    int first_type, last_type;
    int slot, hertz;  // the pitch is that of a closed throttle
} kEngineLoops[] = {
    {kHackle, kHackle, kTovanEngine, 11000},  {kDredge, kDredge, kDredgeEngine, 5500},
    {kBarb, kBarb, kBarbEngine, 5500},        {kSwivel, kSwivel, kTovanEngine, 11000},
    {kFinial, kOriel, kKelmarinEngine, 5500}, {kBarrow, kBarrow, kPlinthEngine, 11000},
    {kSpall, kSpall, kBarbEngine, 5500},      {kFid, kOffcut, kTovanEngine, 11000},
    {kPlinth, kPlinth, kPlinthEngine, 11000}};

// What others hear of a craft that passes them. Silent types have no row.
constexpr int kKelmarinPass = kSoundFirstPassing, kHeavyPass = 73, kTovanPass = 74,
              kDredgePass = 75, kBarbPass = 76, kShipPass = 77;
constexpr struct PassingSound {
    int first_type, last_type;
    int slot;
} kPassingSounds[] = {{kHackle, kHackle, kTovanPass},   {kDredge, kDredge, kDredgePass},
                      {kBarb, kBarb, kBarbPass},        {kSwivel, kSwivel, kTovanPass},
                      {kFinial, kOriel, kKelmarinPass}, {kBarrow, kBarrow, kHeavyPass},
                      {kSpall, kSpall, kBarbPass},      {kFid, kOffcut, kTovanPass},
                      {kPlinth, kVane, kHeavyPass},     {kOx, kOx, kHeavyPass},
                      {kMerlon, kBartizan, kShipPass}};

template <class Row, std::size_t kRows>
const Row* FindRowOfType(const Row (&table)[kRows], int type)
{
    for (const Row& row : table)
        if (type >= row.first_type && type <= row.last_type) return &row;
    return nullptr;
}

int GetEngineVolume()
{
    return engine_options.sound_effects_on && settings.sfx_engine
               ? ScaleVolume(settings.sfx_engine_volume)
               : 0;
}

// The engine's pitch follows the throttle. Its volume stays as it was when the loop began.
void UpdateEngineSound(const CraftRecord* craft)
{
    constexpr int kHertzPerPercent = 55;
    const int volume = GetEngineVolume();
    const EngineLoop* loop = nullptr;
    if (craft && volume > 0 && (craft->systems_working & kEngineBit))
        loop = FindRowOfType(kEngineLoops, world.objects[GetOwnPlayer().craft_row].type);
    const int slot = loop ? loop->slot : 0;
    if (running_loops.engine != slot) StopSlotSound(running_loops.engine);
    running_loops.engine = slot;
    if (!loop) return;
    SetSlotSoundParam(slot, SoundParam::Frequency,
                      loop->hertz + ToPercent(craft->throttle) * kHertzPerPercent);
    KeepLoop(slot, ScaleByFraction(static_cast<std::uint16_t>(volume), craft->throttle) / 2);
}

// Warns a player who comes into the wake of another craft, whose engines burn his own, and sounds
// while he is in it.
void UpdateWake(const CraftRecord* craft)
{
    constexpr int kPriority = 65;
    const PlayerRecord& player = GetOwnPlayer();
    int slot = 0;
    if (craft && player.hazard_object != kNoRow) {
        const int type = world.objects[player.hazard_object].type;
        slot = type >= kBarbican && type <= kFlagship ? kSoundLargeWake : kSoundWake;
    }
    if (slot != running_loops.wake) {
        StopSlotSound(running_loops.wake);
        if (slot) ShowFlightMessage(kMessageSteerClear, local_flight.player);
    }
    running_loops.wake = slot;
    if (!slot || GetEngineVolume() == 0) return;
    // The switch is that of the engines, the volume that of the world outside.
    const int volume =
        std::min(player.hazard_strength * settings.sfx_exterior_volume * 4 / 10, kFullVolume);
    SetSlotSoundParam(slot, SoundParam::Volume, volume);
    KeepLoop(slot, volume, kPriority);
}

// Says whether the craft has come close to the player's with its last move.
bool ComesClose(int row, int own_row)
{
    constexpr int kNear = 1024;
    const int reach = object_types[world.objects[row].type].size + kNear;
    const Vector32 way = world.objects[row].position - world.objects[own_row].position;
    const Vector32 way_before = world.extensions[row].previous - world.extensions[own_row].previous;
    return ApproxDistance(way) < reach && ApproxDistance(way_before) >= reach;
}

void PlayPassingCraft(int own_row)
{
    for (int row = 0; row < kCraftRows; ++row) {
        const CraftRecord& craft = world.craft[row];
        if (row == own_row || !IsCraft(row) || craft.state != CraftState::Flying ||
            craft.IsDisabled() || world.extensions[row].speed == 0)
            continue;
        const PassingSound* sound = FindRowOfType(kPassingSounds, world.objects[row].type);
        if (sound && ComesClose(row, own_row))
            PlaySoundEffect(sound->slot, row, local_flight.player);
    }
}

// ---- What others do to the craft

void UpdateBeamHitLoops(const CraftRecord* craft)
{
    constexpr int kCreaks[] = {kSoundHeldCreak, kSoundHeldCreak + 1}, kOneIn16 = 4096;
    const int volume = GetInteriorVolume();
    const bool is_held = craft && craft->beam_effects[kHoldingBeam] != 0;
    SetLoop(kSoundHeld, is_held, volume);
    const bool creaks_already = std::ranges::any_of(kCreaks, CountSlotSounds);
    if (!is_held) {
        for (const int creak : kCreaks) StopSlotSound(creak);
    } else if (!creaks_already && GetLocalRandom() < kOneIn16) {
        SetLoop(kCreaks[GetLocalRandom() & 1], true, volume);
    }
    SetLoop(kSoundJammed, craft && craft->beam_effects[kDisablingBeam] != 0, volume / 2);
}

void UpdateCountermeasureLoop(const CraftRecord* craft)
{
    SetLoop(kSoundJammer,
            craft && craft->countermeasure_kind == kTimedJammer && craft->countermeasure_timer != 0,
            GetInteriorVolume() / 4);
}

}  // namespace

void UpdateCockpitSounds()
{
    if (step.predicting) return;
    const CraftRecord* craft = GetOwnCraft();
    UpdateCountermeasureLoop(craft);
    UpdateEngineSound(craft);
    UpdateBeamHitLoops(craft);
    UpdateWake(craft);
    if (craft && GetEngineVolume() > 0) PlayPassingCraft(GetOwnPlayer().craft_row);
}

// ---- Locks and beams, switched on and off by the callers

void UpdateLockTones(int state)
{
    const int volume = GetInteriorVolume();
    SetLoop(kSoundLocking, state == kSightLocking || state == kSightWouldHit, volume);
    SetLoop(kSoundLocked, state == kSightLocked, volume);
}

// A lock that tightens keeps the first tone beside its own. While the lamp blinks, its dark phases
// end both.
void UpdateIncomingLockTone(int lock)
{
    const int volume = GetInteriorVolume();
    if (lock != kLockThreatens) SetLoop(kSoundIncomingLock, lock == kLockHolds, volume / 2);
    if (lock != kLockHolds) SetLoop(kSoundIncomingSeeker, lock == kLockThreatens, volume / 3);
}

void UpdateBeamWeaponLoop(bool on, int player)
{
    // By the kind of beam, from 1. Each begins with a sound of its own, which the key plays.
    constexpr struct {
        int start, free, holding;
    } kBeams[] = {{kSoundTowStart, kSoundTowStart + 1, kSoundTowStart + 2},
                  {kSoundJamStart, kSoundJamStart + 1, kSoundJamStart + 2},
                  {kSoundVeilStart, kSoundVeilStart + 1, kSoundVeilStart + 1},
                  {kSoundLampStart, kSoundLampStart + 1, kSoundLampStart + 1}};
    if (step.predicting || player != local_flight.player) return;
    const int row = world.players[player].craft_row;
    if (!on || !IsCraft(row) || world.craft[row].beam_fitted == 0) {
        // The start's sound plays on, since the host may not know yet that the beam is on.
        for (const auto& beam : kBeams)
            for (const int slot : {beam.free, beam.holding}) StopSlotSound(slot);
        return;
    }
    const auto& beam = kBeams[std::min<int>(world.craft[row].beam_fitted, std::size(kBeams)) - 1];
    if (CountSlotSounds(beam.start)) return;
    const bool holds = local_flight.beam_target_row != kNoRow;
    const int wanted = holds ? beam.holding : beam.free, other = holds ? beam.free : beam.holding;
    if (other != wanted) StopSlotSound(other);
    SetLoop(wanted, true, GetEffectVolume(kInCockpit, wanted));
}
