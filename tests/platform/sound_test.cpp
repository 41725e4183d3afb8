// The mixer, music and films, heard in numbers.
#include "platform/sound.h"

#include <SDL.h>
#include <cmath>
#include <gmock/gmock.h>
#include <numbers>

#include "platform/clock.h"
#include "platform/media.h"
#include "support/fresh_home.h"

namespace platform {
namespace {

// A mono sine that peaks at 10000, whose mean square of 10000 * 10000 / 2 = 5e7 is the 0 decibels
// of Listen. A loop needs whole periods: 440 Hz for 100 ms gives 44 of them in 2205 samples.
SampleBuffer MakeTone(int rate, int hertz, int milliseconds)
{
    Samples tone{rate, 1, {}};
    for (int i = 0; i < rate * milliseconds / 1000; ++i)
        tone.data.push_back(static_cast<std::int16_t>(
            std::lround(10000 * std::sin(2 * std::numbers::pi * hertz * i / rate))));
    return std::make_shared<Samples>(std::move(tone));
}

struct Heard {
    double left, right;  // decibels, 0 for the tone's own loudness
    int crossings;       // of zero, upwards, on the left
};

// Mixes the next stretch of output at 44100 frames a second and measures it, so a call also moves
// the voices on by that time. 60 ms take 60 * 441 / 10 = 2646 frames of two values.
Heard Listen(SoundDevice& device, int milliseconds)
{
    std::vector<std::int16_t> stereo(static_cast<std::size_t>(milliseconds) * 441 / 10 * 2);
    device.Mix(stereo);
    double sums[2] = {};
    int crossings = 0;
    for (std::size_t i = 0; i < stereo.size(); ++i) {
        sums[i % 2] += double{stereo[i] * 1.0 * stereo[i]};
        // Even places are the left side, so the sample before lies two back. A pure tone crosses
        // upwards once a period, which makes the count over one second its pitch in hertz.
        crossings += i >= 2 && i % 2 == 0 && stereo[i - 2] < 0 && stereo[i] >= 0;
    }
    auto decibels = [&](double sum) {
        // The sum is divided by the frames of one side. A mean square of 5e6 is a tenth of the
        // reference and gives -10.
        return 10 * std::log10(sum / (static_cast<double>(stereo.size()) / 2) / 5e7);
    };
    return {decibels(sums[0]), decibels(sums[1]), crossings};
}

TEST(SoundDevice, VolumeAndPanAreDecibels)
{
    // Volume and pan come in hundredths of a decibel. A positive pan lowers the left side and a
    // negative one the right, on top of the volume: -300 with 2031 gives -3 - 20.31 = -23.31 on
    // the left.
    const struct {
        int volume, pan;
        double left, right;
    } cases[] = {{0, 0, 0, 0}, {-1000, 0, -10, -10}, {0, -2000, 0, -20}, {-300, 2031, -23.31, -3}};
    for (const auto& [volume, pan, left, right] : cases) {
        SoundDevice device(SoundDevice::Output::None);
        device.Start(MakeTone(44100, 441, 1000), volume, pan, false);
        const Heard heard = Listen(device, 1000);
        EXPECT_NEAR(heard.left, left, 0.02) << volume << ' ' << pan;
        EXPECT_NEAR(heard.right, right, 0.02) << volume << ' ' << pan;
    }
}

TEST(SoundDevice, FrequencyBendsThePitchAndLoopsHaveNoSeam)
{
    SoundDevice device(SoundDevice::Output::None);
    const int voice = device.Start(MakeTone(22050, 440, 100), 0, 0, true);
    // The 100 ms tone goes round ten times here, and a gap at the joint would shift the count.
    EXPECT_NEAR(Listen(device, 1000).crossings, 440, 1);
    // Twice the tone's own rate of 22050 plays it an octave higher.
    device.SetFrequency(voice, 44100);
    EXPECT_NEAR(Listen(device, 1000).crossings, 880, 1);
    EXPECT_TRUE(device.Playing(voice));
    device.Stop(voice);
    EXPECT_FALSE(device.Playing(voice));
}

TEST(SoundDevice, AVoiceEndsWithItsSamplesUnlessItIsRewound)
{
    SoundDevice device(SoundDevice::Output::None);
    const int voice = device.Start(MakeTone(11025, 441, 100), 0, 0, false);
    Listen(device, 60);
    // 60 ms of 100 are used up. From the beginning again, another 60 leave 40, so the voice still
    // plays; the third stretch outlasts it.
    device.Rewind(voice);
    Listen(device, 60);
    EXPECT_TRUE(device.Playing(voice));
    Listen(device, 60);
    EXPECT_FALSE(device.Playing(voice));
}

TEST(SoundDevice, OnlyMusicHeedsTheMusicVolumeAndAStreamEndsWhenItRunsDry)
{
    SoundDevice device(SoundDevice::Output::None);
    // 0x8000 halves the music, so 1000 comes out as 500.
    device.SetMusicVolume(0x8000);
    for (const auto channel : {SoundDevice::kMusic, SoundDevice::kMovie}) {
        // The stream refers to this local count, so it must be over before the loop body ends.
        int calls = 0;
        device.Play(channel, [&](std::int16_t* stereo, int frames) {
            std::fill_n(stereo, frames * 2, std::int16_t{1000});
            return ++calls < 2 ? frames : frames / 2;
        });
        std::array<std::int16_t, 8> out;
        device.Mix(out);
        const std::int16_t level = channel == SoundDevice::kMusic ? 500 : 1000;
        EXPECT_THAT(out, testing::Each(level));
        device.Mix(out);
        // The callback filled four frames but answered two, and what it answers is what is heard.
        // Falling short also ends the stream, so the third mix does not call it again.
        EXPECT_THAT(out, testing::ElementsAre(level, level, level, level, 0, 0, 0, 0));
        device.Mix(out);
        EXPECT_THAT(out, testing::Each(0));
        EXPECT_EQ(calls, 2);
    }
}

// The length takes four bytes, lowest first. Odd content gets a zero byte after it that the length
// leaves out: three bytes make a chunk of 4 + 4 + 3 + 1 = 12.
std::vector<std::uint8_t> MakeChunk(std::string_view tag, std::vector<std::uint8_t> content)
{
    const std::size_t length = content.size();
    std::vector<std::uint8_t> chunk(tag.begin(), tag.end());
    for (int shift = 0; shift < 32; shift += 8)
        chunk.push_back(static_cast<std::uint8_t>(length >> shift));
    chunk.insert(chunk.end(), content.begin(), content.end());
    if (length % 2) chunk.push_back(0);
    return chunk;
}

using Chunks = std::initializer_list<std::vector<std::uint8_t>>;

std::vector<std::uint8_t> MakeWave(Chunks chunks)
{
    std::vector<std::uint8_t> form{'W', 'A', 'V', 'E'};
    for (const auto& chunk : chunks) form.insert(form.end(), chunk.begin(), chunk.end());
    return MakeChunk("RIFF", form);
}

std::vector<std::uint8_t> MakeStereoFormat()
{
    return MakeChunk("fmt ", {1, 0, 2, 0, 0x44, 0xAC, 0, 0, 0x10, 0xB1, 2, 0, 4, 0, 16, 0});
}

std::optional<Samples> ReadChunks(Chunks chunks)
{
    return ParseWave(MakeWave(chunks));
}

TEST(SoundDevice, WithoutACardTheVoicesEndInSilence)
{
    // This overrides a driver that the environment names.
    SDL_SetHintWithPriority(SDL_HINT_AUDIODRIVER, "none such", SDL_HINT_OVERRIDE);
    SoundDevice device(SoundDevice::Output::Card);
    // The hint holds for the whole process, so it is taken back as soon as the device has opened.
    SDL_ResetHint(SDL_HINT_AUDIODRIVER);
    EXPECT_FALSE(device.Audible());
    const int voice = device.Start(MakeTone(44100, 441, 50), 0, 0, false);
    // The test does not call Mix here; the voice has to run out as time passes, or a program
    // waiting for its end would hang.
    for (int waited = 0; device.Playing(voice) && waited < 5000; waited += 10) SleepMs(10);
    EXPECT_FALSE(device.Playing(voice));
}

TEST(Wave, ChunksComeInAnyOrderAndBytesAreWidened)
{
    const auto bytes = MakeChunk("fmt ", {1, 0, 1, 0, 0x11, 0x2B, 0, 0, 0x11, 0x2B, 0, 0, 1, 0});

    // The samples come before their format, and LIST has an odd length, so its padding must be
    // skipped too. A byte is centred on 128 and scaled by 256: 255 gives 127 * 256 = 32512.
    const auto wave =
        ReadChunks({MakeChunk("LIST", {1, 2, 3}), MakeChunk("data", {128, 0, 255}), bytes});
    ASSERT_TRUE(wave);
    EXPECT_EQ(wave->rate, 11025);
    EXPECT_THAT(wave->data, testing::ElementsAre(0, -32768, 32512));

    // The 7 makes no whole frame and is dropped. The three bytes of the next case hold no frame at
    // all, which gives an empty sound and not a refusal.
    const auto wide = ReadChunks({MakeStereoFormat(), MakeChunk("data", {1, 0, 0xFF, 0xFF, 7})});
    ASSERT_TRUE(wide);
    EXPECT_EQ(wide->channels, 2);
    EXPECT_THAT(wide->data, testing::ElementsAre(1, -1));

    const auto short_one = ReadChunks({MakeStereoFormat(), MakeChunk("data", {1, 0, 2})});
    ASSERT_TRUE(short_one);
    EXPECT_THAT(short_one->data, testing::IsEmpty());
}

TEST(Wave, WhatIsNoPlainWaveIsRefused)
{
    using Chunk = std::vector<std::uint8_t>;
    const Chunk data = MakeChunk("data", {1, 2, 3, 4});
    const Chunk format{1, 0, 1, 0, 0x11, 0x2B, 0, 0, 0x11, 0x2B, 0, 0, 1, 0};
    // Changes one byte of a good format, so a refusal is due to that byte. with(0, 1) changes
    // nothing and serves as the control.
    auto with = [&](std::size_t at, std::uint8_t value) {
        Chunk changed = format;
        changed[at] = value;
        return MakeChunk("fmt ", changed);
    };
    EXPECT_TRUE(ReadChunks({with(0, 1), data}));
    EXPECT_FALSE(ReadChunks({data}));
    EXPECT_FALSE(ReadChunks({MakeChunk("fmt ", Chunk(format.begin(), format.end() - 1)), data}));
    EXPECT_FALSE(ReadChunks({with(0, 2), data})) << "compressed";
    EXPECT_FALSE(ReadChunks({with(2, 6), data})) << "six channels";
    EXPECT_FALSE(ReadChunks({with(12, 0), data})) << "no bytes a sample";
    EXPECT_FALSE(ReadChunks({with(0, 1), Chunk(data.begin(), data.end() - 2)})) << "cut off";
    EXPECT_FALSE(ParseWave({}));
}

TEST(AudioFile, SeeksToTheSampleAndBeyondTheEndToTheBeginning)
{
    std::vector<std::uint8_t> ramp;
    // A frame carries its own number modulo 30000, low byte first, so a value read back tells the
    // place: frame 88200 holds 28200.
    for (int i = 0; i < 3 * 44100; ++i)
        for (int side = 0; side < 2; ++side)
            for (int shift : {0, 8}) ramp.push_back(static_cast<std::uint8_t>(i % 30000 >> shift));
    const auto wave = MakeWave({MakeStereoFormat(), MakeChunk("data", ramp)});
    const FreshHome home;
    home.Put("ramp.wav", std::string(wave.begin(), wave.end()));

    const auto music = AudioFile::Open(home.Folder() / "ramp.wav");
    ASSERT_TRUE(music);
    EXPECT_EQ(music->LengthMs(), 3000u);
    // At 44.1 frames a millisecond, 10 ms is frame 441. The length itself, 3000, already counts as
    // beyond the end.
    const std::pair<std::uint32_t, int> cases[] = {{10, 441}, {2000, 88200}, {3000, 0}, {99999, 0}};
    for (const auto& [position, frame] : cases) {
        std::int16_t first[4];
        music->SeekMs(position);
        ASSERT_EQ(music->Read(first, 2), 2);
        EXPECT_EQ(first[0], frame % 30000) << position;
        EXPECT_EQ(first[2], (frame + 1) % 30000) << position;
    }
    // Ten milliseconds before the end 441 frames are left, so a read of 1000 comes back short.
    music->SeekMs(2990);
    std::vector<std::int16_t> rest(2 * 1000);
    EXPECT_EQ(music->Read(rest.data(), 1000), 441);
}

TEST(AudioFile, MayGoOnWithOtherChannels)
{
    // A flac file of one level: 4096 sample frames in stereo, then 4096 in mono.
    constexpr std::uint8_t kHead[] = {'f',  'L',  'a',  'C',  0x80, 0, 0,    34, 16,
                                      0,    16,   0,    0,    0,    0, 0,    0,  0,
                                      0x0A, 0xC4, 0x42, 0xF0, 0,    0, 0x20, 0};
    constexpr std::uint8_t kFrames[] = {0xFF, 0xF8, 0xC9, 0x18, 0,    0xC2, 0,    0x0C, 0xCD,
                                        0,    0x0C, 0xCD, 0x74, 0x42, 0xFF, 0xF8, 0xC9, 0x08,
                                        1,    0x92, 0,    0x0C, 0xCD, 0xE7, 0x68};
    const FreshHome home;
    home.Put("both.flac", std::string(std::begin(kHead), std::end(kHead)) + std::string(16, '\0') +
                              std::string(std::begin(kFrames), std::end(kFrames)));

    const auto music = AudioFile::Open(home.Folder() / "both.flac");
    ASSERT_TRUE(music);
    std::vector<std::int16_t> stereo(2 * 10'000);
    // One read runs across the change of channels at frame 4096 and still counts stereo frames.
    ASSERT_EQ(music->Read(stereo.data(), 10'000), 8192);
    for (int sample = 2 * 4096; sample < 2 * 8192; ++sample)
        ASSERT_EQ(stereo[sample], stereo[2 * 4096]) << sample;
}

TEST(Movie, HasItsSoundToTheEnd)
{
    const auto film = Movie::Open("data/movies/Flyby1a.smk");
    ASSERT_TRUE(film);
    // 150 pictures in 12000 ms are 80 ms each, or 44100 * 0.08 = 3528 frames of sound.
    EXPECT_EQ(film->DueMs(150), 12000u);
    std::vector<std::uint16_t> picture(640 * 480);
    std::vector<std::int16_t> stereo(2 * 3528);  // of one picture's time
    const SoundStream sound = film->Sound();
    int pictures = 0, frames = 0;
    // No call can give more than 3528 frames, so the total checked below is reached only if every
    // one was full.
    for (; film->Decode(picture.data(), 640 * 2); ++pictures) frames += sound(stereo.data(), 3528);
    EXPECT_EQ(pictures, 150);
    EXPECT_LE(sound(stereo.data(), 3528), 100) << "only what the resampler rounds";
    EXPECT_EQ(frames, 150 * 3528);
}

}  // namespace
}  // namespace platform
