// The flight's sound from its start to its end. The effects and lines that the simulation asks for
// are in world/reports.h.
#pragma once

#include <string_view>

void InitSound();  // without a card the flight is silent
void ShutdownSound();

// A flight begins without sounds and without anything said, and loads what it needs. A list names a
// wave in each line; a line that has none leaves its place silent.
void ClearSoundSlots();
void ResetVoiceState();
void LoadSoundList(std::string_view list_file, int first_slot);
void LoadVoiceLists(std::string_view mission);
void ReleaseAllSamples();

void FlushSoundQueue();  // begins what was asked for: after each step and after each picture
void StopAllSlotSounds();

// The pictures of the cockpit's sight. The first two are silent.
enum SightState : int { kSightGuns, kSightWarheads, kSightLocking, kSightLocked, kSightWouldHit };
void UpdateLockTones(int state);  // Plays the tone that goes with a SightState.

// The pictures of the lamp that warns of an enemy's lock, and the modes of UpdateIncomingLockTone.
enum IncomingLock : int { kNoLock, kLockThreatens, kLockHolds };

// Music from one of four places of the flight's track, when the player wants music.
void StartFlightMusic();
void StopFlightMusic();  // fades out within a second
