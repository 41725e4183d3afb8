// A texture's levels, each half as wide and high as the one before, and the choice among them.
#pragma once

#include <cstdint>

#include "model/texture.h"

struct MipLevel {
    const std::uint8_t* texels;
    int width, height;
    int number = 0;  // 0: the finest

    explicit MipLevel(const Texture& texture)
        : texels(texture.pixels.data()), width(texture.width), height(texture.height)
    {
    }
    bool IsSmallest() const { return width <= 8 || height <= 8; }  // Faces use no smaller one.
    void GoSmaller()
    {
        texels += width * height;
        width /= 2;
        height /= 2;
        ++number;
    }
};
// Picks the level with about one texel per pixel. The density is the number of texels of the finest
// level under a pixel.
MipLevel ChooseMipLevel(const Texture& texture, float density);
