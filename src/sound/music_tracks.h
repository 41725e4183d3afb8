// The game's music: numbered tracks ("music\track02.ogg", also as flac or wav), one at a time.
#pragma once

#include <cstdint>

bool AreMusicTracksThere();

std::uint32_t GetMusicTrackLength(int track);  // in milliseconds; 0 when it cannot be played

// Plays a track from a position in milliseconds; a position beyond the end means the beginning.
// Returns false if the track cannot be played, and then nothing plays.
bool PlayMusicTrack(int track, std::uint32_t position = 0);
void StopMusicTrack();

constexpr int kFullMusicVolume = 0xFFFF;
int GetChosenMusicVolume();  // Returns the player's setting, from 0 to kFullMusicVolume.
void SetMusicTrackVolume(int volume);
void FadeMusicTrack(int from, int to, std::uint32_t milliseconds);  // Blocks until it is done.
