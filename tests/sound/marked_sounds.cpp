/*
 * Makes sounds that can be told apart in a mixed recording. MarkSounds numbers the entries of the
 * lists it knows, GetMark turns a number into a constant sample value, and MakeWave and
 * PutSoundFile store that value under the name in the list. Recognize goes the other way: it takes
 * the factor of the volume out of a sample, then the unit, and reads the number back.
 */
#include "marked_sounds.h"

#include <array>
#include <cmath>
#include <fstream>

#include "base/bytes.h"
#include "base/text_lines.h"
#include "platform/files.h"

namespace {

// The marks are 3 n + 1 units, so that two or three sounds at once never add up to another's mark.
constexpr int kUnit = 10;

std::int16_t GetMark(int sound)
{
    // Sound 146 gets (438 + 1) x 10 = 4390. Numbers up to 1091 fit in 16 bits.
    return static_cast<std::int16_t>((3 * sound + 1) * kUnit);
}

}  // namespace

void PutSoundFile(const std::string& name, std::string_view content)
{
    const auto folder = platform::GetDataRoots().writable / "wave";
    std::filesystem::create_directories(folder);
    std::ofstream(folder / name, std::ios::binary) << content;
}

std::string MakeWave(std::uint32_t rate, std::span<const std::int16_t> samples)
{
    const auto size = static_cast<std::uint32_t>(samples.size_bytes());
    ByteWriter file;
    const auto write_tag = [&file](std::string_view tag) {
        for (char c : tag) file.Write(c);
    };
    write_tag("RIFF");
    // Leaves out the first 8 bytes, the tag and this size: 200 samples are 400 bytes of data and
    // give 436 here.
    file.Write<std::uint32_t>(36 + size);
    write_tag("WAVEfmt ");
    file.Write<std::uint32_t>(16);
    file.Write<std::uint16_t>(1);
    file.Write<std::uint16_t>(1);
    file.Write(rate);
    file.Write(rate * 2);
    file.Write<std::uint16_t>(2);
    file.Write<std::uint16_t>(16);
    write_tag("data");
    file.Write(size);
    for (const std::int16_t sample : samples) file.Write(sample);
    return {file.Bytes().begin(), file.Bytes().end()};
}

void MarkSounds()
{
    constexpr struct {
        // Compared with the beginning of a list's name.
        const char* ending;
        int first;
    } kLists[] = {{"RSP", kWingmanLine},
                  {"RTO", kOfficerLine},
                  {"RCMD", kCommanderLine},
                  {"SFXBLAST", kEffect}};
    for (const std::string& name : platform::ListFiles("wave", ".lst"))
        for (const auto& [part, first] : kLists) {
            if (!name.starts_with(part)) continue;
            const auto list = platform::ReadFile("wave\\" + name);
            TextLines lines(*list);
            for (int sound = first; const auto line = lines.Next(); ++sound) {
                const std::vector<std::int16_t> samples(200, GetMark(sound));
                PutSoundFile(std::string(*line), MakeWave(1000, samples));
            }
        }
}

double GetLevel(int volume)
{
    // The inner division is between integers: volume 0 gives -2000 and a level of 0.1, 127 gives 0
    // and a level of 1.
    return std::pow(10, (2000 * volume - 254000) / 127 / 2000.);
}

std::optional<int> Recognize(int sample, int volume)
{
    if (sample == 0) return {};
    const double units = sample / GetLevel(volume) / kUnit;
    const int mark = static_cast<int>(std::lround(units));
    // Divided by 3, one mark leaves 1, the sum of two leaves 2 and that of three leaves 0. So 439
    // is sound 146, while 440 is a mixture.
    return std::abs(units - mark) < 0.1 && mark % 3 == 1 ? mark / 3 : kMixture;
}
