/*
 * Checks the run-length coding of masks in two ways: a round trip writes each length that a form
 * accepts and reads it back, and a table compares the bytes of long runs, where the two wide forms
 * differ.
 */
#include "cockpit/window_mask.h"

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
            // The reader must use up exactly the bytes written, or a run that follows would start
            // in the wrong place.
            EXPECT_EQ(ReadMaskRun(reader, form), length);
            EXPECT_TRUE(reader.AtEnd() && !reader.Failed()) << length;
        }
    }
}

// The art of a view is read as it is written here, and handed on in the form of the memory.
TEST(WindowMask, HasTwoFormsForLongRuns)
{
    // In ViewArt a zero adds 256, so 612 is 256 + 256 + 100. In Memory one zero makes 255 and two
    // make 511, so 260 ends in 5, 612 ends in 101, and 511 needs a closing 0.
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

}  // namespace
