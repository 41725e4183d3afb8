/*
 * Tests a bank of samples by the numbers that come out of the mixer. Two waves hold a constant 1
 * and a constant 100, so a single mixed value tells how many voices play each of them. The fixture
 * puts the files into a fresh home and loads them under short names. The tests then play them, mix
 * some frames themselves, which also moves the voices on, and compare the sums.
 */
#include "sound/sample_bank.h"

#include <algorithm>
#include <gtest/gtest.h>

#include "marked_sounds.h"
#include "support/fresh_home.h"

namespace {

// A quarter of a second of one value.
std::string MakeQuarter(std::int16_t value)
{
    return MakeWave(44100, std::vector<std::int16_t>(44100 / 4, value));
}

class SampleBankTest : public testing::Test {
protected:
    SampleBankTest()
    {
        platform::SetSoundOutput(platform::SoundDevice::Output::None);
        platform::CloseSoundDevice();
        home_.Put("own/one.wav", MakeQuarter(1));
        home_.Put("own/hundred.wav", MakeQuarter(100));
        EXPECT_TRUE(bank_.AddSample("one.wav", "one"));
        EXPECT_TRUE(bank_.AddSample("hundred.wav", "hundred"));
    }
    ~SampleBankTest() override { platform::CloseSoundDevice(); }

    // Returns the level of what sounds now: 1 for each voice that plays "one", 100 for "hundred".
    static int Listen(int frames = 260)
    {
        // A frame is a left and a right value, so the last one is on the right.
        std::vector<std::int16_t> mixed(static_cast<std::size_t>(frames) * 2);
        platform::GetSoundDevice().Mix(mixed);
        return mixed.back();
    }

    // Declared before the bank, so that the home outlives it.
    FreshHome home_;
    SampleBank bank_{3, 4};
};

TEST_F(SampleBankTest, SharesItsVoices)
{
    EXPECT_FALSE(bank_.AddSample("one.wav", "one")) << "the name is taken";
    EXPECT_FALSE(bank_.AddSample("missing.wav", "third"));
    for (int i = 0; i < 3; ++i) EXPECT_TRUE(bank_.Play("one", {}));
    EXPECT_TRUE(bank_.Play("hundred", {.loop = true}));
    EXPECT_EQ(Listen(), 103);

    EXPECT_FALSE(bank_.Play("one", {.restart = false, .priority = 0})) << "all are busy";
    EXPECT_TRUE(bank_.Play("one", {.priority = 0})) << "begins again";
    EXPECT_EQ(Listen(), 103);
    EXPECT_TRUE(bank_.Play("hundred", {.priority = 1})) << "takes the first";
    // Still four voices, but one of 1 has given way: 2 x 1 + 2 x 100.
    EXPECT_EQ(Listen(), 202);

    // 11025 frames are the length of a whole wave, so a voice without a loop comes to its end.
    Listen(44100 / 4);
    EXPECT_EQ(Listen(), 100) << "only the loop goes on";
    EXPECT_TRUE(bank_.Play("one", {.restart = false, .priority = 0}));
    EXPECT_TRUE(bank_.RemoveSample("hundred"));
    // After 128 frames half of the 100 is left, beside the new voice of 1.
    EXPECT_EQ(Listen(128), 51) << "it fades";
    EXPECT_EQ(Listen(), 1);
    EXPECT_FALSE(bank_.Play("hundred", {}));
    bank_.RemoveAllSamples();
    EXPECT_EQ(Listen(), 0);
}

TEST_F(SampleBankTest, SetsVolumeAndSide)
{
    auto listen = [&](int volume, int pan) {
        EXPECT_TRUE(bank_.Play("hundred", {.volume = volume, .pan = pan}));
        std::array<std::int16_t, 4> mixed;
        platform::GetSoundDevice().Mix(mixed);
        // Ends the voice, which would otherwise add to the next reading.
        platform::CloseSoundDevice();
        return std::pair(mixed[2], mixed[3]);
    };
    EXPECT_EQ(listen(127, 63), std::pair(std::int16_t{100}, std::int16_t{100}));
    EXPECT_EQ(listen(0, 63).first, 10) << "the lowest can still be heard";
    EXPECT_EQ(listen(127, 0), std::pair(std::int16_t{100}, std::int16_t{10}));
}

}  // namespace
