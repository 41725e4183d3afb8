// The sound card: voices that play samples, and one stream each for music and films. A device with
// Output::None plays nothing until Mix is called, which is how scripted runs hear the program.
#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <mutex>
#include <span>
#include <vector>

namespace platform {

struct Samples {
    int rate = 0, channels = 0;
    std::vector<std::int16_t> data;
};
using SampleBuffer = std::shared_ptr<const Samples>;

inline constexpr int kMixRate = 44100;  // frames a second

// Delivers stereo frames at kMixRate, and ends when it delivers fewer than asked for. Runs on the
// sound thread.
using SoundStream = std::function<int(std::int16_t* stereo, int frames)>;

class SoundDevice {
public:
    enum class Output { Card, None };
    explicit SoundDevice(Output output);  // without a card the voices still run, in silence
    ~SoundDevice();
    SoundDevice(const SoundDevice&) = delete;
    SoundDevice& operator=(const SoundDevice&) = delete;
    bool Audible() const { return audible_; }

    // Volume and pan are in hundredths of a decibel: 0 is full, pan below 0 is left. Returns the
    // voice, which is gone when its samples have ended.
    int Start(SampleBuffer buffer, int volume, int pan, bool loop);
    void Rewind(int voice);
    void Stop(int voice);
    bool Playing(int voice);
    void SetVolume(int voice, int volume);
    void SetFrequency(int voice, int hertz);

    enum Channel { kMusic, kMovie };
    void Play(Channel channel, SoundStream stream);  // an empty stream stops
    void SetMusicVolume(int volume);                 // 0 to 65535
    void Mix(std::span<std::int16_t> stereo);

private:
    struct Voice {
        int id;
        SampleBuffer buffer;
        std::uint64_t position = 0, step = 0;  // in sample frames, 32 bits of them a fraction
        int volume, pan;
        float left = 0, right = 0;  // the gains that volume and pan amount to
        bool loop;
    };
    Voice* Find(int id);
    static void Balance(Voice& voice);
    void FadeOut(Voice voice);
    bool MixVoice(Voice& voice);  // false when it has ended
    void MixStream(Channel channel, float volume);

    std::mutex lock_;
    std::vector<Voice> voices_;
    SoundStream streams_[2];
    float music_volume_ = 1;
    int next_voice_ = 1;
    unsigned device_ = 0;
    bool audible_ = false;
    std::vector<float> sum_;
    std::vector<float> fading_;  // what is left of voices that broke off
    std::vector<std::int16_t> part_;
};

// The program plays through the one device that is open here; a scripted run sets Output::None
// before the program starts and mixes it by hand.
void SetSoundOutput(SoundDevice::Output output);
SoundDevice& GetSoundDevice();  // opened by the first call
void CloseSoundDevice();

}  // namespace platform
