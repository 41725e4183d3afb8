// The menus' music: numbered tracks, paused around films and flights. Without any tracks it does
// not open, and the rest does nothing.
#pragma once

#include <cstdint>

bool OpenFrontCdAudio();
bool HasFrontCdAudio();  // it is open
void CloseFrontCdAudio();
bool PlayFrontCdTrack(int track, int minute = 0, int second = 0);
void StopFrontCdAudio();
bool IsFrontCdTrackDone();
void SetFrontCdRepeatOn();
void SetFrontCdRepeatOff();
void PauseFrontCdAudio();
void ResumeFrontCdAudioLater();                                        // a second from now
void SetFrontCdVolume(int volume);                                     // 0 to 0xFFFF
void FadeFrontCdVolume(int from, int to, std::uint32_t milliseconds);  // returns when it is done

void StartMenuMusic();
void PlayMenuMusic();  // or stops it, as the player has it set
void SetMenuMusicVolume();

void RunFrontCdAudio();  // once a frame: resumes what is due, repeats or ends the track
// These take their time.
void FadeDownFrontCdAudio();  // before a flight
void FadeOutFrontCdAudio();   // when the front end ends
