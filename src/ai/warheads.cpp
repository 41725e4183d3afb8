/*
 * Everything here turns on the table of shots in flight, which is searched afresh whenever a craft
 * must know what is coming at it or what is already on its way to a target. A craft that finds a
 * warhead homing on it spends a countermeasure. A craft in a rocket attack works out what its
 * target calls for, lets its lock grow from decision to decision, and launches once the lock is
 * old enough. Larger ships run through their launcher slots and send missiles at incoming warheads
 * first, and at attackers only if there are none. A shot can itself be the target of another shot,
 * which is how decoys and interceptors are recognised.
 */
#include "ai/warheads.h"

#include <algorithm>

#include "ai/orders.h"
#include "ai/steering.h"
#include "ai/target_search.h"
#include "player/target_selection.h"
#include "world/combat/craft_systems.h"
#include "world/combat/ship_systems.h"
#include "world/combat/shots.h"
#include "world/combat/weapons.h"
#include "world/objects/objects.h"
#include "world/objects/type_tables.h"

namespace {

// Returns the first match in row order, not the nearest, or kNoRow. The test is called only for
// rows that hold a weapon, so it need not check that itself.
template <class Test>
int FindShot(Test test)
{
    for (int row = kShotBase; row < kShotEnd; ++row)
        if (world.objects[row].type >= kFirstWeaponType && test(row)) return row;
    return kNoRow;
}

}  // namespace

bool CanCrewFire(const CraftRecord& craft)
{
    return craft.state != CraftState::Dying && !craft.IsDisabled() && craft.disabled_timer == 0;
}

// The row must lie from kShotBase up to kShotEnd, for it is turned into an index without a check.
// The target may be a craft or another shot. A shot with homing 0 does not count, even if its
// target_row still names the target.
bool IsHomingOn(int shot_row, int target_row)
{
    const ShotRecord& shot = world.shots[shot_row - kShotBase];
    return world.objects[shot_row].type >= kFirstWeaponType && shot.homing != 0 &&
           shot.target_row == target_row;
}

// ---- Coming in

int FindIncomingWarhead(const AiContext& ai, bool swift_ones_too)
{
    // Indexed by skill band, so better pilots notice warheads sooner. Light missiles are noticed
    // at three times the distance: in the lowest band at 0x1800 instead of 0x800.
    constexpr int kThreatRanges[] = {0x800, 0x1000, 0x1800};
    const int range = kThreatRanges[ai.skill_band];
    return FindShot([&](int row) {
        const int type = world.objects[row].type;
        const bool is_light = type == kMissile || (swift_ones_too && type == kSwiftMissile);
        return IsHomingOn(row, ai.row) &&
               IsObjectWithinRange(ai, row, is_light ? 3 * range : range);
    });
}

void UseCountermeasure(AiContext& ai, bool prolong_jammer)
{
    constexpr int kSeconds = 10;
    CraftRecord& craft = ai.craft;
    if (craft.countermeasure_kind != kTimedJammer) {
        LaunchDecoy(ai);
    } else if (craft.countermeasure_count != 0 && (craft.systems_working & kCountermeasureBit) &&
               (craft.countermeasure_timer == 0 || prolong_jammer)) {
        // Time is added, not set anew: a jammer with 4 left that is prolonged runs for 14. Each
        // use costs one charge, unless the group never runs out.
        craft.countermeasure_timer += kSeconds;
        if (!HasStatus(ai.group, kNeverDepletes)) --craft.countermeasure_count;
    }
}

void DefendAgainstWarheads(AiContext& ai)
{
    const int warhead = FindIncomingWarhead(ai);
    if (warhead == kNoRow || !(ai.craft.systems_working & kCountermeasureBit)) return;
    // A decoy homes on the warhead it is to stop, so one that already does so means this warhead
    // is dealt with. Without this test another decoy would go out at each call.
    const bool has_decoy = ai.craft.countermeasure_kind != kTimedJammer &&
                           FindShot([&](int row) {
                               return world.objects[row].type == kDecoy && IsHomingOn(row, warhead);
                           }) != kNoRow;
    if (!has_decoy) UseCountermeasure(ai);
}

// ---- Firing at the target

