// Lasers and turrets.
#include <algorithm>
#include <bitset>
#include <optional>

#include "ai/orders.h"
#include "ai/target_search.h"
#include "ai/warheads.h"
#include "world/combat/shots.h"
#include "world/combat/weapons.h"
#include "world/contacts/collision.h"
#include "world/contacts/model_hits.h"
#include "world/objects/objects.h"
#include "world/objects/type_tables.h"

namespace {

using enum BuiltinPlan;

AimErrors GetAimErrors(const AiContext& ai, int target_row)
{
    const Direction aim = GetDirectionBetween(ai.row, target_row);
    const std::uint16_t pitch = ai.craft.pitch_command;  // the object's own pitch follows it
    return {GetAngleBetween(aim.heading, ai.object.heading), GetAngleBetween(aim.pitch, pitch),
            aim.distance};
}

// Returns the distance from which a pilot fires. Shots need longer to catch a target that flies
// away, so he waits until he is nearer.
std::uint32_t GetLaserRange(const AiContext& ai, int target_row)
{
    constexpr int kRanges[] = {0x6000, 0x8000, 0xa000};
    int range = kRanges[ai.skill_band];
    const ObjectExtension* target = GetExtension(target_row);
    if (!target) return range;
    const SpaceObject& object = world.objects[target_row];
    if (target->speed > 25) {
        const std::uint16_t angle = GetAngleBetween(object.heading, ai.object.heading);
        range -= angle < 0x2000 ? 0x4000 : angle < 0x5000 ? 0x2000 : 0;
    }
    if (IsGiantClass(object.object_class)) range += 0x6000;
    return range;
}

GunMode GetFireMode(const AiContext& ai, int target_row, const AimErrors& aim)
{
    if (!aim.IsBelow(0x800) || aim.distance >= GetLaserRange(ai, target_row)) return kHoldFire;
    return aim.distance < 0x2000 ? kAllGuns : aim.distance < 0x4000 ? kPaired : kSingle;
}

void SetLasers(AiContext& ai, GunMode mode)
{
    constexpr std::uint8_t kBursts[] = {3, 4, 5};
    const bool disabling = ai.MissionPlan() == disableldr1pln && ai.craft.target_chosen;
    for (int bank = 0; bank < ai.craft.gun_banks; ++bank) {
        const bool fits_order = (ai.craft.bank_kind[bank] == kIonBolt) == disabling;
        ai.craft.fire_mode[bank] = fits_order ? mode : kHoldFire;
        ai.craft.burst_left[bank] = kBursts[ai.skill_band];
    }
}

}  // namespace

bool FighterShootOrder(AiContext& ai)
{
    if (ai.craft.IsDisabled()) return false;
    const int target = ai.craft.target_word;
    if (!IsTargetAlive(ai.row, target)) {
        SetLasers(ai, kHoldFire);
        return false;
    }
    const AimErrors aim = GetAimErrors(ai, target);
    SetLasers(ai, GetFireMode(ai, target, aim));
    FireWarheads(ai, aim);
    return false;
}

// ---- Turrets

namespace {

constexpr int kChoosingPeriod = kTicksPerSecond;       // from one choice to the next
constexpr std::int16_t kNoTarget = -1;                 // of a turret
enum Bolts : std::uint8_t { kLasers = 0, kIons = 1 };  // what a turret has as its ammunition

// One turret that looks for a target. Those of the flagship measure from its middle, for they fire
// from whichever side of its hull is nearest to the target. They also share out the targets.
class TurretSight {
public:
    TurretSight(const AiContext& ai, int slot)
        : ai_(ai),
          is_flagship_(ai.object.type == kFlagship),
          from_(is_flagship_ ? ai.object.position : GetGunPosition(ai.row, slot)),
          reach_(0x10000 + (is_flagship_ ? object_types[kFlagship].size : 0))
    {
    }
    const Vector32& Place() const { return from_; }
    bool SharesOutTargets() const { return is_flagship_; }

