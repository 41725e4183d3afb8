// Pictures on models: 256 colours of their own, each in 16 shades from dark to bright, so that a
// face is lit by picking a row of its texture's shade table.
#pragma once

#include <array>
#include <cstdint>
#include <memory>
#include <string_view>
#include <vector>

#include "base/bytes.h"

constexpr int kShades = 16, kPaintedShade = 8;  // the latter has the colours as painted
constexpr int kShadeEntries = kShades * 256;    // entry: shade x 256 + colour

struct ShadeTable {
    std::array<std::uint16_t, kShadeEntries> colors{};  // 5-6-5, as the file has them
    // These hold the same colours for the display. Only the current colour mode's table is valid.
    std::array<std::uint8_t, kShadeEntries> remap{};     // 8 bits: entries of the game palette
    std::array<std::uint16_t, kShadeEntries> hicolor{};  // 16 bits: pixels
};

struct Texture {
    Texture();

    int width = 0, height = 0;         // once it fits the display: powers of two, 1 to 1024
    bool has_levels = false;           // smaller levels follow, each half as wide and high
    bool has_lamps = true;             // a 3-D device looks for colours that shine by themselves
    std::vector<std::uint8_t> pixels;  // colours by rows, the finest level first
    std::shared_ptr<ShadeTable> shades;
    std::uint32_t id;  // never given twice while the program runs
};

// These options apply to the models that are loaded next. A simulation without pictures keeps the
// defaults.
struct TextureOptions {
    int bits = 0;              // of a pixel: 8 or 16; 0: no picture, no tables for the display
    bool finest_level = true;  // If false, textures above 8 x 8 with smaller levels drop it.
    bool make_levels = false;  // Smaller levels are made for textures without them.
    const std::uint8_t* inverse_colors = nullptr;  // with 8 bits: 65536 entries, by 5-6-5 colour
};
extern TextureOptions texture_options;

// Loads a "tex" or "rgb" picture. A missing or damaged one becomes 8 x 8 white pixels.
std::unique_ptr<Texture> LoadTextureImage(std::string_view file_name);

// Gives a freshly loaded texture its sides, its levels and its tables for the display.
void FitTextureToDisplay(Texture& texture);

// This header stands before the pixels of every stored texture.
struct TextureHeader {
    // With 0 shades, `table` is the address of another texture's shade table.
    std::int32_t table = 256, shades = kShades;
    std::int32_t chain_mark = 0;   // width x height when there are smaller levels
    std::int32_t chain_bytes = 0;  // of all levels
    std::int32_t width, height;
};
static_assert(sizeof(TextureHeader) == 24);

TextureHeader MakeTextureHeader(const Texture& texture);
// Reads the header and the pixels, but not the shade table. Throws ModelError.
std::unique_ptr<Texture> ReadTexturePixels(ByteReader& reader);
