// Parts that stand on a hull soak up damage until they fail; and the small explosions that run over
// a dying ship.
#pragma once

#include "world/contacts/hit_code.h"

int CountStandingShieldGenerators(int row);
// Returns the damage that is left for the hull.
int DamageComponent(int row, HitCode hit, int damage, int source_row);
// Now and then sets off a small explosion on a hull, or at its end, and then surely, a great one.
void SetOffHullExplosion(int row, bool is_end);
