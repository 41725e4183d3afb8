// The end of a craft, and the explosions that things leave.
#pragma once

#include "base/fixmath.h"
#include "world/objects/type_tables.h"

void MakeExplosion(int row, int type);  // of what the row holds; it goes on moving as before
int CreateExplosion(int type, const Vector32& position);  // a new one at rest; kNoRow: no room

void PlayExplosionSound(int row);

int GetTumble(int row);  // the spin of a craft that nobody steers any more

// Its hull has given out: credit, losses, radio, and how it dies. False: its own explosion is heard
// instead of the blow.
bool BreakUp(int row, int source_row);

void DestroyObject(int row, int impact_type);
