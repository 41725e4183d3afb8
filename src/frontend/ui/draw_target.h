// The pixels of the canvas or background that is being drawn on. The functions that fill them are
// templates over the type of a pixel: bytes are palette indexes, words are colours.
#pragma once

#include <cstdint>

#include "frontend/ui/front_display.h"
#include "frontend/ui/front_state.h"

// Calls draw with a pixel of the display's type.
template <class Draw>
auto WithPixelType(Draw&& draw)
{
    return front.display.format == PixelFormat::Indexed ? draw(std::uint8_t{})
                                                        : draw(std::uint16_t{});
}

template <class Pixel>
Pixel* GetDrawRow(int y)
{
    return reinterpret_cast<Pixel*>(static_cast<std::uint8_t*>(GetDrawPixels()) +
                                    y * GetDrawPitch());
}

// Mixes two colours half and half; of two indexes `over` wins. Red and green halve their sum, but
// blue adds two halves, each rounded down.
template <class Pixel>
Pixel BlendPixels(Pixel beneath, Pixel over)
{
    if constexpr (sizeof(Pixel) == 1) return over;
    const int all_but_lowest_bits = front.display.format == PixelFormat::Rgb555 ? 0x7BDE : 0xF7DE;
    const int common = beneath & over;
    return static_cast<Pixel>(common + (((beneath ^ over) & all_but_lowest_bits) >> 1) -
                              (common & 1));
}

// How red and green lie in a word. Blue is always the lowest five bits.
struct ColorLayout {
    int red_shift, green_mask;
};
inline ColorLayout GetColorLayout()
{
    return front.display.format == PixelFormat::Rgb555 ? ColorLayout{10, 31} : ColorLayout{11, 63};
}

// Multiplies every component by part / whole.
inline FrontColor ScaleColor(FrontColor color, int part, int whole)
{
    const auto [red_shift, green_mask] = GetColorLayout();
    const int red = (color >> red_shift & 31) * part / whole;
    const int green = (color >> 5 & green_mask) * part / whole;
    const int blue = (color & 31) * part / whole;
    return static_cast<FrontColor>(red << red_shift | green << 5 | blue);
}
