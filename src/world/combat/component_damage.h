// Parts that stand on a hull soak up damage until they fail; and the small explosions that run over
// a dying ship.
#pragma once

#include "world/contacts/hit_code.h"

int CountStandingShieldGenerators(int row);
// Returns the damage that is left for the hull.
int DamageComponent(int row, HitCode hit, int damage, int source_row);
// These set off explosions on a hull: a small one now and then, and at its end a great one.
void SetOffSmallExplosion(int row);
void SetOffGreatExplosion(int row);
