/*
 * Checks the run codes for bitmap rows, the writing and reading of BMP files and the saving of
 * screenshots. Codes and small files are compared with bytes written out by hand. Random pictures
 * go through MakeBmpFile and ReadBmpFile and back, and are then damaged step by step to see that
 * the reader's result stays consistent.
 */
#include "base/bmp_file.h"

#include <gtest/gtest.h>
#include <random>

#include "platform/files.h"

namespace {

using Bytes = std::vector<std::uint8_t>;

TEST(BmpFile, EncodesRowsAsRuns)
{
    Bytes alternating;
    for (int i = 0; i < 130; ++i) alternating.push_back(i % 2 ? 9 : 8);
    // A literal holds at most 127 pixels: 0xff is 0x80 + 127, and the three left over of the 130
    // follow behind 0x83.
    Bytes long_literal(alternating.begin(), alternating.begin() + 127);
    long_literal.insert(long_literal.begin(), 0xff);
    for (int value : {0x83, 9, 8, 9, 0x80}) long_literal.push_back(std::uint8_t(value));

    // The codes: 0x40 + n for n zeros, n and a value for a run, 0x80 + n for n literal pixels, and
    // a bare 0x80 at the end of the row. A run stops at 63, so 200 sevens become 63 + 63 + 63 +
    // 11. Two equal pixels inside a literal stay in it.
    const struct {
        Bytes row, codes;
    } cases[] = {
        {{}, {0x80}},
        {{0}, {0x41, 0x80}},
        {{0, 0, 0, 7, 7, 7, 7, 5, 0}, {0x43, 0x04, 7, 0x81, 5, 0x41, 0x80}},
        {{5, 6, 6, 7}, {0x84, 5, 6, 6, 7, 0x80}},
        {{5, 3, 3, 3, 5}, {0x81, 5, 3, 3, 0x81, 5, 0x80}},
        {Bytes(200, 7), {63, 7, 63, 7, 63, 7, 11, 7, 0x80}},
        {alternating, long_literal},
    };
    for (const auto& [row, codes] : cases) {
        Bytes lines = {1, 2};  // a line is added to what is there
        EncodeRunLine(row, lines);
        // A row starts with its length in four bytes, low byte first, which counts itself: 5 for
        // the empty row. The longest case has 137, so one byte is enough here.
        Bytes expected = {1, 2, static_cast<std::uint8_t>(codes.size() + 4), 0, 0, 0};
        expected.insert(expected.end(), codes.begin(), codes.end());
        EXPECT_EQ(lines, expected);
    }

    // As runs this pixel would take six bytes, four of length and 0x41, 0x80. The bitmap has to
    // stay as it was.
    Bitmap dot;
    dot.width = dot.height = 1;
    dot.pixels = {0};
    EncodeBitmapRuns(dot);
    EXPECT_FALSE(dot.encoded);
    EXPECT_EQ(dot.pixels, Bytes{0});
}

// Fills the picture with runs of up to 300 pixels if there are fewer than 9 values, else of up to
// 3. Runs cross the ends of rows, and the last one is cut to fit.
Bitmap DrawNoise(std::mt19937& random, int width, int height, unsigned variety)
{
    Bitmap bitmap;
    bitmap.width = width;
    bitmap.height = height;
    while (bitmap.pixels.size() < std::size_t(width) * height) {
        const auto value = static_cast<std::uint8_t>(random() % variety);
        bitmap.pixels.insert(bitmap.pixels.end(), 1 + random() % (variety < 9 ? 300 : 3), value);
    }
    bitmap.pixels.resize(std::size_t(width) * height);
    for (ImageColor& color : bitmap.palette)
        color = {std::uint8_t(random()), std::uint8_t(random()), std::uint8_t(random()), 0};
    return bitmap;
}

TEST(BmpFile, ReadsWhatItWroteAndSurvivesDamage)
{
    std::mt19937 random(1);
    for (int round = 0; round < 300; ++round) {
        const unsigned variety = round % 2 ? 4 : 250;
        const Bitmap bitmap = DrawNoise(random, 1 + random() % 700, 1 + random() % 9, variety);
        Bytes file = MakeBmpFile(bitmap);
        const auto read = ReadBmpFile(file);
        ASSERT_TRUE(read);
        EXPECT_EQ(read->width, bitmap.width);
        EXPECT_EQ(read->pixels, bitmap.pixels);
        EXPECT_EQ(read->palette[200].red, bitmap.palette[200].red);

        // The first hit falls into the 54 bytes of headers, later ones anywhere. The damage adds
        // up, and after each hit less than a quarter of the file is cut off. A refused file
        // becomes an empty Bitmap, which must keep the same rule of size.
        for (int hit = 0; hit < 5; ++hit) {
            file[random() % (hit ? file.size() : 54)] = std::uint8_t(random());
            const Bitmap damaged = ReadBmpFile(file).value_or(Bitmap());
            EXPECT_EQ(damaged.pixels.size(), std::size_t(damaged.width) * damaged.height);
            file.resize(file.size() - random() % (file.size() / 4));
        }
    }
}

// Files of other programs: 4 bits a pixel, and RLE8 that moves over pixels.
TEST(BmpFile, ReadsTheOtherKinds)
{
    // Makes a picture of 3 by 2 pixels. The header's pixel offset stays 0, so the reader has to
    // find the pixels right behind the color table.
    const auto make = [](std::uint8_t bits, std::uint8_t compression, const Bytes& pixels) {
        Bytes file = {'B', 'M', 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0,    0, 40,         0,
                      0,   0,   3, 0, 0, 0, 2, 0, 0, 0, 1, 0, bits, 0, compression};
        file.resize(54 + 4 * (1 << bits));
        file.insert(file.end(), pixels.begin(), pixels.end());
        return ReadBmpFile(file);
    };
    // BMP stores the bottom row first, so 1, 2, 3 come out last. Each row is filled up to four
    // bytes.
    EXPECT_EQ(make(4, 0, {0x12, 0x30, 0, 0, 0x45, 0x60, 0, 0})->pixels, (Bytes{4, 5, 6, 1, 2, 3}));
    EXPECT_EQ(make(8, 0, {1, 2, 3, 0, 4, 5, 6, 0})->pixels, (Bytes{4, 5, 6, 1, 2, 3}));
    // One 9, then a move by one column and one row, then one 8 in the third column of the upper
    // row. Skipped pixels are 0.
    EXPECT_EQ(make(8, 1, {1, 9, 0, 2, 1, 1, 1, 8, 0, 1})->pixels, (Bytes{0, 0, 8, 9, 0, 0}));
    // Three literal pixels with a filler byte, the end of the row, then a run of nine that is cut
    // at the width of three.
    EXPECT_EQ(make(8, 1, {0, 3, 1, 2, 3, 0, 0, 0, 9, 7})->pixels, (Bytes{7, 7, 7, 1, 2, 3}));
    EXPECT_FALSE(make(2, 0, {}));

    // Its last row goes on for more pixels than an int can count.
    EXPECT_EQ(make(8, 1, Bytes(17'000'000, 255))->pixels, (Bytes{0, 0, 0, 255, 255, 255}));
}

TEST(BmpFile, SavesAScreenshotWithItsColors)
{
    const std::uint16_t pixels[] = {0xf800, 0x07e0, 0, 0x001f, 0xffff, 0};  // two of three columns
    ASSERT_TRUE(SaveBmp("shot.bmp", pixels, 2, 2, 6, PixelFormat::Rgb565));
    const Bytes file = platform::ReadFile("shot.bmp").value();
    ASSERT_EQ(file.size(), 54u + 16);
    // Blue comes first in a pixel, the lower row first in the file, and two zeros fill each row to
    // 8 bytes. Five bits of ones become 248 and six become 252.
    EXPECT_EQ(Bytes(file.begin() + 54, file.end()),
              (Bytes{248, 0, 0, 248, 252, 248, 0, 0, 0, 0, 248, 0, 252, 0, 0, 0}));

    const std::vector<std::uint16_t> screen(640 * 480);
    ASSERT_TRUE(SaveBmp("shot.bmp", screen.data(), 640, 480, 1280, PixelFormat::Rgb555));
    // 54 bytes of headers and 640 * 480 * 3 of pixels.
    EXPECT_EQ(platform::ReadFile("shot.bmp")->size(), 921654u);
}

}  // namespace
