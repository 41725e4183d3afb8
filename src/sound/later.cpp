// What the flight's sound will play of the simulation's reports: effects, radio lines, music.
#include "sound/flight_sound.h"
#include "world/reports.h"

void PlaySoundEffect(int, int, int) {}
void PlayProjectileSound(int, int) {}
void StopJumpSounds(int) {}
void UpdateBeamWeaponLoop(bool, int) {}
void UpdateIncomingLockTone(int) {}
void UpdateCockpitSounds() {}
bool SayFlightGroupLine(int, int, int, int, int, int)
{
    return false;
}
bool SayReactionLine(Speaker, int, int, int)
{
    return false;
}
void SayCommandLine(int) {}
void QueueVoiceMessage(int, int, int, int, int) {}
void PlayNextVoiceMessage() {}
void UpdateMusicCue() {}

// Stand-ins: a real definition takes the place of its stand-in by itself.
[[gnu::weak]] bool InitSound()
{
    return true;
}
[[gnu::weak]] void ShutdownSound() {}
[[gnu::weak]] void ClearSoundSlots() {}
[[gnu::weak]] void FlushSoundQueue() {}
[[gnu::weak]] void StopAllSlotSounds() {}
[[gnu::weak]] void ResetVoiceState() {}
[[gnu::weak]] void LoadSoundList(std::string_view, int) {}
[[gnu::weak]] void LoadVoiceLists() {}
[[gnu::weak]] void ReleaseAllSamples() {}
[[gnu::weak]] void UpdateLockTones(int) {}
[[gnu::weak]] void StartFlightMusic() {}
[[gnu::weak]] void StopFlightMusic() {}
