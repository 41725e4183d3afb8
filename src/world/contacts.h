// Who meets whom, and where. Every object keeps a short list of those that could reach it soonest;
// only pairs whose time has come are tested against each other.
#pragma once

#include <cstdint>

#include "base/fixmath.h"
#include "world/combat.h"
#include "world/records.h"

// The ways of two objects through a step, or through the time that a test looks ahead.
struct Way {
    Vector32 from, to;
};
struct Contact {
    Way mover, target;
    Vector32 impact{0, 0, 0};  // how far the mover had come when they met; tests leave it
    bool aiming = false;       // the mover is a shot that has not been fired yet
};
Contact LoadContact(int row, int other);  // over the last step

HitCode CollisionTest(Contact& contact, int row, int other);
HitCode TestObjectHit(Contact& contact, int row, int other);  // with a mine, a buoy or a rock
HitCode SweptBoxTest(Contact& contact, int half_size);

// The first face of the target's model that the mover's way crosses. With the mover itself as the
// target its guns are left out: does its own hull stand in the way?
HitCode HitTestModel(Contact& contact, int row, int other);
bool IsHullInTheWay(int row, const Vector32& from, const Vector32& to);

void ApplyObjectHit(const Contact& contact, int hitter_row, int row);
void ApplyShotHit(const Contact& contact, int shot_row, int target_row, HitCode hit);
void BounceObjects(int row, int other);

std::int32_t ContactSpeed(int row);
void UpdateThreatEntry(int row, int other);  // in the row's own list
void RemoveThreatEntry(int row, int other);
void UpdateThreatListsByClass(int row);
