/*
 * Mixes sound effects, music and film sound into the 16-bit stereo that SDL asks for. Start turns
 * a buffer into a voice and returns an id by which the other calls find it. SDL's thread calls
 * Mix, which adds voices, fading remnants and the two streams as floats and clamps only the final
 * sum. One lock guards all of these, so a stream's function runs while it is held and delays the
 * other calls for as long as it takes. The program shares one device, which GetSoundDevice opens
 * on first use.
 */
#include "platform/sound.h"

#include <SDL.h>
#include <algorithm>
#include <cmath>

namespace platform {
namespace {

// The upper 32 bits of a position count whole sample frames, the lower 32 the fraction between two
// of them.
constexpr std::uint64_t kOneFrame = std::uint64_t{1} << 32;  // in a voice's position
constexpr std::size_t kFadeFrames = 256;

// 0 gives a gain of 1, and -600, which is 6 decibels down, about 0.5.
float ToGain(int hundredths_of_decibel)
{
    return std::pow(10.f, static_cast<float>(hundredths_of_decibel) / 2000.f);
}

// A buffer at half of kMixRate advances by half a sample frame for each one mixed. A negative rate
// becomes 0, at which the voice stands still.
std::uint64_t ToStep(int hertz)
{
    return static_cast<std::uint64_t>(std::max(hertz, 0)) * kOneFrame / kMixRate;
}

// Adds a voice to the sum until its samples end, and returns how many frames that were.
template <std::size_t kChannels>
std::size_t AddVoice(std::span<const std::int16_t> samples, std::uint64_t& position,
                     std::uint64_t step, bool loop, float left, float right, std::span<float> sum)
{
    const std::size_t count = samples.size() / kChannels, frames = sum.size() / 2;
    const std::uint64_t end = count * kOneFrame;
    std::uint64_t at = position;
    std::size_t frame = 0;
    for (; frame < frames; ++frame, at += step) {
        if (at >= end) {
            if (!loop) break;
            // A remainder and not a subtraction, because one step may be longer than a very short
            // loop.
            at %= end;
        }
        const std::size_t first = at >> 32;
        // The last sample frame blends into the first when looping, so that the seam is smooth,
        // and otherwise into itself.
        const std::size_t second = first + 1 < count ? first + 1 : loop ? 0 : first;
        // Keeps the upper 24 bits of the fraction, which a float holds exactly, so part stays
        // below 1. Position 2.25 blends a quarter of the way from sample frame 2 to 3.
        const float part = static_cast<float>(static_cast<std::uint32_t>(at) >> 8) * 0x1p-24f;
        auto blend = [&](std::size_t channel) {
            const float from = samples[first * kChannels + channel];
            return from + (samples[second * kChannels + channel] - from) * part;
        };
        const float value = blend(0);
        sum[frame * 2] += left * value;
        sum[frame * 2 + 1] += right * (kChannels == 1 ? value : blend(kChannels - 1));
    }
    position = at;
    return frame;
}

// The callback runs on a separate thread.
unsigned OpenCard(SoundDevice* device)
{
    if (SDL_InitSubSystem(SDL_INIT_AUDIO) != 0) return 0;
    SDL_AudioSpec wanted{};
    wanted.freq = kMixRate;
    wanted.format = AUDIO_S16SYS;
    wanted.channels = 2;
    wanted.samples = 1024;
    wanted.userdata = device;
    wanted.callback = [](void* self, Uint8* out, int bytes) {
        static_cast<SoundDevice*>(self)->Mix(
            {reinterpret_cast<std::int16_t*>(out), static_cast<std::size_t>(bytes) / 2});
    };
    // With no room given for the obtained format, SDL converts to the wanted one itself, so Mix
    // can count on 16-bit stereo.
    const unsigned opened = SDL_OpenAudioDevice(nullptr, 0, &wanted, nullptr, 0);
    if (!opened) SDL_QuitSubSystem(SDL_INIT_AUDIO);
    return opened;
}

SoundDevice::Output output_of_program = SoundDevice::Output::Card;
std::unique_ptr<SoundDevice> device_of_program;

}  // namespace

SoundDevice::SoundDevice(Output output) : audible_(true)
{
    if (output == Output::None) return;
    device_ = OpenCard(this);
    if (!device_) {
        // The silent driver keeps time, so that sounds end.
        audible_ = false;
        SDL_SetHintWithPriority(SDL_HINT_AUDIODRIVER, "dummy", SDL_HINT_OVERRIDE);
        device_ = OpenCard(this);
        SDL_ResetHint(SDL_HINT_AUDIODRIVER);
    }
    // SDL opens a device paused. Mix is called only from here on, when the members are ready.
    if (device_) SDL_PauseAudioDevice(device_, 0);
}

SoundDevice::~SoundDevice()
{
    if (!device_) return;
    // Ends the callbacks before the voices and the lock that they use are destroyed.
    SDL_CloseAudioDevice(device_);
    SDL_QuitSubSystem(SDL_INIT_AUDIO);
}

SoundDevice::Voice* SoundDevice::Find(int id)
{
    const auto found = std::ranges::find(voices_, id, &Voice::id);
    return found == voices_.end() ? nullptr : &*found;
}

// With volume -500 and pan 1000, the left side gets -1500 and the right one -500.
void SoundDevice::Balance(Voice& voice)
{
    // The far side loses the pan; the near one keeps the volume.
    voice.left = ToGain(voice.volume - std::max(0, voice.pan));
    voice.right = ToGain(voice.volume + std::min(0, voice.pan));
}

int SoundDevice::Start(SampleBuffer buffer, int volume, int pan, bool loop)
{
    std::lock_guard guard(lock_);
    // Ids count upwards, so the id of a voice that has ended finds nothing, and calls with it have
    // no effect.
    Voice voice{.id = next_voice_++,
                .buffer = std::move(buffer),
                .volume = volume,
                .pan = pan,
                .loop = loop};
    voice.step = ToStep(voice.buffer->rate);
    Balance(voice);
    voices_.push_back(std::move(voice));
    return voices_.back().id;
}

// A sound that breaks off would click.
void SoundDevice::FadeOut(Voice voice)
{
    if (voice.position == 0) return;  // nothing was heard yet
    // Mixes the voice's next 256 frames in advance and lets them fall evenly to silence: frame 0
    // keeps its full strength, frame 128 half. Mix plays them from its next call on. It also
    // clears sum_ first, so borrowing it here is harmless, and the voice is a copy, so the listed
    // one does not move.
    sum_.assign(kFadeFrames * 2, 0.f);
    MixVoice(voice);
    // Fades never exceed this length, so resizing cuts nothing off an earlier one, and the new one
    // is added on top.
    fading_.resize(sum_.size());
    for (std::size_t i = 0; i < sum_.size(); ++i)
        fading_[i] += sum_[i] * (1 - static_cast<float>(i / 2) / kFadeFrames);
}

void SoundDevice::Rewind(int id)
{
    std::lock_guard guard(lock_);
    if (Voice* voice = Find(id)) {
        FadeOut(*voice);
        voice->position = 0;
    }
}

void SoundDevice::Stop(int id)
{
    std::lock_guard guard(lock_);
    if (const Voice* voice = Find(id)) FadeOut(*voice);
    std::erase_if(voices_, [&](const Voice& voice) { return voice.id == id; });
}

bool SoundDevice::Playing(int id)
{
    std::lock_guard guard(lock_);
    return Find(id) != nullptr;
}

void SoundDevice::SetVolume(int id, int volume)
{
    std::lock_guard guard(lock_);
    if (Voice* voice = Find(id)) {
        voice->volume = volume;
        Balance(*voice);
    }
}

void SoundDevice::SetFrequency(int id, int hertz)
{
    std::lock_guard guard(lock_);
    if (Voice* voice = Find(id)) voice->step = ToStep(hertz);
}

void SoundDevice::Play(Channel channel, SoundStream stream)
{
    std::lock_guard guard(lock_);
    // The old stream leaves in the parameter, which is destroyed after the guard, so whatever it
    // has to close does not hold up Mix.
    streams_[channel].swap(stream);
}

void SoundDevice::SetMusicVolume(int volume)
{
    std::lock_guard guard(lock_);
    music_volume_ = static_cast<float>(std::clamp(volume, 0, 65535)) / 65535.f;
}

void SoundDevice::Mix(std::span<std::int16_t> stereo)
{
    std::lock_guard guard(lock_);
    sum_.assign(stereo.size(), 0.f);
    // A voice that could not fill the whole block has ended and goes.
    std::erase_if(voices_, [&](Voice& voice) { return !MixVoice(voice); });
    const auto faded = std::min(fading_.size(), sum_.size());
    for (std::size_t i = 0; i < faded; ++i) sum_[i] += fading_[i];
    // If the block was shorter than the fade, the rest waits for the next one.
    fading_.erase(fading_.begin(), fading_.begin() + std::ptrdiff_t(faded));
    MixStream(kMusic, music_volume_);
    MixStream(kMovie, 1);
    std::ranges::transform(sum_, stereo.begin(), [](float value) {
        // Clamped first, because converting a float outside the integer's range is undefined.
        return static_cast<std::int16_t>(std::nearbyint(std::clamp(value, -32768.f, 32767.f)));
    });
}

bool SoundDevice::MixVoice(Voice& voice)
{
    const auto add = voice.buffer->channels == 2 ? AddVoice<2> : AddVoice<1>;
    const std::span<const std::int16_t> samples = voice.buffer->data;
    // This also keeps AddVoice from looping over a length of 0.
    if (samples.size() < 2) return false;  // not even one stereo frame
    return add(samples, voice.position, voice.step, voice.loop, voice.left, voice.right, sum_) ==
           sum_.size() / 2;
}

void SoundDevice::MixStream(Channel channel, float volume)
{
    if (!streams_[channel]) return;
    part_.resize(sum_.size());
    const int frames = static_cast<int>(sum_.size() / 2);
    const int given = streams_[channel](part_.data(), frames);
    for (std::size_t i = 0; i < static_cast<std::size_t>(given) * 2; ++i)
        sum_[i] += static_cast<float>(part_[i]) * volume;
    // Fewer frames than asked for mean the end, so a stream that is only late must fill up with
    // silence, as SoundQueue::Take does.
    if (given < frames) streams_[channel] = nullptr;
}

void SetSoundOutput(SoundDevice::Output output)
{
    output_of_program = output;
}

SoundDevice& GetSoundDevice()
{
    // The output is read only here, so SetSoundOutput must come before the first use, or before
    // the first one after CloseSoundDevice.
    if (!device_of_program) device_of_program = std::make_unique<SoundDevice>(output_of_program);
    return *device_of_program;
}

void CloseSoundDevice()
{
    device_of_program.reset();
}

}  // namespace platform
