// Sounds by name, and the few voices that play them. When all voices are busy, a sound with a
// priority above 0 takes the first one.
#pragma once

#include <cstdint>
#include <map>
#include <string>
#include <string_view>
#include <vector>

#include "platform/sound.h"

constexpr int kFullVolume = 127, kExactCentre = 63;

struct SoundRequest {
    bool restart = true;  // If no voice is free, one that plays this sample begins again.
    bool loop = false;
    int priority = 255;
    int volume = kFullVolume, pan = kExactCentre;  // 0 to 127
};

class SampleBank {
public:
    // A new sound may take a voice that plays the same sample. The old sound then either ends, or
    // only begins again with its old volume and pan.
    enum class SameSample { Ends, BeginsAgain };
    SampleBank(std::size_t most_samples, std::size_t voices, SameSample same = SameSample::Ends)
        : most_samples_(most_samples), same_(same), voices_(voices)
    {
    }

    // Returns false if the bank is full, the name is taken or the file cannot be read.
    bool AddSample(std::string_view wave_file, std::string_view name);
    bool Contains(std::string_view name) const { return samples_.contains(name); }
    std::size_t Size() const { return samples_.size(); }
    bool RemoveSample(std::string_view name);  // Its voices fall silent.
    void RemoveAllSamples();

    bool Play(std::string_view name, const SoundRequest& request);
    int CountPlayingVoices(std::string_view name) const;
    bool StopSound(std::string_view name);  // Stops the sample's oldest voice.
    void StopAllSounds();

    // These two change the sample's newest voice.
    void SetSoundVolume(std::string_view name, int volume);
    void SetSoundFrequency(std::string_view name, int hertz);

private:
    struct SoundVoice {
        const platform::SampleBuffer* sample = nullptr;  // none: never used
        int id = 0;                                      // the sound device's number for it
        std::uint32_t start = 0;                         // A later start has a higher number.
    };
    enum class Age { Oldest, Newest };
    SoundVoice* FindVoice(std::string_view name, Age age);  // Finds a voice playing the sample.
    SoundVoice* FindIdleVoice();
    void BeginAgain(SoundVoice& voice);
    static void StopVoice(SoundVoice& voice);

    std::size_t most_samples_;
    SameSample same_;
    std::map<std::string, platform::SampleBuffer, std::less<>> samples_;  // by name
    std::vector<SoundVoice> voices_;
    std::uint32_t starts_ = 0;
};
