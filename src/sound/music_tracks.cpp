/*
 * Finds numbered tracks on disk and streams one at a time as the sound device's music. Asking for
 * a length and playing a track each open the file anew. Stopping hands the device an empty stream
 * in place of the last one.
 */
#include "sound/music_tracks.h"

#include <algorithm>
#include <cstdlib>
#include <memory>
#include <string>

#include "platform/clock.h"
#include "platform/files.h"
#include "platform/media.h"
#include "profile/settings.h"

namespace {

constexpr const char* kEndings[] = {".ogg", ".flac", ".wav"};

std::shared_ptr<platform::AudioFile> OpenTrack(int track)
{
    const std::string name =
        (track < 10 ? "music\\track0" : "music\\track") + std::to_string(track);
    // A file that is found but cannot be opened falls through to the next ending.
    for (const char* ending : kEndings)
        if (const auto path = platform::FindFile(name + ending))
            if (auto file = platform::AudioFile::Open(*path)) return file;
    return nullptr;
}

void PlayStream(platform::SoundStream stream)
{
    platform::GetSoundDevice().Play(platform::SoundDevice::kMusic, std::move(stream));
}

}  // namespace

bool AreMusicTracksThere()
{
    return std::ranges::any_of(
        kEndings, [](const char* ending) { return !platform::ListFiles("music", ending).empty(); });
}

std::uint32_t GetMusicTrackLength(int track)
{
    const auto file = OpenTrack(track);
    return file ? file->LengthMs() : 0;
}

bool PlayMusicTrack(int track, std::uint32_t position)
{
    const auto file = OpenTrack(track);
    if (!file) {
        StopMusicTrack();
        return false;
    }
    if (position > 0) file->SeekMs(position);
    // The stream shares ownership of the file, which keeps it open after this function returns.
    PlayStream([file](std::int16_t* stereo, int frames) { return file->Read(stereo, frames); });
    return true;
}

void StopMusicTrack()
{
    PlayStream({});
}

int GetChosenMusicVolume()
{
    // Multiplying first keeps precision: setting 5 gives 36408, and 9 gives 65535.
    return settings.music_volume * kFullMusicVolume / 9;
}

void SetMusicTrackVolume(int volume)
{
    platform::GetSoundDevice().SetMusicVolume(volume);
}

void FadeMusicTrack(int from, int to, std::uint32_t milliseconds)
{
    constexpr int kStep = 256;
    // Rounded up, and the last change is capped at the target: 65535 to 8191 takes 224 steps.
    // Equal volumes take none, so nothing divides by zero.
    const int way = std::abs(to - from), steps = (way + kStep - 1) / kStep;
    const std::uint32_t begin = platform::NowMs();
    for (int step = 1; step <= steps; ++step) {
        // Counted from the beginning, so that late wake-ups do not add up.
        const std::uint32_t due =
            milliseconds * static_cast<std::uint32_t>(step) / static_cast<std::uint32_t>(steps);
        while (platform::NowMs() - begin < due) platform::SleepMs();
        const int change = std::min(step * kStep, way);
        SetMusicTrackVolume(to > from ? from + change : from - change);
    }
}