    int CountAlreadyAiming(int row) const
    {
        int count = 0;
        for (int slot = 0; slot < ai_.craft.gun_count; ++slot)
            count += ai_.craft.hardpoint_target[slot].row == row;
        return count;
    }
    // Notes the candidate if it is the nearest yet, in reach and not behind the ship's own hull.
    void Consider(int row, Nearest& nearest) const
    {
        constexpr std::uint32_t kForEachOther = 0x8000;
        std::uint32_t distance = GetDistance(row);
        if (is_flagship_) distance += kForEachOther * CountAlreadyAiming(row);
        if (distance < nearest.distance && distance < reach_ && MayFireAt(row))
            nearest.Offer(row, distance);
    }
    bool Reaches(int row) const { return GetDistance(row) < reach_ && MayFireAt(row); }

private:
    std::uint32_t GetDistance(int row) const
    {
        return ApproxDistance(world.objects[row].position - from_);
    }
    bool MayFireAt(int row) const
    {
        if (IsCaptor(ai_, row)) return false;
        return is_flagship_ || !IsHullInTheWay(ai_.row, from_, world.objects[row].position);
    }

    const AiContext& ai_;
    bool is_flagship_;
    Vector32 from_;
    std::uint32_t reach_;
};

// An attacker who is being boarded or disabled is not shot to pieces meanwhile.
bool IsSpared(const AiContext& ai, int attacker)
{
    if (attacker != ai.craft.target_word || !GetCraft(attacker)) return false;
    return GetBuiltinPlan(ai.craft.plan) == board2pln ||
           (ai.MissionPlan() == disableldr1pln && world.craft[attacker].front_shield == 0);
}

void ForgetLostAttacker(AiContext& ai)
{
    if (!IsTargetAlive(ai.row, GetAttacker(ai))) ai.craft.attacker_row = kNoRow;
}

int FindTurretAttacker(const AiContext& ai, const TurretSight& sight)
{
    constexpr int kEnoughTurrets = 2;
    const int attacker = GetAttacker(ai);
    if (attacker != kNoRow && !IsSpared(ai, attacker) && sight.Reaches(attacker)) {
        const bool enough =
            sight.SharesOutTargets() && sight.CountAlreadyAiming(attacker) >= kEnoughTurrets;
        return enough ? kNoRow : attacker;  // the others are free for the order's targets
    }
    Nearest nearest;
    for (int row = 0; row < kCraftRows; ++row)
        if (IsCraft(row) && world.craft[row].target_word == ai.row &&
            IsAttackRun(world.craft[row].manoeuvre) && IsTargetAlive(ai.row, row))
            sight.Consider(row, nearest);
    return nearest.row;
}

// Visits the turrets whose time to choose has come, whether they have a target or not.
template <class Choose>
void ForEachDueTurret(AiContext& ai, Choose choose)
{
    for (int slot = 0; slot < ai.craft.gun_count; ++slot)
        if (ai.craft.hardpoint[slot].kind == kTurretHardpoint &&
            ai.craft.hardpoint_target[slot].cooldown <= 0)
            choose(slot, ai.craft.hardpoint_target[slot]);
}

}  // namespace

bool GunnerSelfDefenseOrder(AiContext& ai)
{
    if (!HasStatus(ai.group, kMuteTurrets)) {
        ForEachDueTurret(ai, [&](int slot, HardpointTarget& turret) {
            turret.row = kNoTarget;
            ai.craft.hardpoint[slot].ammunition = kLasers;
            if (!CanCrewFire(ai.craft)) return;
            ForgetLostAttacker(ai);
            const int target = FindTurretAttacker(ai, TurretSight(ai, slot));
            if (target == kNoRow) return;
            turret.row = static_cast<std::int16_t>(target);
            turret.cooldown += 2 * kChoosingPeriod;
        });
    }
    // Larger craft answer warheads with their launchers (MissileDefenseOrder).
    if (ai.object.object_class == kFighterClass) DefendAgainstWarheads(ai);
    return false;
}

