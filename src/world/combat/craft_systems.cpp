/*
 * Advances the shields, guns, beams and warhead locks of all craft by one step, and then the guns
 * of mines. Beam effects are cleared first; then players' craft lock and use their beams, and once
 * a game second each craft recharges; guns follow in a pass of their own. Beams add to a sum in
 * the target's record that the gun pass reads, so these passes cannot be merged. A recharge
 * setting counts from neutral: neutral changes nothing, and anything below it drains. Computer
 * pilots get new settings just before each recharge.
 */
#include "world/combat/craft_systems.h"

#include <algorithm>

#include "ai/pilots.h"
#include "player/target_geometry.h"
#include "profile/settings.h"
#include "world/combat/component_damage.h"
#include "world/combat/large_craft.h"
#include "world/combat/mine_guns.h"
#include "world/combat/ship_systems.h"
#include "world/combat/weapons.h"
#include "world/message_numbers.h"
#include "world/objects/type_tables.h"
#include "world/reports.h"
#include "world/sound_numbers.h"
#include "world/world.h"

namespace {

constexpr int kShieldRate = 20, kBeamRate = 125;  // a second, for each step of the setting
constexpr int kShipShieldRate = 5;                // the same, for each shield generator of a ship
constexpr int kBeamTicks = kTicksPerSecond / 4;   // in which a firing beam uses up kBeamRate
constexpr int kTicksToLock = 3 * kTicksPerSecond;
constexpr int kMaxLockOn = 0x7fff;  // ticks
constexpr std::uint32_t kBeamReach = 0x20000;
constexpr std::uint32_t kLockRange = 101805, kLargeLockRange = 244332;  // 2.5 and 6 km

// Turrets are left out, so the recharge setting neither fills nor drains them.
bool IsChargedGun(const Hardpoint& gun)
{
    return gun.kind != 0 && gun.kind != kTurretHardpoint;
}

bool HasChargeLeft(const CraftRecord& craft)
{
    for (int i = 0; i < craft.gun_count; ++i)
        if (craft.hardpoint[i].charge > 0) return true;
    return false;
}

// ---- A computer pilot's energy

// Returns how many units of charge a pilot may now move from the guns to the front shield. Better
// pilots move more.
int GetTransferBudget(int rank, bool shield_is_down)
{
    // Stands for no limit: the transfer then ends when the guns are empty or the shield is full.
    constexpr int kAll = 10000;
    if (shield_is_down) return rank < 2 ? 250 : rank == 2 ? 500 : kAll;
    constexpr int kClockMasks[kAiRanks] = {0, 0, 15, 7, 3, 1};  // every 16, 8, 4 or 2 seconds
    const int mask = kClockMasks[rank];
    // True when all bits of the mask are set: rank 3, with mask 7, acts at seconds 7, 15, 23 and
    // so on. A mask of 0 would match every second, so it is ruled out first, and ranks 0 and 1
    // move nothing while the shield still stands.
    return mask != 0 && (world.clock.seconds & mask) == mask ? 100 : 0;
}

void MoveChargeToShield(CraftRecord& craft, int budget, int shield_per_unit, int full)
{
    const int slots = craft.gun_count;
    int charge = 0;
    // Only positive charges are summed, so the sum reaches 0 just when no gun has any left.
    // Without guns it is 0 from the start, and the remainder by slots is never taken.
    for (int i = 0; i < slots; ++i) charge += std::max<int>(craft.hardpoint[i].charge, 0);
    // Takes one unit from each gun in turn. An empty gun uses up its turn and a unit of the
    // budget, so with two of four guns empty a budget of 100 moves only 50.
    for (int slot = 0; budget > 0 && charge > 0; --budget, slot = (slot + 1) % slots) {
        if (craft.hardpoint[slot].charge <= 0) continue;
        --craft.hardpoint[slot].charge;
        --charge;
        craft.front_shield += shield_per_unit;
        // The last unit may lift the shield a little above full, by up to 31 when a unit is worth
        // 32. AddShieldEnergy cuts this off when it next changes that side.
        if (craft.front_shield >= full) return;
    }
}

void RechargeLowGuns(CraftRecord& craft)
{
    int slots = 0, charge = 0;
    for (int i = 0; i < craft.gun_count; ++i) {
        // Hardpoints of kind 0 must not pull the mean down. If there are no others, the setting
        // stays as it is and nothing is divided by zero.
        if (craft.hardpoint[i].kind == 0) continue;
        ++slots;
        charge += craft.hardpoint[i].charge;
    }
    if (slots == 0) return;
    const int mean = charge / slots;
    craft.gun_recharge = mean < 32 ? kRechargeFull : mean < 96 ? kRechargeHigh : kRechargeNeutral;
}

void ManageFighterEnergy(int row)
{
    CraftRecord& craft = world.craft[row];
    const SpaceObject& object = world.objects[row];
    const int rank = world.groups[object.flight_group].ai_rank;
    // The steps below change a setting only while it is neutral, so the fast guns and the lowered
    // shields chosen here stand. Ranks below 3 keep neutral shields, which may still be raised if
    // the front one is down.
    if (craft.manoeuvre == Manoeuvre::Jink) {  // the less goes into the shields, the faster it is
        craft.shield_recharge = rank >= 5   ? kRechargeOff
                                : rank >= 3 ? kRechargeLow
                                            : kRechargeNeutral;
        craft.gun_recharge = kRechargeHigh;
    }
    const int full = GetShieldMaximum(craft);
    if (craft.front_shield < full) {
        const bool is_down = craft.front_shield < 1;
        const int shield_per_unit = object.type == kBarrow ? 32 : 4;
        // The guns recharge fast, for their charge goes into the shield.
        if (craft.gun_recharge == kRechargeNeutral) craft.gun_recharge = kRechargeFull;
        if (is_down && craft.shield_recharge == kRechargeNeutral)
            craft.shield_recharge = kRechargeFull;
        MoveChargeToShield(craft, GetTransferBudget(rank, is_down), shield_per_unit, full);
    }
    if (craft.gun_recharge == kRechargeNeutral) RechargeLowGuns(craft);
}

// Chooses how a computer pilot's craft recharges. Returns its shield rate, which larger craft have
// only on "Hard": there capital ships with a damaged hull regain their shields.
int ManageComputerEnergy(int row)
{
    CraftRecord& craft = world.craft[row];
    const SpaceObject& object = world.objects[row];
    // Each second starts from neutral, so no choice outlasts the state that led to it.
    craft.shield_recharge = craft.gun_recharge = kRechargeNeutral;
    if (object.object_class == kFighterClass) {
        if (craft.systems_fitted & kShieldBit) ManageFighterEnergy(row);
        return kShieldRate;
    }
    if (object.object_class != kCapitalShipClass || world.mission.difficulty != Difficulty::Hard)
        return 0;
    craft.shield_recharge = kRechargeHigh;
    if (craft.hull_damage == 0) return 0;
    // Relies on the numbers of these types lying next to each other. Two standing generators give
    // a rate of 10 and none gives 0, while other capital ships count as having one.
    const bool has_generators = object.type >= kBarbican && object.type <= kFlagship;
    return kShipShieldRate * (has_generators ? CountStandingShieldGenerators(row) : 1);
}

// ---- Once a game second

void RechargeShields(int row, int rate)
{
    CraftRecord& craft = world.craft[row];
    if (world.objects[row].type == kDredge) rate *= 2;
    if (!(craft.systems_working & kShieldBit) || rate == 0) return;
    // One step above neutral at rate 20 brings 20 points a second, or 10 for each side in even
    // mode.
    AddShieldEnergyByMode(craft, (craft.shield_recharge - kRechargeNeutral) * rate);
}

void RechargeGuns(int row)
{
    CraftRecord& craft = world.craft[row];
    const SpaceObject& object = world.objects[row];
    if (craft.systems_working & kLaserBit) {
        constexpr int kBoostDrain = 4;  // steps of the setting
        const int setting =
            craft.gun_recharge - kRechargeNeutral - (craft.IsBoosted() ? kBoostDrain : 0);
        // With the boost on, a neutral setting becomes -4 and costs each gun 8 units a second, or
        // 12 with the factor 3.
        const int change = setting * (HasThriftyGuns(object.type) ? 3 : 2);
        for (int i = 0; i < craft.gun_count; ++i) {
            Hardpoint& gun = craft.hardpoint[i];
            if (IsChargedGun(gun)) gun.charge = std::clamp(gun.charge + change, 0, kFullCharge);
        }
    }
    // Tested after the guns have changed, so the boost ends in the same second as the last charge.
    if (craft.IsBoosted() && !HasChargeLeft(craft)) {
        craft.SetBoost(false);
        ShowFlightMessage(kMessageBoostOff, object.player);
        PlaySoundEffect(kSoundBoostOff, row, object.player);
    }
}

void ChangeBeamEnergy(int row, int amount)
{
    CraftRecord& craft = world.craft[row];
    craft.beam_energy = std::clamp(craft.beam_energy + amount, 0, kFullBeam);
    // Only a beam that runs dry while active is switched off. Since it is inactive afterwards, the
    // message comes once. The messages must lie in the order of the beam kinds.
    if (craft.beam_energy != 0 || !craft.beam_active) return;
    craft.beam_active = 0;
    craft.beam_power = 0;
    ShowFlightMessage(kMessageBeamOff + craft.beam_fitted, world.objects[row].player);
}

void RunDownJammer(int row)
{
    CraftRecord& craft = world.craft[row];
    // A timer at 0 stays there; otherwise the rest runs only in the second in which it reaches 0.
    // Decoys run down too, but without a message.
    if (craft.countermeasure_timer == 0 || --craft.countermeasure_timer != 0) return;
    if (craft.countermeasure_kind == kTimedJammer)
        ShowFlightMessage(kMessageJammerOff, world.objects[row].player);
}

void RechargeCraft(int row, int shield_rate)
{
    const CraftRecord& craft = world.craft[row];
    RechargeShields(row, shield_rate);
    RechargeGuns(row);
    if (craft.systems_working & kBeamBit)
        ChangeBeamEnergy(row, (craft.beam_recharge - kRechargeNeutral) * kBeamRate);
    RunDownJammer(row);
}

// ---- A player's craft, every step

bool CanLockOnTarget(int row, int player)
{
    const PlayerRecord& record = world.players[player];
    const int object_class = world.objects[record.target].object_class;
    // A giant is measured to the targeted component, so no lock builds on a distant part even if
    // the rest of the ship is near.
    const std::uint32_t distance =
        IsGiantClass(object_class)
            ? GetDistanceToComponent(row, record.target, record.target_component)
            : GetDirectionBetween(row, record.target).distance;
    return distance < (IsLargeCraftClass(object_class) ? kLargeLockRange : kLockRange) &&
           LookAlongSight(record.target, AimTest::Wide, player).in_view;
}

void UpdateLockOn(int row, int player)
{
    PlayerRecord& record = world.players[player];
    CraftRecord& craft = world.craft[row];
    if (record.weapon_mode == kGunsChosen) return;
    // Cleared first, so that each early return below leaves the player without a lock.
    record.warhead_lock_state = 0;
    if (!IsInUse(record.target) || !HasWarheads(craft, record.selected_bank)) {
        craft.lock_ticks = 0;
        return;
    }
    if (!CanLockOnTarget(row, player)) {  // the lock is lost faster than it was built
        // Steps of 4 ticks take off 6, so a lock built up over 300 ticks is gone after 200.
        craft.lock_ticks = std::max(0, craft.lock_ticks - step.ticks * 3 / 2);
        return;
    }
    // Jamming halves the gain. Rounding up lets a step of a single tick still count.
    const int gain = IsJamming(record.target) ? (step.ticks + 1) / 2 : +step.ticks;
    // Ticks mount beyond what a lock needs, so after a short loss of sight a lock held for long is
    // back at once. The cap limits that reserve.
    craft.lock_ticks = std::min(kMaxLockOn, craft.lock_ticks + gain);
    constexpr int kLocking = 1, kLocked = 2;
    const int needed = world.objects[row].type == kBarrow ? kTicksToLock / 2 : kTicksToLock;
    record.warhead_lock_state = craft.lock_ticks < needed ? kLocking : kLocked;
}

// Lets the player's beam act on the target. Returns the target's row while the beam holds it, else
// kNoRow.
int HoldTargetWithBeam(const CraftRecord& craft, int player)
{
    const std::uint16_t target = world.players[player].target;
    if (!IsCraft(target) || world.craft[target].state != CraftState::Flying) return kNoRow;
    const SightView view = LookAlongSight(target, AimTest::Wide, player);
    if (!view.in_view || view.distance >= kBeamReach) return kNoRow;
    if (IsJamming(target)) {
        if (!IsNoticeShown(kMessageBeamJammed)) ShowFlightMessage(kMessageBeamJammed, player);
        return kNoRow;
    }
    // Beam kinds above these two hold the target but leave no effect on it. The caller has made
    // sure that a beam is fitted, so place 0 is not touched.
    if (craft.beam_fitted <= kDisablingBeam)
        world.craft[target].beam_effects[craft.beam_fitted] += craft.beam_power;
    return target;
}

void UpdateBeam(int row, int player)
{
    PlayerRecord& record = world.players[player];
    const CraftRecord& craft = world.craft[row];
    const bool works = (craft.systems_working & kBeamBit) && craft.beam_active &&
                       craft.beam_fitted && !record.dead;
    int held = kNoRow;
    if (works) {
        if (record.beam_countdown == 0) {
            record.beam_countdown = kBeamTicks;
            // A beam in use costs 125 about four times a second, so only a recharge setting four
            // steps above neutral makes up for it. If this empties it, its power becomes 0, and in
            // this step it still holds the target but adds nothing.
            ChangeBeamEnergy(row, -kBeamRate);
        }
        held = HoldTargetWithBeam(craft, player);
    }
    // Beams of all players act on their targets, but the held row and the sound loop belong to the
    // local player alone.
    if (player != local_flight.player) return;
    local_flight.beam_target_row = held;
    if (craft.beam_fitted) UpdateBeamWeaponLoop(works, player);
}

void SilenceInHangars(int row)
{
    const int team = GetGroupOf(row).team;
    for (int other = 0; other < kCraftRows; ++other) {
        const SpaceObject& object = world.objects[other];
        const bool has_hangar = object.object_class == kCapitalShipClass ||
                                object.type == kLockgate || object.type == kRoadstead;
        if (IsCraft(other) && has_hangar && !IsAllied(team, world.extensions[other].team))
            SilenceInHangar(row, other);
    }
}

// ---- Guns that are ready, every step

void FireBurst(int row, int bank)
{
    CraftRecord& craft = world.craft[row];
    // A rest shorter than one step counts as over: with steps of 5 ticks a bank with 4 left fires,
    // and one with 5 waits.
    if (craft.fire_mode[bank] == kHoldFire || craft.bank_cooldown[bank] >= step.ticks) return;
    if ((craft.systems_working & kLaserBit) && craft.state == CraftState::Flying)
        FireGuns(row, bank);
    craft.bank_cooldown[bank] += 2 * step.ticks;  // computer pilots fire a little slower
    craft.bank_ready_at[bank] += 2 * step.ticks;
    // The burst runs down even if the craft could not shoot, so no shots are saved up for later. A
    // count of 3 gives three turns; a count of 0 ends after this one.
    if (craft.burst_left[bank] > 0) --craft.burst_left[bank];
    if (craft.burst_left[bank] == 0) craft.fire_mode[bank] = kHoldFire;
}

void UpdateGuns(int row)
{
    CraftRecord& craft = world.craft[row];
    const bool is_computer = !world.objects[row].IsFlownByPlayer();
    // A disabling beam stops the cooldown of the banks as well as their bursts. Turrets and
    // launchers below go on.
    if (craft.beam_effects[kDisablingBeam] == 0)
        for (int bank = 0; bank < craft.gun_banks; ++bank) {
            craft.bank_cooldown[bank] = std::max(0, craft.bank_cooldown[bank] - step.ticks);
            if (is_computer) FireBurst(row, bank);
        }
    for (int slot = 0; slot < craft.gun_count; ++slot)
        if (craft.hardpoint[slot].kind == kTurretHardpoint &&
            craft.hardpoint_target[slot].row != -1)
            FireTurret(row, slot, craft.hardpoint_target[slot].row);
    for (int bank = 0; bank < craft.launchers; ++bank)
        craft.launcher_cooldown[bank] = std::max(0, craft.launcher_cooldown[bank] - step.ticks);
}

void UpdateMines()
{
    for (int row = kExtraBase; row < kObjectRows; ++row)
        if (IsInUse(row) && world.objects[row].object_class == kMineClass) UpdateMineGun(row);
}

}  // namespace

