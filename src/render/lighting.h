// How models are lit: by the sun, and by explosions nearby. Lengths are estimates without a square
// root, so the light is a little uneven.
#pragma once

#include <array>
#include <span>

#include "render/scene_renderer.h"

constexpr std::size_t kMostLights = 8;

struct LightOptions {
    bool sun = true;       // If false, everything has the same dim light.
    bool specular = true;  // Surfaces shine.
    bool soft = false;     // Lights reach round edges, for devices that light only corners.
};

// All places and directions are in the axes of what is lit, and count from its origin.
struct Lights {
    Vec3 sun;  // the direction to the sun; length 1
    std::array<SceneLight, kMostLights> lights;
    std::size_t count = 0;
    const Model* shadow = nullptr;  // the model that throws shadows (model_shadow.h)

    std::span<const SceneLight> Nearby() const { return std::span(lights).first(count); }
};

// Returns the light, from 0 to 1, that a corner of a face has when it is seen from the eye.
float VertexLightIntensity(const Lights& lights, const LightOptions& options, const Vec3& normal,
                           const Vec3& corner, const Vec3& eye);
// Returns the light to add at a point between the corners: the sun's shine and the lights nearby.
// The eye is at the origin.
float AddedLightIntensity(const Lights& lights, const LightOptions& options, const Vec3& normal,
                          const Vec3& point);
