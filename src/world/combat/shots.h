// Shots as objects: how a bolt, a warhead or a decoy comes into the world.
#pragma once

#include <cstdint>

#include "base/fixmath.h"
#include "world/combat/weapons.h"
#include "world/objects/type_tables.h"
#include "world/records.h"

// Says whether a bank of guns fires laser bolts. A bank's kind is the type of its weaker bolt.
constexpr bool IsLaserBank(int bank_kind)
{
    return bank_kind == kTovanBolt || bank_kind == kKelmarinBolt;
}
constexpr bool IsIonBolt(int type)
{
    return type == kIonBolt || type == kFullIonBolt;
}
inline bool IsWarhead(int type)
{
    return GetWeaponKind(type).warhead_class != 0;
}

constexpr int kBestGuidance = 6;  // of a shot's `homing`

// Turns a free row into a new shot with its type's speed, damage and lifetime. It has no aim yet,
// and lies where its launcher is, with the launcher's angles.
void MakeShot(int row, int type, int launcher_row);
// Places a shot in front of its muzzle, once its angles are set.
void PlaceAtMuzzle(int shot_row, const Vector32& muzzle);
void AimShot(int shot_row, int target_row);  // kNoRow: at nothing
// Returns the row that is behind a blow: for a shot, that of the craft or mine that fired it.
int GetDealer(int source_row);
int GetImpactType(int shot_type);        // of the explosion that a shot leaves
void NotifyWarheadLaunch(int shot_row);  // warns the player whom it is aimed at

// Returns where a hardpoint is in the world.
Vector32 GetGunPosition(int row, int slot);

// Returns how many steps a gunner reckons with until a shot has come this far.
int EstimateStepsToTarget(std::uint32_t distance, bool fires_ions);

// These return the new shot's row, or kNoRow if there is no room for it.
int LaunchProjectile(int row, int slot, int type);
int LaunchCountermeasure(int row);  // a decoy
// Launches a warhead of the kind that the row's flight group carries: a rocket mine does when it is
// shot.
int LaunchFlightGroupWarhead(int row, int target_row);
