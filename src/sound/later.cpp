// What the flight's sound will play of the simulation's reports: effects, radio lines, music.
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
void SayReactionLine(int, int, int, int) {}
void SayCommandLine(int) {}
void QueueVoiceMessage(int, int, int, int, int) {}
void PlayNextVoiceMessage() {}
void UpdateMusicCue() {}
