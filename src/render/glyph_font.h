// The flight's fonts (".FNT"): for each character from the blank to 255 a header and as many rows
// as the font has.
#pragma once

#include <cstdint>

constexpr int kFirstGlyph = 32, kGlyphs = 224;

struct GlyphHeader {
    std::uint8_t advance;  // width of the character's cell
    std::uint8_t rows;
};
struct GlyphRow {
    std::uint32_t mask;  // bit 31 is the leftmost pixel
    std::uint32_t unused;
};
