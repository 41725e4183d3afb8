// The flight's sound from its start to its end. The effects and lines that the simulation asks for
// are in world/reports.h.
#pragma once

#include <string_view>

bool InitSound();  // false: the device cannot be used at all; one without a card only stays silent
void ShutdownSound();

void ClearSoundSlots();  // what waits to be played
void FlushSoundQueue();  // plays it: after each step and after each picture
void StopAllSlotSounds();

void ResetVoiceState();
void LoadSoundList(std::string_view list_file, int first_slot);
void LoadVoiceLists();  // of the mission
void ReleaseAllSamples();

// The tone of a target lock, by the state of the cockpit's lock indicator: 2 or 4 while it grows or
// the guns are on target, 3 locked, 0 and 1 silence.
void UpdateLockTones(int state);

// Music from one of four places of the flight's track, when the player wants music.
void StartFlightMusic();
void StopFlightMusic();  // fades out within a second
