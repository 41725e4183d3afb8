// How this flight is drawn and heard: the player's settings for games of its size, as the scene,
// the renderers and the sound use them. Set when a flight starts.
#pragma once

#include "profile/launch_line.h"
#include "profile/settings.h"

struct EngineOptions {
    bool sound_effects_on = true, music_on = true, voice_on = true;
    bool seats_by_number = false, training_course = false;
    bool new_net = false;       // has no effect; the host tells it to everybody
    bool tick_counter = false;  // the status line shows the frame rate

    bool backdrop_on = true;
    int star_density_divisor = 1;  // of the star grid: 1, 2 or 4
    float lod_scale = 1;           // of distances, when a level of detail is chosen
    bool mipmaps_on = true;
    float mipmap_scale = 1;
    bool fine_textures = true;
    bool local_lights_on = true, specular_on = true, diffuse_on = true;
    bool bilinear_on = true, lamps_on = true;  // with a 3-D device; lamps shine in the shade too
    bool dither_on = true;                     // has no effect: both renderers always dither

    // The player's keys change these two in flight.
    int detail_preset = 3;
    bool skip_odd_lines = false;
};
extern EngineOptions engine_options;

EngineOptions MakeEngineOptions(const LaunchCommandLine& launch, const GraphicsProfile& profile);
