// How models are lit: by the sun, and by explosions nearby. Lengths are estimates without a square
// root, so the light is a little uneven.
#pragma once

#include <array>
#include <span>

#include "render/scene_renderer.h"

constexpr std::size_t kMostLights = 8;

struct LightOptions {
    bool sun = true;       // else everything has the same dim light
    bool specular = true;  // surfaces shine
    bool soft = false;     // lights reach round edges: for devices that light only the corners
};

// In the axes and from the origin of whatever is lit.
struct Lights {
    Vec3 sun;  // the way to it; length 1
    std::array<SceneLight, kMostLights> lights;
    std::size_t count = 0;
    const Model* shadow = nullptr;  // what throws shadows (model_shadow.h)

    std::span<const SceneLight> Nearby() const { return std::span(lights).first(count); }
};

// All from 0 to 1. Seen from the eye, a corner of a face has this light.
float VertexLightIntensity(const Lights& lights, const LightOptions& options, const Vec3& normal,
                           const Vec3& corner, const Vec3& eye);
// What the light of the corners lacks between them: the sun's shine, and the lights nearby. The eye
// is at 0.
float LightIntensity(const Lights& lights, const LightOptions& options, const Vec3& normal,
                     const Vec3& point);
