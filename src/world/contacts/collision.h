// Do two objects meet on their ways through a step, or through the time that a test looks ahead?
#pragma once

#include "base/fixmath.h"
#include "world/contacts/hit_code.h"
#include "world/records.h"
#include "world/world.h"

HitCode WeaponPathTest(int row, int target_row, int slot);  // would a shot fired now meet it?
int PredictCollision(int row, int seconds);                 // the row it would meet, or kNoRow

// The ways of two objects through a step, or through the time that a test looks ahead.
struct Way {
    Vector32 from, to;
};
struct Contact {
    Way mover{}, target{};
    Vector32 impact{0, 0, 0};  // how far the mover had come when they met; tests leave it
    bool aiming = false;       // the mover is a shot that has not been fired yet
};
// In use, and not an explosion.
inline bool IsLive(int row)
{
    return IsInUse(row) && world.objects[row].object_class != kExplosionClass;
}

Contact LoadContact(int row, int other);  // over the last step

HitCode CollisionTest(Contact& contact, int row, int other);
HitCode TestObjectHit(Contact& contact, int row, int other);  // with a mine, a buoy or a rock
HitCode SweptBoxTest(Contact& contact, int half_size);