std::int32_t GetShieldMaximum(const CraftRecord& craft)
{
    // Holds for each side: a type with shield 100 can have 200 in front and 200 at the rear.
    return 2 * GetCraftType(craft).shield;
}

void AddShieldEnergy(CraftRecord& craft, int side, int amount)
{
    // A negative amount drains the side, down to 0 at most. What exceeds the maximum is lost and
    // does not pass to the other side.
    SetShield(craft, side, std::clamp(GetShield(craft, side) + amount, 0, GetShieldMaximum(craft)));
}

ShieldSide GetChosenShieldSide(const CraftRecord& craft)
{
    // Even mode would give the front here, so AddShieldEnergyByMode tests for it before asking.
    return craft.shield_mode == kRearAlone ? kRearShield : kFrontShield;
}

void AddShieldEnergyByMode(CraftRecord& craft, int amount)
{
    if (craft.shield_mode == kEven) {
        // Halves are rounded toward zero, so an odd amount loses a point: 25 gives 12 to each
        // side.
        AddShieldEnergy(craft, kFrontShield, amount / 2);
        AddShieldEnergy(craft, kRearShield, amount / 2);
    } else {
        AddShieldEnergy(craft, GetChosenShieldSide(craft), amount);
    }
}

void HoldFire(CraftRecord& craft)
{
    for (int bank = 0; bank < 2; ++bank) craft.fire_mode[bank] = kHoldFire;
    // A row of -1 is what makes UpdateGuns pass a turret over.
    for (int slot = 0; slot < kHardpoints; ++slot) craft.hardpoint_target[slot].row = -1;
}

