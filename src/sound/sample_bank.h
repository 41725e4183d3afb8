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
    SampleBank(std::size_t most_samples, std::size_t voices)
        : most_samples_(most_samples), voices_(voices)
    {
    }

    bool Add(std::string_view wave_file,
             std::string_view name);  // false: full, known or unreadable
    bool Contains(std::string_view name) const { return samples_.contains(name); }
    std::size_t Size() const { return samples_.size(); }
    bool Remove(std::string_view name);  // its voices fall silent
    void RemoveAll();

    bool Play(std::string_view name, const SoundRequest& request);

private:
    struct Sample {
        platform::SampleBuffer buffer;
        int priority = 0;
    };
    struct Voice {
        const Sample* sample = nullptr;  // none: never used
        int id = 0;                      // of the device
    };
    Voice* ChooseVoice(int priority);
    void StopVoices(const Sample& sample);

    std::size_t most_samples_;
    std::map<std::string, Sample, std::less<>> samples_;
    std::vector<Voice> voices_;
};
