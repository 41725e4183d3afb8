// Who meets whom, and where. Every object keeps a short list of those that could reach it soonest;
// only pairs whose time has come are tested against each other.
#pragma once

#include <cstdint>

#include "base/fixmath.h"
#include "world/combat/combat.h"
#include "world/records.h"
#include "world/world.h"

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

HitCode HitTestModel(Contact& contact, int row, int other);  // the first face on the mover's way

// Does a ship's own hull block a shot? Its guns never do. With a hull that fires from its surface
// that component is left out, like all that lies close to the muzzle.
bool IsHullInTheWay(int row, const Vector32& from, const Vector32& to, int firing_component = -1);

// The shield side of a player's craft, 0 front or 1 rear, that something hits on its way.
int GetHitSide(int row, const Way& own, const Way& other);
void ApplyObjectHit(const Contact& contact, int hitter_row, int row);
void ApplyShotHit(const Contact& contact, int shot_row, int target_row, HitCode hit);
void BounceObjects(int row, int other);

void CheckPlayerSurroundings(int row);  // of a player's craft: hazards, target, way home

void UpdateThreatEntry(int row, int other);  // in the row's own list
void RemoveThreatEntry(int row, int other);
void UpdateThreatListsByClass(int row);
