// The menus' music: numbered tracks, paused around films and flights. Without any tracks it does
// not open, and the rest does nothing.
#pragma once

#include <cstdint>

bool OpenFrontCdAudio();
// True while the music is open.
bool HasFrontCdAudio();
void CloseFrontCdAudio();
bool PlayFrontCdTrack(int track, int minute = 0, int second = 0);
void StopFrontCdAudio();
bool IsFrontCdTrackDone();
void SetFrontCdRepeatOn();
void SetFrontCdRepeatOff();
void PauseFrontCdAudio();
// Resumes the music a second from now.
void ResumeFrontCdAudioLater();
void SetFrontCdVolume(int volume);  // 0 to kFullMusicVolume (sound/music_tracks.h)
// Returns when the fade is done.
void FadeFrontCdVolume(int from, int to, std::uint32_t milliseconds);

void StartMenuMusic();
// Plays or stops the menus' music, as the settings say.
void PlayMenuMusic();
void SetMenuMusicVolume();

// Runs once a frame: resumes what is due, and repeats or ends the track.
void RunFrontCdAudio();
// These return when the fade is done. The first runs before a flight, the second at the very end.
void FadeDownFrontCdAudio();
void FadeOutFrontCdAudio();
