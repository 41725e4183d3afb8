/*
 * Checks brightening, the tables for the display, the search for the nearest colour and the
 * conversion of picture palettes. Components run from 0 to 63, and a brightness of 256 changes
 * nothing. Two of the tests write to the global game_palette and the tables made from it, so they
 * copy it first and put it back at the end.
 */
#include "base/palette.h"

#include <gmock/gmock.h>

#include "base/fixmath.h"
#include "support/foundation_reports.h"

using testing::ElementsAre;

namespace {

std::uint8_t Component(std::uint16_t random)
{
    return random & 63;
}

// The fixed seed gives the same palette in each run.
Palette MakeRandomPalette()
{
    Palette palette;
    RandomRegister random{0x1234};
    for (PaletteColor& color : palette)
        color = {Component(random.Next()), Component(random.Next()), Component(random.Next())};
    return palette;
}

TEST(GamePalette, BrightensByValueAndKeepsTheHue)
{
    // 384 is one and a half times. 704 would take {10, 20, 30} to a blue of 82, so the factor is
    // held where the largest component reaches 63: 63 / 30 = 2.1 gives {21, 42, 63}. The last
    // cases move the largest and the smallest component through the places.
    const struct {
        PaletteColor color;
        std::uint32_t brightness;
        PaletteColor result;
    } cases[] = {{{10, 20, 30}, 256, {10, 20, 30}}, {{10, 20, 30}, 384, {15, 30, 45}},
                 {{10, 20, 30}, 704, {21, 42, 63}}, {{32, 32, 32}, 512, {63, 63, 63}},
                 {{0, 0, 0}, 512, {0, 0, 0}},       {{30, 20, 10}, 384, {45, 30, 15}},
                 {{20, 30, 10}, 384, {30, 45, 15}}, {{30, 10, 20}, 384, {45, 15, 30}},
                 {{10, 30, 20}, 384, {15, 45, 30}}, {{20, 10, 30}, 384, {30, 15, 45}}};
    for (const auto& [color, brightness, result] : cases) {
        const PaletteColor scaled = ScaleBrightness(color, brightness);
        EXPECT_NEAR(scaled.red, result.red, 1) << brightness;
        EXPECT_NEAR(scaled.green, result.green, 1) << brightness;
        EXPECT_NEAR(scaled.blue, result.blue, 1) << brightness;
    }
    EXPECT_EQ(ScaleBrightness({10, 20, 30}, 384), (PaletteColor{15, 30, 45}));
}

TEST(GamePalette, ReachesTheDisplayInBothDepths)
{
    const Palette before = game_palette;
    SetGamePaletteEntries(std::vector<PaletteColor>{{10, 20, 30}, {63, 63, 63}}, 100);
    // Red and blue lose their lowest bit to fit five bits, 10 to 5 and 30 to 15; green keeps its
    // six.
    EXPECT_EQ(hicolor_table[100], 5 << 11 | 20 << 5 | 15);
    EXPECT_EQ(hicolor_table[101], 0xffff);
    brightness_factor = 384;
    // Brings the new factor to both tables: {15, 30, 45} for the palette, and 7, 30, 22 once red
    // and blue are halved.
    ApplyPalette();
    EXPECT_EQ(display_palette[100], (PaletteColor{15, 30, 45}));
    EXPECT_EQ(hicolor_table[100], 7 << 11 | 30 << 5 | 22);
    // Back to 256 before the old entries are set, or their tables would be made at the raised
    // brightness.
    brightness_factor = 256;
    SetGamePaletteEntries(before, 0);
}

TEST(GamePalette, FindsTheNearestColourAndTheLowestOfEquals)
{
    Palette palette{};
    palette[70] = palette[90] = {30, 30, 30};
    palette[80] = {60, 60, 60};
    EXPECT_EQ(NearestPaletteIndex({31, 30, 29}, palette, 64, 256), 70);
    EXPECT_EQ(NearestPaletteIndex({31, 30, 29}, palette, 71, 256), 90);
    // The last argument is one past the end, so this range is empty and gives its start.
    EXPECT_EQ(NearestPaletteIndex({31, 30, 29}, palette, 80, 80), 80);

    // The first palette is mixed; the second is mostly black, so many pixels have equals and the
    // map must pick the lowest index too.
    for (const Palette& some : {MakeRandomPalette(), palette}) {
        const auto map = BuildRgb565Map(some, 64, 256);
        for (int pixel = 0; pixel < 65536; ++pixel) {
            // Five-bit red and blue are doubled to the scale of 63, so their lowest bit is 0.
            const PaletteColor color{Component(pixel >> 11 << 1), Component(pixel >> 5),
                                     Component(pixel << 1)};
            ASSERT_EQ(map[pixel], NearestPaletteIndex(color, some, 64, 256)) << pixel;
        }
    }
}

TEST(GamePalette, TakesInThePalettesOfPictures)
{
    const Palette before = game_palette;
    SetGamePaletteEntries(std::vector<PaletteColor>{{63, 0, 0}}, 20);
    SetGamePaletteEntries(std::vector<PaletteColor>{{60, 0, 0}}, 200);
    const ImageColor colors[] = {{255, 0, 3, 9}, {0, 0, 0, 0}};
    EXPECT_THAT(ConvertImagePalettes16(colors), ElementsAre(0xf800, 0));
    // Entry 20 matches the red exactly but lies below 64, where the search starts, so the near red
    // at 200 is taken. The fourth byte of a colour has no effect.
    EXPECT_THAT(MapImagePalettes8(colors), ElementsAre(200, 64));
    SetGamePaletteEntries(before, 0);
}

}  // namespace
