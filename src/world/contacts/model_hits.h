// Large objects are hit where their faces are. The mover's way is carried into the model's own axes
// and tested there, part by part, box before faces.
#pragma once

#include "base/fixmath.h"
#include "world/contacts/collision.h"
#include "world/contacts/hit_code.h"

// Finds the first face on the mover's way.
HitCode HitTestModel(Contact& contact, int row, int other);

// Says whether a ship's own hull blocks a shot. Its guns never do. `firing_component` is a part of
// the hull that fires from its surface: neither it nor anything near the muzzle blocks the shot.
bool IsHullInTheWay(int row, const Vector32& from, const Vector32& to, int firing_component = -1);
