// The game's music: numbered tracks ("music\track02.ogg", also as flac or wav), one at a time.
#pragma once

#include <cstdint>

bool AreMusicTracksThere();

std::uint32_t GetCdTrackLength(int track);  // in milliseconds; 0 when it cannot be played

// Plays from a position in milliseconds; one beyond the end is the beginning. False when the track
// cannot be played; then nothing plays.
bool PlayCdTrack(int track, std::uint32_t position = 0);
void StopMusicTrack();

constexpr int kFullMusicVolume = 0xFFFF;
int GetChosenMusicVolume();  // as the player has set it
void SetCdVolume(int volume);
void FadeCdVolume(int from, int to, std::uint32_t milliseconds);  // returns when it is done
