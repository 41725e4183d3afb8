/*
 * Passes the menus' sounds by name to the sample bank in `front`, which keeps them loaded until
 * UnloadAllFrontSounds.
 */
#include "frontend/ui/front_sound.h"

#include "frontend/ui/front_state.h"
#include "profile/settings.h"

bool InitFrontSound()
{
    return platform::GetSoundDevice().Audible();
}

void ShutdownFrontSound()
{
    // The samples go before the device is closed.
    UnloadAllFrontSounds();
    platform::CloseSoundDevice();
}

bool LoadFrontSound(std::string_view wave, std::string_view name)
{
    return front.sounds.Contains(name) || front.sounds.AddSample(wave, name);
}

void UnloadAllFrontSounds()
{
    front.sounds.RemoveAllSamples();
}

bool PlayFrontSound(std::string_view name, const SoundRequest& request)
{
    return front.sounds.Play(name, request);
}

void PlayButtonSound(std::string_view name, int priority)
{
    // A setting of 9 asks for a volume of 9 * 12 = 108.
    if (settings.sfx_datapad)
        PlayFrontSound(name,
                       {.priority = priority, .volume = settings.sfx_datapad_volume * kVolumeStep});
}