bool IsJamming(int row)
{
    const CraftRecord* craft = GetCraft(row);
    return craft && craft->countermeasure_kind == kTimedJammer && craft->countermeasure_timer != 0;
}

void UpdateCraftSystems()
{
    // The countdown is shared, so all craft recharge in the same step.
    const bool is_new_second = world.countdowns[kCraftSystemsCountdown] == 0;
    if (is_new_second) world.countdowns[kCraftSystemsCountdown] = kTicksPerSecond;

    // Needs a loop of its own: cleared in the next one, a craft in a later row would lose what a
    // beam from an earlier row had just added.
    for (int row = 0; row < kCraftRows; ++row)
        for (int i = 0; i < 5; ++i) world.craft[row].beam_effects[i] = 0;
    for (int row = 0; row < kCraftRows; ++row) {
        if (!IsCraft(row)) continue;
        const int player = world.objects[row].player;
        if (player >= 0) {
            UpdateLockOn(row, player);
            UpdateBeam(row, player);
            SilenceInHangars(row);
        }
        if (is_new_second)
            RechargeCraft(row, player >= 0 ? kShieldRate : ManageComputerEnergy(row));
    }
    // Guns come last, for by now all beams have acted on their craft.
    for (int row = 0; row < kCraftRows; ++row)
        if (IsCraft(row) && world.craft[row].disabled_timer == 0) UpdateGuns(row);
    UpdateMines();
}
