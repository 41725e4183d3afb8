// A shot has met something: who hit whom, what it means to both sides, and the flash it leaves.
#pragma once

#include "world/contacts/collision.h"
#include "world/contacts/hit_code.h"
#include "world/records.h"

// Returns the side on which something that comes this way hits a player's craft.
ShieldSide GetHitSide(int row, const Way& own, const Way& other);
// A shot or a craft has hit an obstacle.
void ApplyObstacleHit(const Contact& contact, int hitter_row, int row);
void ApplyShotHit(const Contact& contact, int shot_row, int target_row, HitCode hit);
