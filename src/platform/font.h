// The roman typeface of the menus, as hard-edged glyphs of one pixel size.
#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <vector>

namespace platform {

struct Glyph {
    int width = 0, height = 0;
    std::vector<std::uint8_t> ink;  // width x height bytes, 255 ink, 0 background
};

// Returns the Windows-1252 characters 1 to 255, or nothing when the font is missing.
std::optional<std::array<Glyph, 256>> RasteriseTimes(int pixel_size);

}  // namespace platform
