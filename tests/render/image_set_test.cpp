/*
 * Writes a set of two small run-coded frames to bytes, reads it back and compares codes, width,
 * hot spot and palette. The same bytes, with random damage, then go to the reader again.
 */
#include "render/image_set.h"

#include <gtest/gtest.h>
#include <random>

namespace {

TEST(ImageSet, ReadsItsFramesAndRefusesDamage)
{
    const std::vector<std::uint8_t> pixels = {0, 1, 1, 2, 2, 2};
    std::vector<ImageFrame> frames(2);
    frames[0] = {3, 2, 1, 1, kScreenRunBits, {{1, 2, 3, 0}, {4, 5, 6, 0}, {7, 8, 9, 0}}, {}};
    frames[0].codes = EncodeRunImage(pixels, 3, 2, RunDialect::ImageSet);
    frames[1] = frames[0];
    frames[1].hot_y = 0;
    frames[1].palette.resize(1);

    std::vector<std::uint8_t> file = MakeImageSet(frames);
    const auto read = ReadImageSet(file);
    ASSERT_TRUE(read);
    ASSERT_EQ(read->size(), 2u);
    for (int i = 0; i < 2; ++i) {
        EXPECT_EQ((*read)[i].codes, frames[i].codes);
        EXPECT_EQ((*read)[i].width, 3);
        EXPECT_EQ((*read)[i].hot_y, 1 - i);
        EXPECT_EQ((*read)[i].palette.size(), i ? 1u : 3u);
        EXPECT_EQ((*read)[i].palette[0].blue, 3);
    }

    EXPECT_FALSE(ReadImageSet({}));
    frames[1].hot_x = 0x7fffffff;
    EXPECT_FALSE(ReadImageSet(MakeImageSet(frames)));
    std::mt19937 random(1);
    // No result is compared here, as a hit may leave the set readable; the reader only has to
    // return. The tail loses 0, 20 or 40 bytes after the hits.
    for (int round = 0; round < 2000; ++round) {
        auto damaged = file;
        for (int hit = 0; hit < 3; ++hit) damaged[random() % damaged.size()] = random() & 255;
        damaged.resize(damaged.size() - random() % 3 * 20);
        ReadImageSet(damaged);
    }
}

}  // namespace
