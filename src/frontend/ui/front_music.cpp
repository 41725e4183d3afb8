/*
 * Keeps the menus' track going by comparing times of the clock with those in `front.music`.
 * StartTrack records the track and its end time, PauseMenuMusic turns that end into the
 * milliseconds left, and ResumeMenuMusicLater sets the time at which RunMenuMusic starts the track
 * again. RunMenuMusic also repeats or finishes the track once its end time has passed. The music
 * must be open before a track can start, and StopMenuMusic forgets both the track and its pause.
 */
#include "frontend/ui/front_music.h"

#include <algorithm>

#include "frontend/ui/front_shell.h"
#include "frontend/ui/front_state.h"
#include "profile/settings.h"
#include "sound/music_tracks.h"

namespace {

constexpr std::uint32_t kSilenceAfterTrack = 2000, kResumeDelay = 1000;  // milliseconds

// The signed difference stays right when the 32-bit clock wraps: with a time of 0xFFFFFFF0 and a
// clock of 0x10 it is 32, so the time is past. The two must lie less than 2^31 ms apart.
bool IsPast(std::uint32_t time)
{
    return static_cast<std::int32_t>(GetFrontTicks() - time) > 0;
}

bool StartTrack(int track, std::uint32_t position)
{
    FrontMusic& music = front.music;
    if (!music.open) return false;
    const std::uint32_t length = GetMusicTrackLength(track);
    if (!PlayMusicTrack(track, position) || length == 0) return false;
    // The state changes only after both checks, so a failed start keeps the old track number and
    // times.
    music.track = track;
    music.finished = false;
    music.pause = MusicPause::None;
    music.length = length;
    // A track that starts in the middle keeps its whole length, so silence follows it.
    music.end_time = GetFrontTicks() + length + kSilenceAfterTrack;
    return true;
}

void ResumeMenuMusic()
{
    const std::uint32_t left = front.music.left;  // 0: it was paused in the silence after the track
    // StartTrack counts the whole length, so the end is set again here. With 70000 of 100000 ms
    // left, the track starts at 30000 and ends, with its silence, 72000 ms from now.
    if (left > 0 && StartTrack(front.music.track, front.music.length - left))
        front.music.end_time = GetFrontTicks() + left + kSilenceAfterTrack;
    // This also follows a failed start, or RunMenuMusic would try again in every frame.
    front.music.pause = MusicPause::None;
}

void FadeTrack(int volume, std::uint32_t milliseconds)
{
    const FrontMusic& music = front.music;
    if (music.track != 0 && !IsMenuTrackDone()) FadeMenuMusic(music.volume, volume, milliseconds);
}

}  // namespace

bool OpenMenuMusic()
{
    CloseMenuMusic();
    front.music.open = AreMusicTracksThere();
    return front.music.open;
}

bool HasMenuMusic()
{
    return front.music.open;
}

void CloseMenuMusic()
{
    // This comes first because StopMenuMusic does nothing once `open` is false.
    StopMenuMusic();
    front.music.open = false;
}

bool PlayMenuTrack(int track, int minute, int second)
{
    return StartTrack(track, static_cast<std::uint32_t>(minute * 60 + second) * 1000);
}

void StopMenuMusic()
{
    FrontMusic& music = front.music;
    if (!music.open || music.track == 0) return;
    StopMusicTrack();
    music.track = 0;
    music.finished = false;
    music.pause = MusicPause::None;
}

bool IsMenuTrackDone()
{
    return front.music.finished;
}

void RepeatMenuTracks()
{
    front.music.repeat = true;
}

void StopRepeatingMenuTracks()
{
    front.music.repeat = false;
}

void PauseMenuMusic()
{
    FrontMusic& music = front.music;
    // Paused again before the resume was due: `left` still holds from the first pause.
    if (music.pause == MusicPause::ResumeDue) music.pause = MusicPause::Paused;
    if (music.pause == MusicPause::Paused || music.track == 0 || music.finished) return;
    const std::uint32_t left = music.end_time - GetFrontTicks() - kSilenceAfterTrack;
    // One second into the silence, -1000 has become 4294966296, far more than the length.
    const bool in_silence = left > music.length;  // then `left` has wrapped below 0
    music.left = in_silence ? 0 : left;
    StopMusicTrack();
    music.pause = MusicPause::Paused;
}

void ResumeMenuMusicLater()
{
    if (front.music.pause != MusicPause::Paused) return;
    front.music.pause = MusicPause::ResumeDue;
    front.music.resume_time = GetFrontTicks() + kResumeDelay;
}

void SetMenuTrackVolume(int volume)
{
    front.music.volume = std::min(volume, kFullMusicVolume);
    SetMusicTrackVolume(front.music.volume);
}

void FadeMenuMusic(int from, int to, std::uint32_t milliseconds)
{
    if (!front.music.open) return;
    FadeMusicTrack(from, to, milliseconds);
    // FadeTrack starts the next fade from here, so the volume stays faded until it is set again.
    front.music.volume = to;
}

void StartMenuMusic()
{
    OpenMenuMusic();
    RepeatMenuTracks();
    PlayOrStopMenuMusic();
}

void PlayOrStopMenuMusic()
{
    constexpr int kMenuTrack = 7;
    if (settings.datapad_music) {
        UseChosenMusicVolume();
        PlayMenuTrack(kMenuTrack);
    } else {
        StopMenuMusic();
    }
}

void UseChosenMusicVolume()
{
    SetMenuTrackVolume(GetChosenMusicVolume());
}

void RunMenuMusic()
{
    FrontMusic& music = front.music;
    if (music.pause == MusicPause::ResumeDue && IsPast(music.resume_time)) ResumeMenuMusic();
    const bool plays = music.track != 0 && !music.finished && music.pause == MusicPause::None;
    if (!plays || !IsPast(music.end_time)) return;
    if (music.repeat)
        PlayMenuTrack(music.track);
    else
        music.finished = true;
}

void FadeDownMenuMusic()
{
    constexpr std::uint32_t kDuration = 1000;
    FadeTrack(front.music.volume / 8, kDuration);
}

void FadeOutMenuMusic()
{
    constexpr int kSoft = 0x200;
    constexpr std::uint32_t kDuration = 2000;
    FadeTrack(kSoft, kDuration);
    CloseMenuMusic();
}
