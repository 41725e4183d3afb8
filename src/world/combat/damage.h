// What a blow does to a craft: first its shield, then what stands on the hull, then the hull
// itself, until it gives out. Every point of damage is booked by its source; the kill's credit
// follows it.
#pragma once

#include "world/contacts/hit_code.h"

constexpr int kNoSource = -1, kProximitySource = -2;  // of the latter, side is the damage
bool ApplyDamage(int row, HitCode hit, int source_row, int side);  // is the blow itself heard?
