// What a blow does to a craft: first its shield, then what stands on the hull, then the hull
// itself, until it gives out. All damage is recorded by its source, to share out the credit for a
// kill.
#pragma once

#include "world/contacts/hit_code.h"

constexpr int kNoSource = -1;
// `side` is a ShieldSide. Returns whether the blow itself is to be heard.
bool ApplyDamage(int row, HitCode hit, int source_row, int side);
// Damages a craft that flies in the exhaust of another.
void ApplyHeat(int row, int damage);

// Says whether the tactical officer reports everything that is done to the craft. He does so if the
// player has chosen to hear all his lines, but never for fighters.
bool IsReportedInFull(int row);
