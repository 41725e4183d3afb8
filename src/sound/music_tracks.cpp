#include "sound/music_tracks.h"

#include <algorithm>
#include <memory>
#include <string>

#include "platform/files.h"
#include "platform/media.h"

namespace {

constexpr const char* kEndings[] = {".ogg", ".flac", ".wav"};

std::shared_ptr<platform::AudioFile> OpenTrack(int track)
{
    const std::string name =
        (track < 10 ? "music\\track0" : "music\\track") + std::to_string(track);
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

std::uint32_t PlayMusicTrack(int track, std::uint32_t position)
{
    const auto file = OpenTrack(track);
    if (!file) {
        StopMusicTrack();
        return 0;
    }
    if (position > 0) file->SeekMs(position);
    PlayStream([file](std::int16_t* stereo, int frames) { return file->Read(stereo, frames); });
    return file->LengthMs();
}

void StopMusicTrack()
{
    PlayStream({});
}
