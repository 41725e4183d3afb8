// The game's music: numbered tracks ("music\track02.ogg", also as flac or wav), one at a time.
#pragma once

#include <cstdint>

bool AreMusicTracksThere();

// From a position in milliseconds; one beyond the end is the beginning. Returns how long the whole
// track is, 0 when it cannot be played; then nothing plays.
std::uint32_t PlayMusicTrack(int track, std::uint32_t position = 0);
void StopMusicTrack();

constexpr int kFullMusicVolume = 0xFFFF;
int GetChosenMusicVolume();  // as the player has set it
void SetMusicVolume(int volume);
void FadeMusic(int from, int to, std::uint32_t milliseconds);  // returns when it is done
