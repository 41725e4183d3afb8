// The flight's sound from its start to its end. The effects and lines that the simulation asks for
// are in world/reports.h. sound_slots.cpp defines the functions that name no other source.
#pragma once

#include <string_view>

void InitSound();  // Opens the sound device. Without one the flight is silent.
void ShutdownSound();

// A flight begins with empty slots and an empty radio, and loads the lists that it needs. A list
// names a wave in each line; a wave that cannot be read leaves its slot silent.
void ClearSoundSlots();
void ResetVoiceState();  // radio.cpp
void LoadSoundList(std::string_view list_file, int first_slot);
void LoadVoiceLists(std::string_view mission);  // voice_lists.cpp
void ReleaseAllSamples();

// Starts the queued sounds and the music that is due, after each step and after each picture.
void FlushSoundQueue();
void StopAllSlotSounds();

// ---- cockpit_loops.cpp

// These are the pictures of the cockpit's sight. The first two are silent.
enum SightState : int { kSightGuns, kSightWarheads, kSightLocking, kSightLocked, kSightWouldHit };
void UpdateLockTones(int state);  // Plays the tone that goes with a SightState.

// ---- flight_music.cpp

// Starts the flight's track at one of four places, if the player wants music.
void StartFlightMusic();
void StopFlightMusic();  // Fades the music out, which takes a second.
