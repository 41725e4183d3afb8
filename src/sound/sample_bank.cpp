#include "sound/sample_bank.h"

#include <algorithm>

#include "platform/files.h"
#include "platform/media.h"

namespace {

// Hundredths of a decibel. The lowest volume can still be heard.
int ToVolume(int volume)
{
    return (2000 * std::clamp(volume, 0, 127) - 254000) / 127;
}

int ToPan(int pan)
{
    return (2000 * std::clamp(pan, 0, 127) - 126000) / 63;
}

}  // namespace

bool SampleBank::Add(std::string_view wave_file, std::string_view name)
{
    if (name.empty() || samples_.size() == most_samples_ || Contains(name)) return false;
    const auto file = platform::ReadFile(wave_file);
    auto samples = file ? platform::ReadWave(*file) : std::nullopt;
    if (!samples) return false;
    auto buffer = std::make_shared<const platform::Samples>(std::move(*samples));
    samples_.emplace(name, Sample{std::move(buffer)});
    return true;
}

bool SampleBank::Remove(std::string_view name)
{
    const auto at = samples_.find(name);
    if (at == samples_.end()) return false;
    StopVoices(at->second);
    samples_.erase(at);
    return true;
}

void SampleBank::RemoveAll()
{
    while (!samples_.empty()) Remove(samples_.begin()->first);
}

void SampleBank::StopVoices(const Sample& sample)
{
    for (Voice& voice : voices_) {
        if (voice.sample != &sample) continue;
        platform::GetSoundDevice().Stop(voice.id);
        voice = {};
    }
}

// A voice that is free or has finished, else the one that counts for least; none when they all
// count for as much as the request.
SampleBank::Voice* SampleBank::ChooseVoice(int priority)
{
    for (Voice& voice : voices_)
        if (!voice.sample) return &voice;
    for (Voice& voice : voices_)
        if (!platform::GetSoundDevice().Playing(voice.id)) return &voice;
    const auto least = std::ranges::min_element(
        voices_, {}, [](const Voice& voice) { return voice.sample->priority; });
    return least->sample->priority < priority ? &*least : nullptr;
}

bool SampleBank::Play(std::string_view name, const SoundRequest& request)
{
    const auto at = samples_.find(name);
    if (at == samples_.end()) return false;
    const Sample& sample = at->second;
    platform::SoundDevice& device = platform::GetSoundDevice();

    if (Voice* voice = ChooseVoice(request.priority)) {
        if (voice->sample) device.Stop(voice->id);
        *voice = {&sample, device.Start(sample.buffer, ToVolume(request.volume), ToPan(request.pan),
                                        request.loop)};
        return true;
    }
    const auto same = std::ranges::find(voices_, &sample, &Voice::sample);
    if (!request.restart || same == voices_.end()) return false;
    device.Rewind(same->id);
    return true;
}
