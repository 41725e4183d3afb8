// Sounds of the menus, played by name on twelve voices.
#pragma once

#include <string_view>

#include "sound/sample_bank.h"

bool InitFrontSound();  // false: there is no sound card
void ShutdownFrontSound();

bool LoadFrontSound(std::string_view wave,
                    std::string_view name);  // true when it is loaded already
void UnloadAllFrontSounds();

bool PlayFrontSound(std::string_view name, const SoundRequest& request = {});

// At the volume that the player has set for the menus, or not at all.
void PlayButtonSound(std::string_view name, int priority = 255);
