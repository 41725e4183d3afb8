/*
 * Adds up the light at a point of a model, source by source, and stops as soon as the sum reaches
 * 1. For a corner it starts with the sun's plain light and can test each source for shadow. For a
 * point in between it takes only the sun's shine, and tests no shadows.
 */
#include "render/lighting.h"

#include <algorithm>
#include <cmath>

#include "render/model_shadow.h"

namespace {

// The largest part of a vector counts by the first factor, the two others by the second.
struct LengthEstimate {
    float largest, others;
    float operator()(const Vec3& v) const
    {
        const float x = std::abs(v.x), y = std::abs(v.y), z = std::abs(v.z);
        const float most = std::max({x, y, z});
        return largest * most + others * (x + y + z - most);
    }
};
// For (3, 4, 0), whose length is 5, the first gives 4 + .2941 * 3 = 4.88 and the second .9264 * 4
// + .3872 * 3 = 4.87.
constexpr LengthEstimate kDistance = {1, .2941f}, kLength = {.9264f, .3872f};

// The power is even, so a negative x would shine as well. The callers test the sign first.
float Power48(float x)
{
    const float x2 = x * x, x4 = x2 * x2, x8 = x4 * x4, x16 = x8 * x8;
    return x16 * x16 * x16;
}

float FindSunlight(const Lights& lights, const LightOptions& options, const Vec3& normal,
                   const Vec3& corner)
{
    constexpr float kSunDistance = 32767, kSunStrength = .8f, kDimLight = .4f;
    if (!options.sun) return kDimLight;
    const float light = kSunStrength * Dot3(normal, lights.sun);
    // The shadow test walks the whole model, so faces turned away from the sun leave before it.
    if (light <= 0) return 0;
    const bool is_shaded =
        lights.shadow &&
        IsSegmentBlockedByModel(*lights.shadow, corner, corner + lights.sun * kSunDistance);
    return is_shaded ? 0 : light;
}

}  // namespace

float VertexLightIntensity(const Lights& lights, const LightOptions& options, const Vec3& normal,
                           const Vec3& corner, const Vec3& eye)
{
    constexpr float kFarthestRound = -.3f;  // cosine at which soft lights end behind an edge
    float intensity = FindSunlight(lights, options, normal, corner);
    for (const SceneLight& source : lights.Nearby()) {
        const Vec3 way = source.position - corner;
        const float distance = kDistance(way);
        float facing = Dot3(normal, way);
        // The product with the normal still contains the distance, so the limit is multiplied by
        // it instead of dividing. A light exactly on the corner is left out, as the division below
        // needs a distance.
        if (facing < (options.soft ? kFarthestRound * distance : 0) || distance == 0) continue;
        if (lights.shadow && IsSegmentBlockedByModel(*lights.shadow, corner, source.position))
            continue;
        // A soft light counts as if it stood at a cosine of .5, whatever its angle: at distance 10
        // it gives 5 / 100 = .05.
        if (options.soft) facing = distance / 2;

        float light = facing / (distance * distance);
        if (options.specular) {
            const Vec3 halfway = eye - corner + way;  // between the eye and the light
            const float shine = Dot3(normal, halfway) / kLength(halfway);
            if (shine >= .5f) light += Power48(shine);  // less would not show
        }
        intensity += source.intensity * light;
        if (intensity >= 1) return 1;
    }
    return intensity;
}

float AddedLightIntensity(const Lights& lights, const LightOptions& options, const Vec3& normal,
                          const Vec3& point)
{
    constexpr float kSunShine = .7f;
    float intensity = 0;
    if (options.specular) {
        // With the eye at the origin, the point's negative direction leads to the eye. The sum of
        // two directions is up to about 2 long, so it is halved before the power.
        const float shine = Dot3(lights.sun - point / kLength(point), normal);
        if (shine > 0) intensity = kSunShine * Power48(shine / 2);
        if (intensity >= 1) return 1;
    }
    for (const SceneLight& source : lights.Nearby()) {
        const Vec3 way = source.position - point;
        const float facing = Dot3(normal, way);
        // This also drops a light exactly on the point, so the distance below is not zero.
        if (facing <= 0) continue;
        const float distance = kDistance(way);
        float light = facing / (distance * distance);
        if (options.specular) {
            const Vec3 halfway = way - point;
            const float length = kLength(halfway), shine = Dot3(normal, halfway) / length;
            if (shine >= 0) light += Power48(shine) * 2 / length;
        }
        intensity += source.intensity * light;
        if (intensity >= 1) return 1;
    }
    return intensity;
}
