#include "profile/engine_options.h"

#include <algorithm>

EngineOptions engine_options;

namespace {

// Turns a slider from 0 to 2 into a factor around 1, the smaller the further it is pushed.
float MakeScale(float slider)
{
    constexpr float kLeast = 1.0f / 19;  // its first position would make the factor infinite
    return slider > 1 ? 2 - slider : 1 / std::max(slider, kLeast);
}

}  // namespace

EngineOptions MakeEngineOptions(const LaunchCommandLine& launch, const GraphicsProfile& profile)
{
    constexpr int kStarDivisors[] = {4, 2, 1};
    constexpr int kNoMipmaps = 19;
    EngineOptions options;
    options.sound_effects_on = launch.sound_effects;
    options.music_on = launch.music;
    options.voice_on = launch.voices;
    options.seats_by_number = launch.seats_by_number;
    options.training_course = launch.training_course;
    options.new_net = launch.new_net;
    options.tick_counter = launch.tick_counter;

    options.backdrop_on = profile.backdrop;
    options.star_density_divisor = kStarDivisors[std::min<int>(profile.stardensity, 2)];
    // The slider of detail stands for 0.4 to 1.6, which it reaches at position 15.
    options.lod_scale = MakeScale(static_cast<float>(std::min(profile.lod + 5, 20)) * 0.04f * 2);
    options.mipmaps_on = profile.mipmap != kNoMipmaps;
    options.mipmap_scale = MakeScale(static_cast<float>(profile.mipmap) / kNoMipmaps * 2);
    options.fine_textures = profile.textureres != 0;
    options.local_lights_on = profile.locallights;
    options.specular_on = profile.specular;
    options.diffuse_on = profile.diffuse;
    options.dither_on = profile.dither;
    options.bilinear_on = profile.bilinear;
    options.lamps_on = profile.textureres == 2;
    return options;
}
