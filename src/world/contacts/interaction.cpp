#include "world/contacts/interaction.h"

#include "ai/manoeuvres.h"
#include "ai/pilots.h"
#include "base/bounded_list.h"
#include "world/combat/damage.h"
#include "world/combat/destruction.h"
#include "world/combat/shots.h"
#include "world/contacts/bounce.h"
#include "world/contacts/collision.h"
#include "world/contacts/hit_code.h"
#include "world/contacts/hits.h"
#include "world/contacts/player_contacts.h"
#include "world/contacts/threat_lists.h"
#include "world/jump_stage.h"
#include "world/message_numbers.h"
#include "world/mission/training_course.h"
#include "world/reports.h"
#include "world/scoring/kill_credit.h"
#include "world/sound_numbers.h"
#include "world/world.h"

namespace {

constexpr int kNewbornSeconds = 3;              // in which craft do not collide
constexpr std::int32_t kLatestRebuild = 32767;  // ticks after which a list is built anew anyway

bool IsShot(int row)
{
    return IsShotClass(world.objects[row].object_class);
}

bool IsObstacle(int row)
{
    return row >= kExtraBase;
}

bool Flies(int row, Manoeuvre manoeuvre)
{
    return world.craft[row].manoeuvre == manoeuvre;
}

bool HasPlan(int row, const PlanSet& plans)
{
    return plans.Has(GetBuiltinPlan(world.craft[row].plan));
}

bool IsSupplying(int row)  // its order is to board and hand over
{
    return IsCraft(row) &&
           GetBuiltinPlan(world.craft[row].mission_plan) == BuiltinPlan::boardtogivepln;
}

// Says whether the craft just arrives, flies into a hangar, or follows its leader into one or to
// this ship.
bool IsComingOrGoing(int row, int ship)
{
    constexpr PlanSet kPlans = {BuiltinPlan::exithangarpln, BuiltinPlan::outofhyperspacepln,
                                BuiltinPlan::enterhangarpln};
    constexpr PlanSet kAtHangar = {BuiltinPlan::exithangarpln, BuiltinPlan::enterhangarpln};
    if (HasPlan(row, kPlans)) return true;
    const int leader = world.craft[row].leader;
    if (!HasPlan(row, {BuiltinPlan::followhomeevadepln}) || !IsCraft(leader)) return false;
    // A wingman is held in his place and cannot steer round the ship that his leader flies home to.
    return HasPlan(leader, kAtHangar) || world.craft[leader].target_word == ship;
}

bool CannotEvade(int row)  // it docks, jumps out or sets something down
{
    return IsTiedUp(row) || Flies(row, Manoeuvre::Board) || Flies(row, Manoeuvre::IntoHyperspace);
}

// ---- A computer pilot's craft

// It meets obstacles alone: other craft have it in their lists, and meet it there.
void MeetAsSmallCraft(int row, int other)
{
    Contact contact = LoadContact(row, other);
    if (!IsObstacle(other) || !TestObstacle(contact, row, other)) return;
    if (world.mission.collisions)
        ApplyDamage(row, kHitAsWhole, other, kFrontShield);
    else
        BounceObjects(row, other);
}

void MeetAsLargeCraft(int row, int other)
{
    const CraftRecord& craft = world.craft[row];
    if (!IsCraft(other) || other == craft.carried_row ||
        (Flies(row, Manoeuvre::Board) && craft.target_word == other) ||
        IsComingOrGoing(other, row) || CannotEvade(other))
        return;
    Contact contact = LoadContact(other, row);  // it is the other that runs into this one's hull
    const HitCode hit = TestCollision(contact, other, row);
    if (!hit) return;
    ApplyDamage(row, hit, other, kFrontShield);
    ApplyDamage(other, kHitAsWhole, row, kFrontShield);
}

// ---- A shot

// Says whether the craft is docked to the player who fired, and supplies him: he cannot shoot it.
bool IsSupplyingPlayer(int row, int launcher)
{
    return IsSupplying(row) && Flies(row, Manoeuvre::Board) &&
           world.craft[row].manoeuvre_phase == kDocked &&
           world.craft[row].target_word == launcher && world.objects[launcher].IsFlownByPlayer();
}

// Counts a hit for one of two shots that meet: for a bolt, or else for the warhead that was aimed
// at the other.
void CountShotMeetingShot(int row, int other)
{
    if (!IsWarhead(world.objects[row].type))
        CountWeaponHit(row);
    else if (!IsWarhead(world.objects[other].type))
        CountWeaponHit(other);
    else if (GetShot(row)->target_row == other)
        CountWeaponHit(row);
    else if (GetShot(other)->target_row == row)
        CountWeaponHit(other);
}

void MeetAsShot(int row, int other)
{
    const int launcher = world.extensions[row].launcher;
    if (IsCraft(other) && IsSupplyingPlayer(other, launcher)) return;
    Contact contact = LoadContact(row, other);
    if (IsObstacle(other)) {
        if (world.mission.course_on || !TestObstacle(contact, row, other)) return;
        CountWeaponHit(row);
        ApplyObstacleHit(contact, row, other);
        return;
    }
    const HitCode hit = TestCollision(contact, row, other);
    if (!hit) return;
    if (other < kCraftRows) {
        CountWeaponHit(row);
        ApplyShotHit(contact, row, other, hit);
        return;
    }
    CountShotMeetingShot(row, other);
    DestroyObject(row, GetImpactType(world.objects[row].type));
    DestroyObject(other, kExplosion);
}

// ---- A player's craft

void MeetObstacleAsPlayer(int row, int other)
{
    Contact contact = LoadContact(row, other);
    if (world.mission.course_on || !TestObstacle(contact, row, other)) return;
    BounceObjects(row, other);  // damaged or not, unlike a computer pilot's craft
    if (!world.mission.collisions) return;
    const int group = world.objects[row].flight_group;
    const int other_group = world.objects[other].flight_group;
    ApplyDamage(row, kHitAsWhole, other, kFrontShield);
    // An invulnerable craft spares what it rams, too.
    if (!HasStatus(group, kInvulnerable) && !HasStatus(other_group, kInvulnerable))
        ApplyObstacleHit(contact, row, other);
}

void MeetAsPlayer(int row, int other)
{
    if (world.craft[row].last_contact == other) return;  // it still spins from that contact
    if (IsObstacle(other)) {
        MeetObstacleAsPlayer(row, other);
        return;
    }
    if (IsSupplying(other) && world.craft[other].target_word == row) return;
    Contact contact = LoadContact(row, other);
    const HitCode hit = TestCollision(contact, row, other);
    if (!hit) return;
    const int player = world.objects[row].player;
    if (world.mission.course_on) {
        ReturnToCourse(row);
        PlaySoundEffect(GetGameRandom() & 0x8000 ? kSoundHardHullBlow : kSoundHullBlow, row,
                        player);
        return;
    }
    const int object_class = world.objects[other].object_class;
    if (IsSmallCraftClass(object_class)) {
        BounceObjects(row, other);
        ShowFlightMessage(kMessageContact, player);
    }
    // Large craft hurt even when the option for collisions is off.
    if (!world.mission.collisions && !IsLargeCraftClass(object_class)) return;
    const int side = GetHitSide(row, contact.mover, contact.target);
    ApplyDamage(other, hit, row, kFrontShield);
    ApplyDamage(row, kHitAsWhole, other, side);
}

// ---- The lists

void Meet(int row, int other)
{
    const SpaceObject& object = world.objects[row];
    if (object.IsFlownByPlayer())
        MeetAsPlayer(row, other);
    else if (IsShot(row))
        MeetAsShot(row, other);
    else if (IsLargeCraftClass(object.object_class))
        MeetAsLargeCraft(row, other);
    else
        MeetAsSmallCraft(row, other);
}

bool MeetsNothing(int row)
{
    return IsCraft(row) && !world.objects[row].IsFlownByPlayer() &&
           IsLargeCraftClass(world.objects[row].object_class) && IsTiedUp(row);
}

bool IsNewborn(int row)
{
    const ObjectExtension* extension = GetExtension(row);
    return extension && extension->age < kNewbornSeconds;
}

using Rows = BoundedList<int, kThreats>;

// Counts the list down, drops who is gone, and returns those whose time has come.
Rows CountDownList(int row)
{
    ThreatList& list = world.extensions[row].threats;
    Rows due;
    for (int i = 0; i < list.count;) {
        const int other = list.rows[i];
        if (!IsLive(other)) {
            RemoveThreatEntry(row, other);
            continue;
        }
        if (!IsNewborn(other) || IsShot(row) || IsShot(other)) {
            list.times[i] -= step.ticks;
            if (list.times[i] <= 0) due.Add(other);
        }
        ++i;
    }
    return due;
}

void MeetDueRows(int row)
{
    const Rows due = CountDownList(row);
    if (due.IsEmpty() || MeetsNothing(row)) return;
    for (const int other : due) {
        if (!IsLive(other)) {
            RemoveThreatEntry(row, other);
            continue;
        }
        const bool too_young = IsNewborn(row) && !IsShot(row) && !IsShot(other);
        if (!too_young) Meet(row, other);
        if (!IsLive(row)) {
            RefreshThreatLists(row);
            return;
        }
        if (IsLive(other))
            UpdateThreatEntry(row, other);
        else
            RemoveThreatEntry(row, other);
    }
}

void RebuildWhenDue(int row)
{
    ThreatList& list = world.extensions[row].threats;
    list.rebuild_countdown -= step.ticks;
    if (list.rebuild_countdown >= 1) return;
    list.rebuild_countdown = kLatestRebuild;
    BuildThreatLists(row);
}

}  // namespace

void UpdateContacts()
{
    for (int row = 0; row < kShotEnd; ++row) {
        if (!IsLive(row)) continue;
        const int player = world.objects[row].player;
        if (player >= 0) {
            if (world.players[player].hyperspace_stage == kJumping) continue;
            CheckPlayerSurroundings(row);
        }
        RebuildWhenDue(row);
        MeetDueRows(row);
    }
}
