/*
 * Keeps wave samples by name and plays them on a limited set of voices. A voice points at its
 * sample's entry in the bank and keeps that pointer after the sound has run out, so the device is
 * asked whether it still plays. A running count of starts tells older voices of the same sample
 * from newer ones.
 */
#include "sound/sample_bank.h"

#include <algorithm>

#include "base/data_file.h"
#include "platform/media.h"

namespace {

// These return hundredths of a decibel. Volume 0 is 20 dB below the full one: it can still be
// heard.
constexpr int k20Decibels = 2000;
int ToVolume(int volume)
{
    return k20Decibels * (std::clamp(volume, 0, kFullVolume) - kFullVolume) / kFullVolume;
}
int ToPan(int pan)
{
    // Pan 0 gives -2000 and kExactCentre gives 0.
    return k20Decibels * (std::clamp(pan, 0, 127) - kExactCentre) / kExactCentre;
}

std::optional<platform::Samples> ReadWaveFile(std::string_view name)
{
    const auto file = ReadOptionalFile(name);
    return file ? platform::ParseWave(*file) : std::nullopt;
}

}  // namespace

bool SampleBank::AddSample(std::string_view wave_file, std::string_view name)
{
    // A name already in the bank keeps its old sample, and the file is not read.
    if (name.empty() || samples_.size() == most_samples_ || Contains(name)) return false;
    auto samples = ReadWaveFile(wave_file);
    if (!samples) return false;
    samples_.emplace(name, std::make_shared<const platform::Samples>(std::move(*samples)));
    return true;
}

bool SampleBank::RemoveSample(std::string_view name)
{
    const auto at = samples_.find(name);
    if (at == samples_.end()) return false;
    // Voices hold the address of the entry, so they must let go of it before it is erased.
    for (SoundVoice& voice : voices_)
        if (voice.sample == &at->second) StopVoice(voice);
    samples_.erase(at);
    return true;
}

void SampleBank::RemoveAllSamples()
{
    while (!samples_.empty()) RemoveSample(samples_.begin()->first);
}

// ---- Voices

void SampleBank::StopVoice(SoundVoice& voice)
{
    if (voice.sample) platform::GetSoundDevice().Stop(voice.id);
    voice = {};
}

void SampleBank::BeginAgain(SoundVoice& voice)
{
    platform::GetSoundDevice().Rewind(voice.id);
    // The new number makes this voice the newest of its sample. Its volume and pan stay as they
    // were.
    voice.start = ++starts_;
}

SampleBank::SoundVoice* SampleBank::FindVoice(std::string_view name, Age age)
{
    const auto at = samples_.find(name);
    if (at == samples_.end()) return nullptr;
    SoundVoice* found = nullptr;
    for (SoundVoice& voice : voices_) {
        if (voice.sample != &at->second || !platform::GetSoundDevice().Playing(voice.id)) continue;
        // With starts 4 and 7, Newest moves on to the larger number and Oldest to the smaller, in
        // whichever order they come.
        if (!found || (voice.start > found->start) == (age == Age::Newest)) found = &voice;
    }
    return found;
}

// Finds a voice that has never played or has finished.
SampleBank::SoundVoice* SampleBank::FindIdleVoice()
{
    for (SoundVoice& voice : voices_)
        if (!voice.sample) return &voice;
    // Finished voices are reused only when no empty one is left.
    for (SoundVoice& voice : voices_)
        if (!platform::GetSoundDevice().Playing(voice.id)) return &voice;
    return nullptr;
}

// ---- Playing

bool SampleBank::Play(std::string_view name, const SoundRequest& request)
{
    const auto at = samples_.find(name);
    if (at == samples_.end()) return false;
    const platform::SampleBuffer& sample = at->second;

    SoundVoice* voice = FindIdleVoice();
    // With all voices busy, a request with priority takes the first voice, whatever that is
    // playing. If it already plays this sample, same_ decides whether it is just rewound.
    if (!voice && request.priority > 0) {
        voice = &voices_.front();
        if (voice->sample == &sample && same_ == SameSample::BeginsAgain) {
            BeginAgain(*voice);
            return true;
        }
    }
    if (!voice) {
        // No voice is idle here, so a match is still sounding. Without priority, a request can
        // only rewind such a voice, and its own volume and pan are not used.
        const auto same = std::ranges::find(voices_, &sample, &SoundVoice::sample);
        if (!request.restart || same == voices_.end()) return false;
        BeginAgain(*same);
        return true;
    }

    // Frees the device's old sound before its id is overwritten.
    StopVoice(*voice);
    const int id = platform::GetSoundDevice().Start(sample, ToVolume(request.volume),
                                                    ToPan(request.pan), request.loop);
    *voice = {&sample, id, ++starts_};
    return true;
}

int SampleBank::CountPlayingVoices(std::string_view name) const
{
    const auto at = samples_.find(name);
    if (at == samples_.end()) return 0;
    return static_cast<int>(std::ranges::count_if(voices_, [&](const SoundVoice& voice) {
        return voice.sample == &at->second && platform::GetSoundDevice().Playing(voice.id);
    }));
}

bool SampleBank::StopSound(std::string_view name)
{
    // Ends one voice per call, so a sample that sounds twice needs two calls.
    SoundVoice* voice = FindVoice(name, Age::Oldest);
    if (voice) StopVoice(*voice);
    return voice != nullptr;
}

void SampleBank::StopAllSounds()
{
    for (SoundVoice& voice : voices_) StopVoice(voice);
}

void SampleBank::SetSoundVolume(std::string_view name, int volume)
{
    // Only the voice started last is changed; older ones of the same sample keep their volume.
    if (const SoundVoice* voice = FindVoice(name, Age::Newest))
        platform::GetSoundDevice().SetVolume(voice->id, ToVolume(volume));
}

void SampleBank::SetSoundFrequency(std::string_view name, int hertz)
{
    if (const SoundVoice* voice = FindVoice(name, Age::Newest))
        platform::GetSoundDevice().SetFrequency(voice->id, hertz);
}
