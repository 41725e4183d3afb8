/*
 * Tests run-coded images in both directions. RunReader is first checked on single codes; then
 * random pictures go through EncodeRunImage and come back through Decode, which paints the
 * reader's runs into a buffer. As Decode itself relies on RunReader, only the single codes tie the
 * format to fixed bytes.
 */
#include "render/run_image.h"

#include <algorithm>
#include <gtest/gtest.h>
#include <random>

namespace {

using Bytes = std::vector<std::uint8_t>;

Bytes Decode(const Bytes& codes, RunDialect dialect, int width, int height)
{
    Bytes pixels(std::size_t(width) * height);
    RunReader reader(codes, dialect);
    int x = 0, y = 0;
    for (PixelRun run; (run = reader.Next()).kind != PixelRun::EndOfImage;) {
        // The end of a row has length 0, so the loop below paints nothing for it.
        if (run.kind == PixelRun::EndOfRow) x = 0, ++y;
        for (int i = 0; i < run.length; ++i, ++x) {
            // A pair alternates between its colour and the next one: 40 over five pixels gives 40,
            // 41, 40, 41, 40.
            const int color = run.color + (run.kind == PixelRun::Pair ? i & 1 : 0);
            pixels.at(std::size_t(y) * width + x) = static_cast<std::uint8_t>(color);
        }
    }
    return pixels;
}

TEST(RunImage, ReadsEveryCode)
{
    // ImageSet's 0x2c, 0x01 is read low byte first as 300 and comes out as 301, just as Screen's
    // 100 comes out as 101.
    const struct {
        RunDialect dialect;
        Bytes codes;
        PixelRun run;
    } cases[] = {
        {RunDialect::Screen, {251, 100, 0x07}, {PixelRun::Color, 4, 101}},
        {RunDialect::ImageSet, {251, 0x2c, 0x01, 0x07}, {PixelRun::Color, 4, 301}},
        {RunDialect::Screen, {252, 40, 4}, {PixelRun::Pair, 5, 40}},
        {RunDialect::ImageSet, {252, 4}, {PixelRun::Gap, 5, 0}},
        {RunDialect::Screen, {253, 2, 9}, {PixelRun::Color, 3, 9}},
        {RunDialect::Screen, {254}, {PixelRun::EndOfRow, 0, 0}},
        {RunDialect::Screen, {253, 2}, {PixelRun::EndOfImage, 0, 0}},  // cut off
    };
    for (const auto& [dialect, codes, expected] : cases) {
        const PixelRun run = RunReader(codes, dialect).Next();
        EXPECT_EQ(run.kind, expected.kind);
        EXPECT_EQ(run.length, expected.length);
        EXPECT_EQ(run.color, expected.color);
    }
}

TEST(RunImage, GivesBackThePictureAndEndsOnce)
{
    std::mt19937 random(1);
    for (int round = 0; round < 400; ++round) {
        const int width = 1 + random() % 640, height = 1 + random() % 5;
        const int first = round % 3 * 50, colors = 1 + random() % 80;
        Bytes pixels;
        while (pixels.size() < std::size_t(width) * height) {
            const int color = random() % 4 ? first + random() % colors : 0;
            const bool pair = random() % 4 == 0;
            // Runs take no notice of row ends; the resize below cuts off what the last one has too
            // much.
            for (int i = random() % (round % 2 ? 400 : 12); i >= 0; --i)
                pixels.push_back(static_cast<std::uint8_t>(color + (pair ? i & 1 : 0)));
        }
        pixels.resize(std::size_t(width) * height);
        for (RunDialect dialect : {RunDialect::Screen, RunDialect::ImageSet}) {
            const Bytes codes = EncodeRunImage(pixels, width, height, dialect, first);
            EXPECT_TRUE(Decode(codes, dialect, width, height) == pixels);
            // The first 255 must be the last byte, so no operand before it may be 255 either.
            EXPECT_EQ(std::ranges::find(codes, 255), codes.end() - 1);
        }
    }
}

}  // namespace