namespace {

// Only large ships and craft that lie still count: others soon get out of the way.
bool IsFriendInTheWay(const AiContext& ai, const Vector32& from, int target_row)
{
    for (int row = 0; row < kCraftRows; ++row) {
        if (row == ai.row || row == target_row || !IsCraft(row) || IsHostile(ai.row, row) ||
            (!IsLargeCraftClass(world.objects[row].object_class) &&
             world.extensions[row].speed != 0))
            continue;
        Contact contact = LoadContact(ai.row, row);
        contact.mover = {from, world.objects[target_row].position};  // the way of the shot
        if (HitTestModel(contact, ai.row, row) != 0) return true;
    }
    return false;
}

// The craft that turrets may fire at by one pair of criteria, found once for all turrets.
struct TurretCandidates {
    TargetCriteria criteria;
    std::bitset<kCraftRows> craft;
};

TurretCandidates MarkTurretCandidates(const AiContext& ai, const TargetCriteria& criteria,
                                      bool only_working)
{
    TurretCandidates candidates = {criteria, {}};
    for (int row = 0; row < kCraftRows; ++row)
        candidates.craft[row] = row != ai.row && IsCraft(row) && IsTargetAlive(ai.row, row) &&
                                (!only_working || IsWorking(ai.row, row)) &&
                                MatchesCriteria(row, criteria);
    return candidates;
}

// Finds the nearest target. In older missions turrets fire at it through friends, too.
int ChooseTurretTarget(const AiContext& ai, const TurretCandidates& candidates,
                       const TurretSight& sight)
{
    Nearest nearest;
    for (int row = 0; row < kCraftRows; ++row)
        if (candidates.craft[row]) sight.Consider(row, nearest);
    for (int row = kExtraBase; row < kObjectRows; ++row)
        if (MayPilotsTarget(row) && MatchesCriteria(row, candidates.criteria))
            sight.Consider(row, nearest);
    const bool is_blocked = world.mission_version == kNewestMission && nearest.row != kNoRow &&
                            IsFriendInTheWay(ai, sight.Place(), nearest.row);
    return is_blocked ? kNoRow : nearest.row;
}

bool HasTurrets(const CraftRecord& craft)
{
    return std::ranges::any_of(GetCraftType(craft).bank_mode,
                               [](int mode) { return mode == kTurretBank; });
}

}  // namespace

bool GunnerOffenseOrder(AiContext& ai)
{
    constexpr PlanSet kDisablingPlans = {starshipdisablepln, disableldr1pln};
    // The orders of these plans name friends: the turrets fire at whoever attacks them.
    constexpr PlanSet kProtectingPlans = {starshipprotectpln, starshipescortpln, caprespondldr1pln,
                                          escortldr1pln};
    if (!CanCrewFire(ai.craft) || HasStatus(ai.group, kMuteTurrets) || !HasTurrets(ai.craft))
        return false;
    const BuiltinPlan plan = ai.MissionPlan();
    const bool disabling = kDisablingPlans.Has(plan);
    std::optional<TurretCandidates> first, second;

    ForEachDueTurret(ai, [&](int slot, HardpointTarget& turret) {
        if (turret.row != kNoTarget) return;  // GunnerSelfDefenseOrder lets targets go
        turret.cooldown += kChoosingPeriod;
        ai.craft.hardpoint[slot].ammunition = kLasers;
        const TurretSight sight(ai, slot);
        int target = kNoRow;
        const SearchRules near = {.near_enemies = true, .from = &sight.Place()};
        if (kProtectingPlans.Has(plan)) {
            target = FindOrderThreat(ai, ai.craft.current_order, near);
        } else if (plan == capescortersldr1pln) {  // the order names the escorted craft
            target = FindOrderEscorter(ai, ai.craft.current_order, near);
        } else {
            if (!first) {
                first = MarkTurretCandidates(ai, GetFirstCriteria(ai.Order()), disabling);
                second = MarkTurretCandidates(ai, GetSecondCriteria(ai.Order()), disabling);
            }
            target = ChooseTurretTarget(ai, *first, sight);
            if (target == kNoRow) target = ChooseTurretTarget(ai, *second, sight);
        }
        if (target == kNoRow) return;
        turret.row = static_cast<std::int16_t>(target);
        turret.cooldown += kChoosingPeriod;  // once more: it stays with the target
        ai.craft.hardpoint[slot].ammunition = disabling ? kIons : kLasers;
    });
    return false;
}