namespace {

constexpr int kEnoughHeavyOnes = 16, kEnoughStunningOnes = 2;  // on their way to one target

// What kind of warhead a target calls for, how many of them, and from how far.
struct WarheadNeed {
    bool heavy;
    int per_run, at_once;  // by one craft, and by all together
    std::uint32_t range;
};

WarheadNeed GetWarheadNeed(const AiContext& ai, const SpaceObject& target)
{
    constexpr std::uint32_t k6Km = 0x3ba6c, k5Km = 0x31b5a, kTwoAndAHalfKm = 0x18dad;
    // In the newest missions light craft call for heavy warheads as well, with the larger numbers
    // and the longer range.
    const bool heavy =
        IsLargeCraftClass(target.object_class) ||
        (world.mission_version == kNewestMission && target.object_class == kLightCraftClass);
    if (!heavy) return {.heavy = false, .per_run = 1, .at_once = 2, .range = kTwoAndAHalfKm};
    return {.heavy = true,
            .per_run = 6,
            .at_once = kEnoughHeavyOnes,
            .range = ai.skill_band == kBestBand ? k6Km : k5Km};
}

// In the newest missions, warheads that stun serve against large craft too.
bool IsStunning(int type)
{
    return world.mission_version == kNewestMission &&
           (type == kStunMissile || type == kStunTorpedo);
}

// Stunning warheads pass for heavy ones whatever their own class, but only where IsStunning allows
// it.
bool Suits(int type, bool heavy)
{
    constexpr int kLightClass = 1, kHeavyClass = 2;
    return GetWeaponKind(type).warhead_class == (heavy ? kHeavyClass : kLightClass) ||
           (heavy && IsStunning(type));
}

// Returns the damage that a warhead does. Hits on large hulls do less.
std::uint32_t GetEffect(int type, int target_class)
{
    // A warhead of damage 160 counts as 10 against a giant, as 40 against an escort ship and in
    // full against others. The division drops the remainder.
    const int weaker_by = IsGiantClass(target_class)         ? 16
                          : target_class == kEscortShipClass ? 4
                                                             : 1;
    return GetWeaponKind(type).damage / weaker_by;
}

// Returns how much more damage the pilot wants to do. Who is to disable shoots down the shield, and
// goes on a little when the hull is hurt already.
std::uint32_t GetWantedDamage(const AiContext& ai, const CraftRecord& target)
{
    // With shield 300, hull 1000 and hull damage 150, an attacker who is to destroy wants 1150,
    // and one who is to disable wants 300 + 100 = 400. At hull damage 50 the latter wants just the
    // 300. Once the result is 0, no warhead is worth launching.
    const int hull = target.hull_strength;
    if (ai.MissionPlan() == BuiltinPlan::disableldr1pln)
        return target.front_shield + (target.hull_damage > hull / 10 ? hull / 10 : 0);
    return target.front_shield + hull - target.hull_damage;
}

// Returns the effect of what flies at the target, and of one more warhead from each bank.
std::uint32_t GetEffectUnderWay(const AiContext& ai, int target_row, bool heavy)
{
    const int target_class = world.objects[target_row].object_class;
    std::uint32_t effect = 0;
    for (int bank = 0; bank < ai.craft.launchers; ++bank)
        if (Suits(ai.craft.warhead_type[bank], heavy))
            effect += GetEffect(ai.craft.warhead_type[bank], target_class);
    // Shots from all launchers count here, not just this craft's own, so several attackers do not
    // spend more on one target than it needs.
    for (int row = kShotBase; row < kShotEnd; ++row)
        if (IsHomingOn(row, target_row)) effect += GetEffect(world.objects[row].type, target_class);
    return effect;
}

int CountWarheadsAt(int target_row, bool heavy)
{
    int count = 0;
    for (int row = kShotBase; row < kShotEnd; ++row) {
        const int type = world.objects[row].type;
        // A stunning warhead counts as 16 / 2 = 8, so that two of them fill the heavy limit of 16
        // by themselves.
        if (IsHomingOn(row, target_row) && Suits(type, heavy))
            count += heavy && IsStunning(type) ? kEnoughHeavyOnes / kEnoughStunningOnes : 1;
    }
    return count;
}

// A target that one more warhead would destroy is left to the guns.
bool IsWorthAWarhead(const AiContext& ai, int target_row, bool heavy)
{
    // Say 400 is wanted and the craft has one suitable bank of effect 150. With one such warhead
    // in flight the sum is 300 and another may go; with two it is 450 and the target is left.
    return GetEffectUnderWay(ai, target_row, heavy) < GetWantedDamage(ai, world.craft[target_row]);
}

bool MayLaunchAt(const AiContext& ai, int target_row, const WarheadNeed& need)
{
    const CraftRecord& craft = ai.craft;
    return craft.manoeuvre == Manoeuvre::RocketAttack && craft.disabled_timer == 0 &&
           craft.beam_effects[kDisablingBeam] == 0 && craft.warheads_this_run < need.per_run &&
           IsWorthAWarhead(ai, target_row, need.heavy) &&
           CountWarheadsAt(target_row, need.heavy) < need.at_once;
}

// Lets the lock-on grow while the target is in sight, or else shrink. Returns whether it is.
bool UpdateLock(AiContext& ai, const AimErrors& aim, std::uint32_t range)
{
    constexpr std::uint16_t kThreeQuarters = 0xc000;
    constexpr int kMostTicks = 0x7fff;
    const int period = ai.craft.decision_period;
    if (aim.IsBelow(0x300) && aim.distance < range) {
        // Below the best band the lock grows at three quarters of the rate at which it is lost: a
        // period of 40 ticks adds 30 in sight, but takes away 40 out of sight.
        const int gain = ai.skill_band == kBestBand
                             ? period
                             : ScaleByFraction(static_cast<std::uint16_t>(period), kThreeQuarters);
        ai.craft.lock_ticks =
            static_cast<std::uint16_t>(std::min(ai.craft.lock_ticks + gain, kMostTicks));
        return true;
    }
    // Stopping at 0 matters because the value is stored unsigned: below zero it would wrap round
    // to a huge number and pass for a full lock.
    ai.craft.lock_ticks = static_cast<std::uint16_t>(std::max(ai.craft.lock_ticks - period, 0));
    return false;
}

void LaunchAt(AiContext& ai, int target_row, bool heavy, bool in_a_hurry)
{
    constexpr int kStunnedLongEnough = 5 * kTicksPerSecond;
    CraftRecord& craft = ai.craft;
    const CraftTypeRecord& type = GetCraftType(craft);
    for (int bank = 0; bank < craft.launchers; ++bank) {
        const int kind = craft.warhead_type[bank];
        // A target that stays disabled for 5 more seconds gets no further stunning warheads, while
        // banks with other heavy ones still fire.
        const bool is_stunned = world.craft[target_row].disabled_timer >= kStunnedLongEnough;
        if (craft.launcher_cooldown[bank] != 0 || !Suits(kind, heavy) ||
            (heavy && IsStunning(kind) && is_stunned))
            continue;
        const int first = craft.hardpoint[type.launcher_first[bank]].ammunition;
        const int second = craft.hardpoint[type.launcher_last[bank]].ammunition;
        // The fuller tube goes next, which keeps the two even: with 3 and 4 left the second fires,
        // with 4 and 4 the first.
        craft.launcher_mode[bank] = in_a_hurry       ? kBothTubes
                                    : first < second ? kSecondTubeNext | kOneTube
                                                     : kOneTube;
        craft.target_component = static_cast<std::uint16_t>(ChooseTargetComponent(ai, target_row));
        FireLauncher(ai.row, bank);
        ++craft.warheads_this_run;
        // On small craft each warhead needs a lock of its own.
        if (IsLighterThanTransport(world.objects[target_row].object_class)) craft.lock_ticks = 0;
    }
}

}  // namespace

