// Parts that stand on a hull soak up damage until they fail; and the small explosions that run over
// a dying ship.
#pragma once

#include "world/contacts/hit_code.h"

int DamageComponent(int row, HitCode hit, int damage, int source_row);  // what is left for the hull
// A small explosion somewhere on a hull, now and then; forced: a great one in its middle.
void SpawnDebris(int row, bool force);
