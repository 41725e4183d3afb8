// Damaged films, music and sounds may fail to open or end early; nothing else may happen. The long
// run: DRAVOLIS_DAMAGED_FILES=100 build/sanitize/tests/test_platform --gtest_filter='Damaged*'
#include <fstream>
#include <gtest/gtest.h>

#include "platform/media.h"
#include "support/damage.h"
#include "support/fresh_home.h"

namespace {

using namespace platform;
using Bytes = std::vector<std::uint8_t>;

// A missing file gives an empty result and a short one gives fewer bytes than asked for, because
// gcount tells how much was really read.
Bytes ReadStart(const std::string& path, std::size_t size)
{
    std::ifstream file(path, std::ios::binary);
    Bytes bytes(size);
    file.read(reinterpret_cast<char*>(bytes.data()), static_cast<std::streamsize>(size));
    bytes.resize(static_cast<std::size_t>(file.gcount()));
    return bytes;
}

// Returns how many damaged copies of a file could still be used.
int CountUsable(const Bytes& file, int copies, auto use)
{
    const FreshHome folder;
    const auto path = folder.Folder() / "damaged";
    // The seed is fixed, so every run makes the same damaged copies and a failure can be repeated.
    std::mt19937 random(7);
    int usable = 0;
    for (int copy = 0; copy < copies; ++copy) {
        const Bytes damaged = Damage(file, random);
        // The stream is a temporary that is closed at the end of this statement, so the whole copy
        // is on disk before use opens it. Opening also empties the file, and no bytes of a longer
        // copy before it remain.
        std::ofstream(path, std::ios::binary)
            .write(reinterpret_cast<const char*>(damaged.data()),
                   static_cast<std::streamsize>(damaged.size()));
        usable += use(path, damaged);
    }
    return usable;
}

TEST(DamagedMedia, FilmsEndEarly)
{
    std::vector<std::uint16_t> screen(640 * 480);
    std::vector<std::int16_t> stereo(4410 * 2);
    const auto watch = [&](const std::filesystem::path& path, const Bytes&) {
        const auto film = Movie::Open(path);
        // A damaged header may name any size. Larger pictures must not reach Decode, because
        // screen has room for 640 * 480 pixels in rows of 640 * 2 bytes.
        if (!film || film->Width() > 640 || film->Height() > 480) return false;
        const SoundStream sound = film->Sound();
        int pictures = 0;
        while (pictures < 5 && film->Decode(screen.data(), 640 * 2)) {
            sound(stereo.data(), 4410);
            film->DueMs(++pictures);
        }
        return pictures > 0;
    };
    const Bytes film = ReadStart("data/movies/Flyby1a.smk", 140'000);
    ASSERT_FALSE(film.empty());
    const int copies = CountDamagedFiles(500);
    const int usable = CountUsable(film, copies, watch);
    // The bounds show that the damage is of a useful strength: of 500 copies more than 50 must
    // still play, and at least one must not.
    EXPECT_GT(usable, copies / 10);
    EXPECT_LT(usable, copies);
}

TEST(DamagedMedia, MusicEndsEarly)
{
    std::vector<std::int16_t> stereo(4410 * 2);
    const auto listen = [&](const std::filesystem::path& path, const Bytes&) {
        const auto music = AudioFile::Open(path);
        if (!music) return false;
        // Only this first block decides whether a copy counts as usable. The seek and the reads
        // after it may fall short without changing the result.
        const int first = music->Read(stereo.data(), 4410);
        music->SeekMs(music->LengthMs() / 2);
        // A short block ends the loop, and so does the tenth, however long the file claims to be.
        for (int block = 0; block < 10 && music->Read(stereo.data(), 4410) == 4410;) ++block;
        return first > 0;
    };
    const int copies = CountDamagedFiles(1000);
    const int usable =
        CountUsable(ReadStart("data/audio/music/track03.ogg", 20'000), copies, listen);
    EXPECT_GT(usable, copies / 10);
    EXPECT_LT(usable, copies);
}

TEST(DamagedMedia, WavesAreRefusedOrPlay)
{
    SoundDevice device(SoundDevice::Output::None);
    std::vector<std::int16_t> stereo(4410 * 2);
    // ParseWave takes the bytes from memory, so the path isn't needed here.
    const auto play = [&](const std::filesystem::path&, const Bytes& bytes) {
        auto wave = ParseWave(bytes);
        if (!wave) return false;
        // The last argument is 0 or 1 with the length of the copy, so that both get their turn.
        const int voice =
            device.Start(std::make_shared<Samples>(std::move(*wave)), 0, 0, bytes.size() % 2);
        device.Mix(stereo);
        // One device serves all copies, so each voice is stopped before the next copy starts its
        // own.
        device.Stop(voice);
        return true;
    };
    const int copies = CountDamagedFiles(2000);
    const int usable = CountUsable(ReadStart("data/audio/sfx/slotsound.wav", 10'000), copies, play);
    EXPECT_GT(usable, copies / 10);
    EXPECT_LT(usable, copies);
}

}  // namespace