// Meant for one call per decision, since the lock changes by a whole decision period each time.
void FireWarheads(AiContext& ai, const AimErrors& aim)
{
    const int target = ai.craft.target_word;
    if (!GetCraft(target) || IsVeiled(target)) return;
    const WarheadNeed need = GetWarheadNeed(ai, world.objects[target]);
    // The order counts: when no launch is allowed, UpdateLock is not reached and the lock stays as
    // it was.
    if (!MayLaunchAt(ai, target, need) || !UpdateLock(ai, aim, need.range)) return;

    // Good pilots wait longer, for a longer lock guides the warhead better.
    const bool in_a_hurry = ai.skill_band == kBestBand && ai.craft.IsHullWeak();
    // Gives 2, 4 and 6 seconds for the three bands, and 3 for a best-band pilot whose hull is
    // weak.
    const int seconds = 2 * (ai.skill_band + 1) / (in_a_hurry ? 2 : 1);
    if (ai.craft.lock_ticks >= seconds * kTicksPerSecond)
        LaunchAt(ai, target, need.heavy, in_a_hurry);
}

// Applies the same test of worth as the launch itself, so a target that needs no more warheads
// gives false even with full racks. Range and lock play no part here.
bool RocketsOnBoardOrder(AiContext& ai)
{
    const int target = ai.craft.target_word;
    if (!GetCraft(target)) return false;
    const bool heavy = GetWarheadNeed(ai, world.objects[target]).heavy;
    if (!IsWorthAWarhead(ai, target, heavy)) return false;
    for (int bank = 0; bank < ai.craft.launchers; ++bank)
        if (Suits(ai.craft.warhead_type[bank], heavy) && HasWarheads(ai.craft, bank)) return true;
    return false;
}

// ---- A large ship's launchers

