// The flight's 256 colours and everything that is matched against them. Components have 6 bits.
// Whatever the depth of the display, the game draws in palette indexes: with 8 bits they are the
// pixels, with 16 bits `hicolor_table` turns them into pixels.
#pragma once

#include <array>
#include <cstdint>
#include <span>
#include <vector>

struct PaletteColor {
    std::uint8_t red, green, blue;  // 0 to 63
    friend bool operator==(const PaletteColor&, const PaletteColor&) = default;
};
inline constexpr int kPaletteSize = 256;
using Palette = std::array<PaletteColor, kPaletteSize>;
using HicolorTable = std::array<std::uint16_t, kPaletteSize>;  // 5-6-5 pixels

inline constexpr int kFirstMissionColor = 64;  // below lie the fixed colours of the interface

inline constexpr std::uint32_t kPlainBrightness = 256;  // leaves the colours as they are
inline constexpr std::uint32_t kBrightnessStep = 64, kHighestBrightness = 704;

extern Palette game_palette;             // change it through SetGamePaletteEntries
extern HicolorTable hicolor_table;       // game_palette as pixels, with the brightness
extern std::uint32_t brightness_factor;  // kPlainBrightness is 1.0

void SetGamePaletteEntries(std::span<const PaletteColor> colors, int first);
// Hands the colours to an 8-bit display. Call it after a change of colours or brightness.
void ApplyPalette();

PaletteColor ScaleBrightness(PaletteColor color, std::uint32_t brightness);
std::uint16_t MakeHicolor(PaletteColor color);  // the 5-6-5 pixel
// Fills `pixels` with the colours at the current brightness.
void BuildHicolorPalette(std::span<const PaletteColor> colors, std::span<std::uint16_t> pixels);

// Returns the entry from `first` to `end` - 1 that is nearest to the colour; of equals, the lowest.
std::uint8_t NearestPaletteIndex(PaletteColor color, const Palette& palette, int first, int end);

// Returns the nearest entry for every 5-6-5 colour: 65,536 bytes, the content of an ".inv" file.
std::vector<std::uint8_t> BuildRgb565Map(const Palette& palette, int first, int end);

// A colour of a picture's own palette, as its file has it.
struct ImageColor {
    std::uint8_t red, green, blue, unused;  // 8 bits
};
// Returns the colours as 5-6-5 pixels, at the current brightness.
std::vector<std::uint16_t> ConvertImagePalettes16(std::span<const ImageColor> colors);
// Returns for each colour the nearest of the game palette's mission colours.
std::vector<std::uint8_t> MapImagePalettes8(std::span<const ImageColor> colors);
