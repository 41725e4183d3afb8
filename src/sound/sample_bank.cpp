#include "sound/sample_bank.h"

#include <algorithm>

#include "base/data_file.h"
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
    const auto file = ReadOptionalFile(wave_file);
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
    for (Voice& voice : voices_)
        if (voice.sample == &at->second) StopVoice(voice);
    samples_.erase(at);
    return true;
}

void SampleBank::RemoveAll()
{
    while (!samples_.empty()) Remove(samples_.begin()->first);
}

// ---- Voices

void SampleBank::StopVoice(Voice& voice)
{
    if (voice.sample) platform::GetSoundDevice().Stop(voice.id);
    voice = {};
}

void SampleBank::BeginAgain(Voice& voice)
{
    platform::GetSoundDevice().Rewind(voice.id);
    voice.start = ++starts_;
}

SampleBank::Voice* SampleBank::FindVoice(std::string_view name, Age age)
{
    const auto at = samples_.find(name);
    if (at == samples_.end()) return nullptr;
    Voice* found = nullptr;
    for (Voice& voice : voices_) {
        if (voice.sample != &at->second || !platform::GetSoundDevice().Playing(voice.id)) continue;
        if (!found || (voice.start > found->start) == (age == Age::Newest)) found = &voice;
    }
    return found;
}

// One that has never played, or has finished.
SampleBank::Voice* SampleBank::FindIdleVoice()
{
    for (Voice& voice : voices_)
        if (!voice.sample) return &voice;
    for (Voice& voice : voices_)
        if (!platform::GetSoundDevice().Playing(voice.id)) return &voice;
    return nullptr;
}

// The one that counts for least; none when they all count for as much as the request.
SampleBank::Voice* SampleBank::FindLesserVoice(int priority)
{
    const auto least = std::ranges::min_element(
        voices_, {}, [](const Voice& voice) { return voice.sample->priority; });
    return least->sample->priority < priority ? &*least : nullptr;
}

// ---- Playing

bool SampleBank::Play(std::string_view name, const SoundRequest& request)
{
    const auto at = samples_.find(name);
    if (at == samples_.end()) return false;
    const Sample& sample = at->second;

    Voice* voice = FindIdleVoice();
    if (!voice) {
        voice = FindLesserVoice(request.priority);
        if (voice && voice->sample == &sample && same_ == SameSample::BeginsAgain) {
            BeginAgain(*voice);
            return true;
        }
    }
    if (!voice) {
        const auto same = std::ranges::find(voices_, &sample, &Voice::sample);
        if (!request.restart || same == voices_.end()) return false;
        BeginAgain(*same);
        return true;
    }

    StopVoice(*voice);
    const int id = platform::GetSoundDevice().Start(sample.buffer, ToVolume(request.volume),
                                                    ToPan(request.pan), request.loop);
    *voice = {&sample, id, ++starts_};
    return true;
}

bool SampleBank::IsPlaying(std::string_view name)
{
    return FindVoice(name, Age::Newest) != nullptr;
}

bool SampleBank::Stop(std::string_view name)
{
    Voice* voice = FindVoice(name, Age::Oldest);
    if (voice) StopVoice(*voice);
    return voice != nullptr;
}

void SampleBank::StopAll()
{
    for (Voice& voice : voices_) StopVoice(voice);
}

void SampleBank::SetVolume(std::string_view name, int volume)
{
    if (const Voice* voice = FindVoice(name, Age::Newest))
        platform::GetSoundDevice().SetVolume(voice->id, ToVolume(volume));
}

void SampleBank::SetFrequency(std::string_view name, int hertz)
{
    if (const Voice* voice = FindVoice(name, Age::Newest))
        platform::GetSoundDevice().SetFrequency(voice->id, hertz);
}

void SampleBank::SetPriority(std::string_view name, int priority)
{
    if (const auto at = samples_.find(name); at != samples_.end())
        at->second.priority = std::clamp(priority, 0, 255);
}

int SampleBank::GetPriority(std::string_view name) const
{
    const auto at = samples_.find(name);
    return at == samples_.end() ? 0 : at->second.priority;
}