namespace {

constexpr std::uint32_t kDefenceRange = 0x40000, kTooNearToIntercept = 0x4000;

// Only well-guided shots count. LaunchFromHardpoint gives its missiles a homing value from 3 to 6,
// so those with 5 or 6 claim the warhead, while 3 or 4 leave it open to another launcher.
bool IsBeingIntercepted(int warhead_row)
{
    constexpr int kGoodGuidance = 5;
    return FindShot([&](int row) {
               return IsHomingOn(row, warhead_row) &&
                      world.shots[row - kShotBase].homing >= kGoodGuidance;
           }) != kNoRow;
}

std::uint32_t GetDistanceFrom(const Vector32& from, int row)
{
    return ApproxDistance(world.objects[row].position - from);
}

// Looks only at warheads that home on this ship, not on its friends. Distances are measured from
// the launcher, so slots far apart on one hull may choose differently.
int FindWarheadToIntercept(const AiContext& ai, const Vector32& from)
{
    Nearest nearest{.distance = kDefenceRange};
    for (int row = kShotBase; row < kShotEnd; ++row) {
        if (!IsHomingOn(row, ai.row)) continue;
        const std::uint32_t distance = GetDistanceFrom(from, row);
        if (distance > kTooNearToIntercept && !IsBeingIntercepted(row))
            nearest.Offer(row, distance);
    }
    return nearest.row;
}

// Shots by other ships are left out, so each defender sends up to two of its own at an attacker
// before it turns to the next.
int CountOwnShotsAt(const AiContext& ai, int row)
{
    int count = 0;
    for (int shot = kShotBase; shot < kShotEnd; ++shot)
        count += IsHomingOn(shot, row) && world.extensions[shot].launcher == ai.row;
    return count;
}

int FindAttackerInRange(const AiContext& ai, const Vector32& from)
{
    constexpr int kEnoughShots = 2;
    Nearest nearest{.distance = kDefenceRange};
    for (int row = 0; row < kCraftRows; ++row)
        if (row != ai.row && IsCraft(row) && IsThreatTo(ai.row, row) && !IsCaptor(ai, row) &&
            IsTargetAlive(ai.row, row) && CountOwnShotsAt(ai, row) < kEnoughShots)
            nearest.Offer(row, GetDistanceFrom(from, row));
    return nearest.row;
}

// Launches with the launcher's target in place of the craft's own, which comes back afterwards.
void LaunchFromHardpoint(AiContext& ai, int slot, int target_row)
{
    constexpr int kDecisionsToReload = 20;
    CraftRecord& craft = ai.craft;
    // The launch call takes no target, so it has to come from the craft's record. Row and serial
    // are swapped and put back together, because the serial belongs to the object in that row.
    const std::uint16_t own_target = craft.target_word, own_serial = craft.target_serial;
    craft.target_word = static_cast<std::uint16_t>(target_row);
    craft.target_serial = world.objects[target_row].serial;
    craft.target_component = static_cast<std::uint16_t>(ChooseTargetComponent(ai, target_row));
    const int shot = LaunchWarheadFromSlot(ai.row, slot, craft.hardpoint[slot].kind, kNoLauncher);
    craft.target_word = own_target;
    craft.target_serial = own_serial;
    // If no shot came into being, the reload time is not set and the slot may try again at the
    // next decision.
    if (ShotRecord* record = GetShot(shot)) {
        record->homing = 3 + GetGameRandom() % 4;
        craft.hardpoint[slot].reload = kDecisionsToReload;
    }
}

void DefendFromHardpoint(AiContext& ai, int slot)
{
    Hardpoint& launcher = ai.craft.hardpoint[slot];
    const int component = GetCraftType(ai.craft).guns[slot].component;
    const bool is_missile = launcher.kind == kMissile || launcher.kind == kSwiftMissile;
    if (!is_missile || launcher.ammunition == 0 ||
        ai.craft.component_state[component] != kComponentIntact)
        return;
    // Reached only by an intact launcher with missiles left, so reloading stands still otherwise.
    // After a launch sets 20, the next 20 calls count down and the 21st may fire.
    if (launcher.reload != 0) {
        --launcher.reload;
        return;
    }
    const Vector32 from = GetGunPosition(ai.row, slot);
    int target = FindWarheadToIntercept(ai, from);
    if (target == kNoRow) target = FindAttackerInRange(ai, from);
    // Written even when nothing was found, so that an old target does not linger in the record.
    ai.craft.hardpoint_target[slot].row = static_cast<std::int16_t>(target);
    if (target != kNoRow) LaunchFromHardpoint(ai, slot, target);
}

}  // namespace

// Works through its side effects and returns false in every case. Slots act one after another, so
// a later one already sees the missiles that earlier ones have just launched and can pick another
// target.
bool MissileDefenseOrder(AiContext& ai)
{
    const CraftRecord& craft = ai.craft;
    if (!CanCrewFire(craft) || ai.object.object_class == kFighterClass) return false;
    const CraftTypeRecord& type = GetCraftType(craft);
    for (int bank = 0; bank < craft.launchers; ++bank)
        for (int slot = type.launcher_first[bank]; slot <= type.launcher_last[bank]; ++slot)
            DefendFromHardpoint(ai, slot);
    return false;
}
