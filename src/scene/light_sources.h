// Explosions light what is near them. They are looked up once a frame; then every object that is
// drawn takes those that reach it.
#pragma once

#include "base/bounded_list.h"
#include "base/matrix.h"
#include "render/lighting.h"

using LightSources = BoundedList<SceneLight, kMostLights>;

void CollectExplosions();  // at the start of a frame
// Returns the lights that reach the object in this row, in the axes that `basis` gives it.
LightSources CollectLightSources(int row, const Basis& basis);
