// Pictures of the content: PNG files with a palette, or in black and white.
#pragma once

#include <cstdint>
#include <vector>

#include "base/palette.h"
#include "builder.h"

struct PictureArea {
    int x = 0, y = 0, width = 0, height = 0;
};

struct Picture {
    int width = 0, height = 0;
    std::vector<std::uint8_t> pixels;  // palette entries, top row first; 0 and 1 in black and white
    std::vector<ImageColor> palette;

    const std::uint8_t* Row(int y) const { return pixels.data() + std::ptrdiff_t{width} * y; }
    bool Contains(const PictureArea& area) const;
    Picture Cut(const PictureArea& area) const;  // of a picture that contains it
};

Picture ReadPicture(const Source& source);  // an empty one, with a complaint, when it is none
