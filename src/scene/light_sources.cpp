/*
 * Lists the frame's explosions with their strengths, then picks for one object those near enough
 * to light it. The list is shared, so it must be collected anew each frame before objects ask for
 * lights; with local lights switched off it stays empty and no object gets any.
 */
#include "scene/light_sources.h"

#include "base/palette.h"
#include "profile/engine_options.h"
#include "scene/object_view.h"
#include "world/objects/objects.h"
#include "world/objects/type_tables.h"
#include "world/world.h"

namespace {

struct Explosion {
    Vector32 position;
    float intensity;
};
BoundedList<Explosion, kExtendedRows> explosions;

// How bright the pictures of an explosion are, from kFirstFrame on. All others have kAfterglow.
constexpr int kFirstFrame = 2;
constexpr std::uint8_t kBursts[] = {12, 20, 30, 20, 20, 20, 20, 12, 6, 3}, kZaps[] = {3, 6, 4, 2},
                       kAfterglow = 1;

int GetGlow(std::span<const std::uint8_t> frames, int frame)
{
    // A frame before kFirstFrame wraps to a huge index and so gets the afterglow, like one past
    // the end. Frame 4 of a burst gives 16 * 30 = 480.
    const auto picture = static_cast<std::size_t>(frame - kFirstFrame);
    return 16 * (picture < frames.size() ? frames[picture] : kAfterglow);
}

int GetIntensity(int row)
{
    constexpr int kGain = 8;
    const SpaceObject& object = world.objects[row];
    const int size = world.extensions[row].explosion_size;
    // Size counts in whole fours: a glow of 480 at size 9 gives 8 * 480 * 3 = 11520.
    if (object.type >= kSmallExplosion && object.type <= kLargeExplosion)
        return kGain * GetGlow(kBursts, object.frame) * (1 + size / 4);
    if (object.type == kLaserImpact || object.type == kIonImpact)
        return kGain * GetGlow(kZaps, object.frame);
    // A factor of 256 gives 0, which the collector leaves out.
    return kGain * (static_cast<int>(brightness_factor) - 256);  // flames: by screen brightness
}

}  // namespace

void CollectExplosions()
{
    explosions.Clear();
    if (!engine_options.local_lights_on) return;
    for (int row = 0; row < kExtendedRows; ++row) {
        const SpaceObject& object = world.objects[row];
        if (object.type == kNoObject || object.object_class != kExplosionClass) continue;
        if (const int intensity = GetIntensity(row))
            explosions.Add({object.position, static_cast<float>(intensity)});
    }
}

LightSources CollectLightSources(int row, const Basis& basis)
{
    constexpr std::uint32_t kReach = 0x4000;
    LightSources sources;
    const SpaceObject& object = world.objects[row];
    const std::uint32_t limit = static_cast<std::uint32_t>(object_types[object.type].size) + kReach;
    for (const Explosion& explosion : explosions) {
        // When more are in reach than fit, the first by row are kept, not the nearest.
        if (sources.IsFull()) break;
        const Vector32 way = explosion.position - object.position;
        if (static_cast<std::uint32_t>(ApproxDistance(way)) >= limit) continue;
        sources.Add({ToObjectAxes(ToVec3(way), basis), explosion.intensity});
    }
    return sources;
}
