// The energy of every craft: shields, charges, beam and lock-on, and the guns that fire by
// themselves. Energy is recharged and shared out once a game second, the rest done in every step.
#pragma once

#include <cstdint>

#include "world/records.h"

// Kinds of beams. The first two are also the indexes of their effects in the target's
// `beam_effects`.
enum { kHoldingBeam = 1, kDisablingBeam = 2, kVeil = 3 };

void UpdateCraftSystems();
// Ends the craft's bursts, and makes its turrets let go of their targets.
void HoldFire(CraftRecord& craft);
void AddShieldEnergy(CraftRecord& craft, int side, int amount);  // ShieldSide
// Returns the side that gets all the energy, unless the shield's mode is kEven.
ShieldSide GetChosenShieldSide(const CraftRecord& craft);
// Adds to that side, or with kEven half to each.
void AddShieldEnergyByMode(CraftRecord& craft, int amount);
// Returns the most points that one side of the shield holds.
std::int32_t GetShieldMaximum(const CraftRecord& craft);
bool IsJamming(int row);

inline std::int32_t GetShield(const CraftRecord& craft, int side)  // ShieldSide
{
    return side == kFrontShield ? craft.front_shield : craft.rear_shield;
}
inline void SetShield(CraftRecord& craft, int side, std::int32_t value)
{
    (side == kFrontShield ? craft.front_shield : craft.rear_shield) = value;
}
