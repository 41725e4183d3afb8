/*
 * Checks clipping, lines, colour mixing, fades and bitmap drawing by comparing pixels. The tests
 * draw on the shared canvas in front.display and read it back with GetPixel, as letters through
 * Show, or whole. Clip, fade and pixel format are state kept outside the drawing calls, so the
 * order of steps within a test matters.
 */
#include <gmock/gmock.h>
#include <random>

#include "front_test.h"
#include "frontend/ui/blit.h"
#include "frontend/ui/dialogs.h"

namespace {

using testing::ElementsAre;

class Drawing : public FrontTest {};

class DrawingWithFormat : public FrontTest, public testing::WithParamInterface<PixelFormat> {
protected:
    // GetParam is static, so it can be used here although the WithParamInterface base is
    // constructed after FrontTest.
    DrawingWithFormat() : FrontTest(GetParam()) {}
};
INSTANTIATE_TEST_SUITE_P(Formats, DrawingWithFormat,
                         testing::Values(PixelFormat::Indexed, PixelFormat::Rgb565));

TEST_F(Drawing, ClipsAndSaysWhatItCut)
{
    // Bounds are inclusive and the cut sides add up as bits, 15 being all four. A rectangle wholly
    // outside comes back empty, with one bound just past the other: top 480 over bottom 479, or
    // left 0 and right -1.
    const struct {
        ScreenRect rect, visible;
        int cut;
    } cases[] = {
        {{-5, -5, 700, 500}, {0, 0, 639, 479}, 15},
        {{10, 10, 20, 20}, {10, 10, 20, 20}, 0},
        {{10, 500, 20, 520}, {10, 480, 20, 479}, kCutBottom},
        {{-30, 10, -20, 20}, {0, 10, -1, 20}, kCutLeft},
    };
    for (auto [rect, visible, cut] : cases) {
        EXPECT_EQ(ClipToDrawArea(rect), cut);
        EXPECT_EQ(rect, visible);
    }
    SetDrawClip({-10, 5, 100, 900});
    EXPECT_EQ(GetDrawClip(), (ScreenRect{0, 5, 100, 479}));
    SetDrawClip({700, 0, 800, 100});
    EXPECT_EQ(GetDrawClip(), (ScreenRect{0, 5, 100, 479})) << "nothing of it is on the screen";
}

// Shows a part of the canvas as rows of letters, with '#' for the pixels of the colour.
std::vector<std::string> Show(const ScreenRect& part, FrontColor color)
{
    std::vector<std::string> rows;
    for (int y = part.top; y <= part.bottom; ++y) {
        rows.emplace_back();
        for (int x = part.left; x <= part.right; ++x)
            rows.back() += GetDrawRow<std::uint16_t>(y)[x] == color ? '#' : '.';
    }
    return rows;
}

TEST_F(Drawing, FramesLeaveOutTheEdgesThatAreCut)
{
    // The frame's top edge at y 0 lies above the clip and is not moved to y 2, so the first
    // visible rows show only the sides at x 3 and 6.
    SetDrawClip({2, 2, 639, 479});
    FrameScreenRect({3, 0, 6, 4}, kWhite);
    EXPECT_THAT(Show({2, 1, 7, 5}, kWhite),
                ElementsAre("......", ".#..#.", ".#..#.", ".####.", "......"));
    FillScreenRect({20, 20, 20, 40}, kWhite);
    EXPECT_EQ(GetPixel(20, 30), 0) << "one pixel wide is empty";
    // The ends may come in either order: 700 is cut to 639, which leaves x 638 and 639.
    DrawHLine(700, 638, 50, kWhite);
    EXPECT_THAT(Show({636, 50, 639, 50}, kWhite), ElementsAre("..##"));
}

TEST_F(Drawing, MakesMixesAndFadesColours)
{
    EXPECT_EQ(MakeFrontColor(255, 255, 255), 0xFFFF);
    EXPECT_EQ(MakeFrontColor(255, 0, 8), 0xF801);
    auto blend = [](std::uint16_t a, std::uint16_t b) { return BlendPixels(a, b); };
    // Each channel is halved and rounded down: 31 gives 15, 63 gives 31.
    EXPECT_EQ(blend(0xFFFF, 0), 15 << 11 | 31 << 5 | 15);
    EXPECT_EQ(blend(1, 1), 0) << "blue halves each part";
    EXPECT_EQ(blend(1 << 11, 1 << 11), 1 << 11);

    // One step of four gives 31 / 4 = 7 and 63 / 4 = 15; the fourth brings the full colour.
    StartFadeIn(4);
    EXPECT_EQ(GetFadedColor(0xFFFF), 1) << "0 would be no colour";
    AdvanceFade();
    EXPECT_EQ(GetFadedColor(0xFFFF), 7 << 11 | 15 << 5 | 7);
    for (int i = 0; i < 3; ++i) AdvanceFade();
    EXPECT_EQ(GetFadedColor(0xFFFF), 0xFFFF);

    front.display.format = PixelFormat::Rgb555;
    EXPECT_EQ(MakeFrontColor(255, 255, 255), 0x7FFF);
    // The same lambda now halves a five-bit green, as the format is looked up at each call.
    EXPECT_EQ(blend(0x7FFF, 0), 15 << 10 | 15 << 5 | 15);

    front.display.format = PixelFormat::Indexed;
    EXPECT_EQ(MakeFrontColor(0, 0, 0), 4) << "the first entry is the transparent one";
    EXPECT_EQ(MakeFrontColor(255, 255, 255), 255);
}

NamedBitmap MakePicture(std::mt19937& random)
{
    NamedBitmap picture;
    picture.width = 1 + static_cast<int>(random() % 90);
    picture.height = 1 + static_cast<int>(random() % 20);
    std::uint8_t value = 0;
    for (int i = 0; i < picture.width * picture.height; ++i) {
        // The value changes at one pixel in four at most, which makes runs, and a third of the new
        // values are the transparent 0.
        if (random() % 4 == 0) value = random() % 3 ? static_cast<std::uint8_t>(random()) : 0;
        picture.pixels.push_back(value);
    }
    for (FrontColor& color : picture.colors) color = static_cast<FrontColor>(random());
    return picture;
}

TEST_P(DrawingWithFormat, EncodedBitmapsLookLikePlainOnes)
{
    std::mt19937 random(7);
    int encoded_pictures = 0;
    for (int round = 0; round < 200; ++round) {
        const NamedBitmap plain = MakePicture(random);
        NamedBitmap encoded = plain;
        EncodeBitmapRuns(encoded);
        encoded_pictures += encoded.encoded;

        // With x from -20 to 119 and y from -10 to 29, pictures fall inside, across and wholly
        // outside the clip.
        SetDrawClip({20, 5, 20 + static_cast<int>(random() % 90), 25});
        const int x = static_cast<int>(random() % 140) - 20,
                  y = static_cast<int>(random() % 40) - 10;
        for (auto draw : {DrawBitmap, DrawBitmapOpaque}) {
            ClearFrontCanvas();
            const int cut = draw(plain, x, y);
            // This has to be a copy, because the canvas is cleared and drawn again before the
            // comparison.
            const Canvas expected = front.display.canvas;
            ClearFrontCanvas();
            EXPECT_EQ(draw(encoded, x, y), cut);
            ASSERT_EQ(front.display.canvas, expected) << "picture " << round;
        }
    }
    // Encoding can leave a picture plain, and such rounds would only compare plain with plain.
    EXPECT_GT(encoded_pictures, 150);
}

TEST_F(Drawing, PaintsPartsAndMasks)
{
    NamedBitmap mask;
    mask.width = 4;
    mask.height = 2;
    mask.pixels = {0, 1, 2, 3, 1, 1, 1, 1};
    mask.colors = {0, 0, 0x0010, 0x001F};  // strengths 0, 16 and 31 of 31
    FillScreenRect({0, 0, 9, 9}, kWhite);
    // The part covers the top row only. Strength 16 gives red 31 * 16 / 31 = 16 and green 63 * 16
    // / 31 = 32, rounded down; strength 0 paints black, unlike the transparent index 0.
    DrawBitmapRectTinted(mask, {0, 0, 9, 0}, 2, 3, 31 << 11 | 63 << 5);
    EXPECT_EQ(GetPixel(2, 3), kWhite) << "transparent";
    EXPECT_EQ(GetPixel(3, 3), 0);
    EXPECT_EQ(GetPixel(4, 3), 16 << 11 | 32 << 5);
    EXPECT_EQ(GetPixel(5, 3), 31 << 11 | 63 << 5);
    EXPECT_EQ(GetPixel(6, 3), kWhite) << "beyond the bitmap";
    EXPECT_EQ(GetPixel(2, 4), kWhite) << "below the part";

    // The part's own corner lands on the target, so column 2 of the mask appears at x 0.
    DrawBitmapRect(mask, {2, 0, 3, 1}, 0, 7);
    EXPECT_EQ(GetPixel(0, 7), 0x0010);
    DrawBitmapTranslucent(mask, 0, 8);
    EXPECT_EQ(GetPixel(3, 8), BlendPixels<std::uint16_t>(0xFFFF, 0x001F));
    // Only the flag changes here. At x -1 a drawn bitmap would report a cut left side, so 0 means
    // that nothing was tried.
    mask.encoded = true;
    EXPECT_EQ(DrawBitmapTranslucent(mask, -1, 0), 0) << "runs cannot be blended";
}

}  // namespace
