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

void FindExplosions();  // at the start of a frame
LightSources CollectLightSources(int row, const Basis& basis);
