/*
 * Decodes and encodes the run lengths of window masks, and builds whole masks in memory form. The
 * art of a view is read row by row: its runs are cut to the width, turned round if mirrored, and
 * written out again in the other form.
 */
#include "render/window_mask.h"

#include <algorithm>

namespace {

// A length above 255 is written as 0 and its excess over `second`, from `third` on as 0, 0 and its
// excess over `third`.
struct Steps {
    int second, third;
};
constexpr Steps GetSteps(MaskForm form)
{
    return form == MaskForm::Memory ? Steps{255, 511} : Steps{256, 512};
}

}  // namespace

// The length must be at least 1, as a 0 byte marks a longer run, and in memory form at most 766,
// where the last byte is full. There 300 becomes 0, 45 and 600 becomes 0, 0, 89.
void WriteMaskRun(int length, MaskForm form, ByteWriter& mask)
{
    const auto [second, third] = GetSteps(form);
    const auto put = [&mask](int byte) { mask.Write(static_cast<std::uint8_t>(byte)); };
    if (length <= 255) return put(length);
    put(0);
    if (length < third) {
        put(length - second);
    } else {
        put(0);
        put(length - third);
    }
}

int ReadMaskRun(ByteReader& mask, MaskForm form)
{
    const auto [second, third] = GetSteps(form);
    if (const int length = mask.Read<std::uint8_t>()) return length;
    // A second 0 means 256 in narrow art; in the other forms a third byte follows it.
    const int rest = mask.Read<std::uint8_t>();
    if (rest > 0 || form == MaskForm::NarrowViewArt) return second + rest;
    return third + mask.Read<std::uint8_t>();
}

std::vector<std::uint8_t> BuildViewMask(std::span<const std::uint8_t> art, MaskForm form, int width,
                                        int rows, bool mirrored)
{
    ByteReader reader(art);
    ByteWriter mask;
    std::vector<int> runs;
    for (int row = 0; row < rows; ++row) {
        auto kind = reader.Read<std::int8_t>();
        runs.clear();
        for (int left = width; left > 0 && !reader.Failed(); left -= runs.back())
            runs.push_back(std::min(ReadMaskRun(reader, form), left));
        if (reader.Failed()) break;  // what a damaged mask lacks is open
        if (mirrored) {
            std::ranges::reverse(runs);  // the last of an even number is of the other kind
            // Open 100, covered 220 becomes covered 220, open 100, so kind 1 turns to -1.
            if (runs.size() % 2 == 0) kind = static_cast<std::int8_t>(-kind);
        }
        mask.Write(kind);
        for (const int run : runs) WriteMaskRun(run, MaskForm::Memory, mask);
    }
    return std::move(mask.Bytes());
}

std::vector<std::uint8_t> BuildFullViewMask(int width, int rows)
{
    ByteWriter mask;
    for (int row = 0; row < rows; ++row) {
        mask.Write(std::int8_t{1});
        WriteMaskRun(width, MaskForm::Memory, mask);
    }
    return std::move(mask.Bytes());
}
