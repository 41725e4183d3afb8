// The menus' music: numbered tracks, from files. It pauses during films and while another window
// has the focus. Without any tracks it does not open, and the rest does nothing.
#pragma once

#include <cstdint>

bool OpenMenuMusic();
bool HasMenuMusic();  // true while the music is open
void CloseMenuMusic();
bool PlayMenuTrack(int track, int minute = 0, int second = 0);
void StopMenuMusic();
bool IsMenuTrackDone();
void RepeatMenuTracks();
void StopRepeatingMenuTracks();
void PauseMenuMusic();
// Resumes the music a second from now.
void ResumeMenuMusicLater();
void SetMenuTrackVolume(int volume);  // 0 to kFullMusicVolume (sound/music_tracks.h)
// Returns when the fade is done.
void FadeMenuMusic(int from, int to, std::uint32_t milliseconds);

// Opens the music, and plays the menus' own track over and over if the settings say so.
void StartMenuMusic();
// These follow a change of the settings.
void PlayOrStopMenuMusic();
void UseChosenMusicVolume();

// Runs once a frame: resumes paused music when it is time, and repeats or ends the track.
void RunMenuMusic();
// These return when the fade is done.
void FadeDownMenuMusic();  // before a flight
void FadeOutMenuMusic();   // at the end of the program; closes the music, too
