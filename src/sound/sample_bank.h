// Sounds by name, and the few voices that play them. When all voices are busy, a sound takes one
// whose sample counts for less than its own request.
#pragma once

#include <cstdint>
#include <map>
#include <string>
#include <string_view>
#include <vector>

#include "platform/sound.h"

struct SoundRequest {
    bool restart = true;  // when no voice can be had, begin one again that plays the sample
    bool loop = false;
    int priority = 255;
    int volume = 127, pan = 63;  // 0 to 127; pan 63 is the centre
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

    bool Add(std::string_view wave_file,
             std::string_view name);  // false: full, known or unreadable
    bool Contains(std::string_view name) const { return samples_.contains(name); }
    std::size_t Size() const { return samples_.size(); }
    bool Remove(std::string_view name);  // its voices fall silent
    void RemoveAll();

    bool Play(std::string_view name, const SoundRequest& request);
    bool IsPlaying(std::string_view name);
    bool Stop(std::string_view name);  // its oldest voice
    void StopAll();

    // Of the sample's newest voice.
    void SetVolume(std::string_view name, int volume);
    void SetFrequency(std::string_view name, int hertz);

    // What the sample counts for while it plays, 0 at first.
    void SetPriority(std::string_view name, int priority);
    int GetPriority(std::string_view name) const;

private:
    struct Sample {
        platform::SampleBuffer buffer;
        int priority = 0;
    };
    struct Voice {
        const Sample* sample = nullptr;  // none: never used
        int id = 0;                      // of the device
        std::uint32_t start = 0;         // a later one has a higher number
    };
    enum class Age { Oldest, Newest };
    Voice* FindVoice(std::string_view name, Age age);  // that plays it
    Voice* FindIdleVoice();
    Voice* FindLesserVoice(int priority);
    void BeginAgain(Voice& voice);
    static void StopVoice(Voice& voice);

    std::size_t most_samples_;
    SameSample same_;
    std::map<std::string, Sample, std::less<>> samples_;
    std::vector<Voice> voices_;
    std::uint32_t starts_ = 0;
};
