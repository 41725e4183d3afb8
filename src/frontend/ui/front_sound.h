// Sounds of the menus, played by name on twelve voices.
#pragma once

#include <string_view>

#include "sound/sample_bank.h"

// Returns false when there is no sound card.
bool InitFrontSound();
void ShutdownFrontSound();

// Also returns true when the sound is loaded already.
bool LoadFrontSound(std::string_view wave, std::string_view name);
void UnloadAllFrontSounds();

bool PlayFrontSound(std::string_view name, const SoundRequest& request = {});
// Turns a volume of the settings, from 0 to 9, into that of a request.
inline constexpr int kVolumeStep = 12;

// Plays at the volume that the player has set for the menus, or not at all when they are muted.
void PlayButtonSound(std::string_view name, int priority = 255);
