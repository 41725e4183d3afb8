// Finds out whether two objects meet on their ways through a step, or through the time that a test
// looks ahead.
#pragma once

#include "base/fixmath.h"
#include "world/contacts/hit_code.h"

// Says whether the local player's gun would hit the target if it fired now.
bool WouldShotHit(int own_row, int target_row, int slot);
// Returns the row that the object would meet within this time, or kNoRow.
int PredictCollision(int row, int seconds);

struct Way {
    Vector32 from, to;
};
struct Contact {
    Way mover{}, target{};
    // How far the mover had come when they met. A test that finds a hit sets it.
    Vector32 impact{};
    bool aiming = false;  // the mover is a shot that has not been fired yet
};

// Returns the ways of both objects through the last step.
Contact LoadContact(int row, int other);

// Tests the mover against a craft or a shot.
HitCode TestCollision(Contact& contact, int row, int other);
// Tests the mover against an obstacle: a mine, a buoy or a rock.
HitCode TestObstacle(Contact& contact, int row, int other);
HitCode SweptBoxTest(Contact& contact, int half_size);
