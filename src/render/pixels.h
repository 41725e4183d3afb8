// Pixels of the draw target, for the functions that fill them: templates over the type of a pixel.
// Bytes are entries of the game palette, words are 5-6-5 colours.
#pragma once

#include <cstdint>

#include "base/palette.h"
#include "render/draw_target.h"

// Calls draw with a pixel of the target's type.
template <class Draw>
auto WithTargetPixel(Draw&& draw)
{
    return draw_target.bytes_per_pixel == 1 ? draw(std::uint8_t{}) : draw(std::uint16_t{});
}

template <class Pixel>
Pixel* GetTargetRow(int y)
{
    return reinterpret_cast<Pixel*>(draw_target.Row(y));
}

template <class Pixel>
Pixel MakePixel(int color)
{
    const auto entry = static_cast<std::uint8_t>(color);
    if constexpr (sizeof(Pixel) == 1)
        return entry;
    else
        return hicolor_table[entry];
}
