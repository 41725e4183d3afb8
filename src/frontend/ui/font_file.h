// A font of the menus and its file, which holds the finished glyphs, so that the typeface is not
// needed. The data builder makes these files, and the program makes any that is missing.
#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <span>
#include <string>
#include <vector>

struct FrontFont {
    int size = 0;
    std::uint8_t spacing = 0;                 // pixels after every glyph
    std::array<std::int32_t, 256> offsets{};  // by character: where its rows begin in `glyphs`
    // By character. No text has character 0, so heights[0] is the height of all.
    std::array<std::uint8_t, 256> heights{}, widths{};
    std::vector<std::uint8_t> glyphs;  // run-length lines (bmp_file.h), one for each row
};

// Returns nothing when the typeface is missing.
std::optional<FrontFont> RasteriseFont(int size);

std::string GetFontFileName(int size);
std::vector<std::uint8_t> MakeFontFile(const FrontFont& font);
// Returns nothing when the file is damaged or holds another size.
std::optional<FrontFont> ReadFontFile(std::span<const std::uint8_t> file, int size);
