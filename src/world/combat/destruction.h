// The end of a craft, and the explosions that things leave.
#pragma once

#include "base/fixmath.h"

// Turns what the row holds into an explosion, which goes on moving as before.
void TurnIntoExplosion(int row, int type);
// Makes a new explosion at rest. Returns its row, or kNoRow when there is no room.
int CreateExplosion(int type, const Vector32& position);

void PlayExplosionSound(int row);

// Draws the spin of a craft that nobody steers any more.
int DrawTumble(int row);

// Ends a craft whose hull has given out: credit, losses, radio, and how it dies. Returns false when
// its own explosion is heard instead of the blow.
bool BreakUp(int row, int source_row);

// Turns what the row holds into an explosion that stays where it is, and is heard.
void DestroyObject(int row, int impact_type);
