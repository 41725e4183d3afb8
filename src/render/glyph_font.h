// The flight's fonts (".FNT"): one record for each character from the blank to 255, of a size that
// the font's number of rows gives.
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
