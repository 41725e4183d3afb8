// Sounds by name, and the few voices that play them. When all voices are busy, a sound with a
// priority above 0 takes the first one.
#pragma once

#include <cstdint>
#include <map>
#include <string>
#include <string_view>
#include <vector>

#include "platform/sound.h"

constexpr int kFullVolume = 127;

struct SoundRequest {
    bool restart = true;  // when no voice can be had, begin one again that plays the sample
    bool loop = false;
    int priority = 255;
    int volume = kFullVolume, pan = 63;  // 0 to 127; pan 63 is the centre
};

class SampleBank {
public:
    // A sound may take a voice that plays its own sample. That one ends for it, or only begins
    // again, as loud and as far to the side as it was.
    enum class SameSample { Ends, BeginsAgain };
    SampleBank(std::size_t most_samples, std::size_t voices, SameSample same = SameSample::Ends)
        : most_samples_(most_samples), same_(same), voices_(voices)
    {
    }

    bool AddSample(std::string_view wave_file,
                   std::string_view name);  // false: full, known or unreadable
    bool Contains(std::string_view name) const { return samples_.contains(name); }
    std::size_t Size() const { return samples_.size(); }
    bool RemoveSample(std::string_view name);  // its voices fall silent
    void RemoveAllSamples();

    bool Play(std::string_view name, const SoundRequest& request);
    int CountPlayingVoices(std::string_view name) const;
    bool StopSound(std::string_view name);  // its oldest voice
    void StopAllSounds();

    // Of the sample's newest voice.
    void SetSoundVolume(std::string_view name, int volume);
    void SetSoundFrequency(std::string_view name, int hertz);

private:
    struct SampleEntry {
        platform::SampleBuffer buffer;
    };
    struct SoundVoice {
        const SampleEntry* sample = nullptr;  // none: never used
        int id = 0;                           // of the device
        std::uint32_t start = 0;              // a later one has a higher number
    };
    enum class Age { Oldest, Newest };
    SoundVoice* FindVoice(std::string_view name, Age age);  // that plays it
    SoundVoice* FindIdleVoice();
    void BeginAgain(SoundVoice& voice);
    static void StopVoice(SoundVoice& voice);

    std::size_t most_samples_;
    SameSample same_;
    std::map<std::string, SampleEntry, std::less<>> samples_;
    std::vector<SoundVoice> voices_;
    std::uint32_t starts_ = 0;
};
