/*
 * Tests the run lengths that make up a window mask: that each writable length reads back the same,
 * how the two forms for long runs differ, and how a mask is built from art, plain or mirrored. A
 * line is a start value, 1 or 255, followed by runs that add up to the width.
 */
#include "render/window_mask.h"

#include <gtest/gtest.h>

namespace {

TEST(WindowMask, ReadsEveryLengthThatItCanWrite)
{
    for (MaskForm form : {MaskForm::Memory, MaskForm::ViewArt, MaskForm::NarrowViewArt}) {
        const int longest = form == MaskForm::NarrowViewArt ? 320 : 640;
        for (int length = 1; length <= longest; ++length) {
            if (!CanWriteMaskRun(length, form)) continue;
            ByteWriter mask;
            WriteMaskRun(length, form, mask);
            ByteReader reader(mask.Bytes());
            EXPECT_EQ(ReadMaskRun(reader, form), length);
            EXPECT_TRUE(reader.AtEnd() && !reader.Failed()) << length;
        }
    }
}

// The art of a view is read as it is written here, and handed on in the form of the memory.
TEST(WindowMask, HasTwoFormsForLongRuns)
{
    // After one 0 the memory form adds 255 to the next byte and the art's form 256; after two
    // zeros they add 511 and 512. So 612 is 511 + 101 or 512 + 100.
    const struct {
        int length;
        std::vector<std::uint8_t> memory, view_art;
    } cases[] = {
        {260, {0, 5}, {0, 4}}, {511, {0, 0, 0}, {0, 255}}, {612, {0, 0, 101}, {0, 0, 100}}};
    for (const auto& [length, memory, view_art] : cases) {
        ByteWriter first, second;
        WriteMaskRun(length, MaskForm::Memory, first);
        WriteMaskRun(length, MaskForm::ViewArt, second);
        EXPECT_EQ(first.Bytes(), memory);
        EXPECT_EQ(second.Bytes(), view_art);
    }
}

TEST(WindowMask, IsBuiltFromTheArtEitherWayRound)
{
    // Mirroring reverses a line's runs. With an even number of them the last run has the other
    // value, so the start value changes between 1 and 255. In the last row 90 is cut to 50 to fit
    // the width of 60, and the unfinished second line is dropped.
    const struct {
        std::vector<std::uint8_t> art;
        int width;
        std::vector<std::uint8_t> mask, mirrored;
    } cases[] = {
        {{1, 10, 20, 30, 255, 60}, 60, {1, 10, 20, 30, 255, 60}, {1, 30, 20, 10, 255, 60}},
        {{1, 10, 20, 255, 5, 25}, 30, {1, 10, 20, 255, 5, 25}, {255, 20, 10, 1, 25, 5}},
        {{1, 0, 4, 40, 1, 0, 44}, 300, {1, 0, 5, 40, 1, 0, 45}, {255, 40, 0, 5, 1, 0, 45}},
        {{1, 10, 90, 255, 10}, 60, {1, 10, 50}, {255, 50, 10}},  // too long, then cut off
    };
    for (const auto& [art, width, mask, mirrored] : cases) {
        EXPECT_EQ(BuildViewMask(art, MaskForm::ViewArt, width, 2, false), mask);
        EXPECT_EQ(BuildViewMask(art, MaskForm::ViewArt, width, 2, true), mirrored);
    }
    EXPECT_EQ(BuildFullViewMask(640, 2), (std::vector<std::uint8_t>{1, 0, 0, 129, 1, 0, 0, 129}));
}

}  // namespace
