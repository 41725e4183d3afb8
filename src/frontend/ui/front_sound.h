// Sounds of the menus, played by name on twelve voices.
#pragma once

#include <string_view>

bool InitFrontSound();
void ShutdownFrontSound();

bool LoadFrontSound(std::string_view wave,
                    std::string_view name);  // true when it is loaded already
void UnloadFrontSound(std::string_view name);
void UnloadAllFrontSounds();

struct SoundRequest {
    bool restart = true;  // without a free voice, start one again that plays this sound
    bool loop = false;
    int priority = 255, volume = 127, pan = 63;  // pan 63 is the centre
};
bool PlayFrontSound(std::string_view name, const SoundRequest& request = {});

// At the volume that the player has set for the menus, or not at all.
void PlayButtonSound(std::string_view name);
