// A shot has met something: who hit whom, what it means to both sides, and the flash it leaves.
#pragma once

#include "world/contacts/collision.h"
#include "world/contacts/hit_code.h"

// Returns the shield side of a player's craft, 0 front or 1 rear, that something hits on its way.
int GetHitSide(int row, const Way& own, const Way& other);
// A shot or a craft has hit an obstacle.
void ApplyObstacleHit(const Contact& contact, int hitter_row, int row);
void ApplyShotHit(const Contact& contact, int shot_row, int target_row, HitCode hit);
