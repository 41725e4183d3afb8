// Explosions light what is near them. They are looked up once a frame; then every object that is
// drawn takes those that reach it.
#pragma once

#include <array>
#include <span>

#include "base/matrix.h"
#include "render/lighting.h"

struct LightSources {
    std::array<SceneLight, kMostLights> lights;
    std::size_t count = 0;

    operator std::span<const SceneLight>() const { return {lights.data(), count}; }
};

void FindExplosions();  // Collects the explosions, at the start of a frame.
// Returns the lights that reach the object in this row, in the axes that `basis` gives it.
LightSources CollectLightSources(int row, const Basis& basis);
