// The files of sprites (".img"): explosions, debris, dust and skies. Each has one frame or several
// with colours of their own.
#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <vector>

#include "base/palette.h"
#include "render/run_image.h"

struct ImageFrame {
    int width = 0, height = 0;
    int hot_x = 0, hot_y = 0;  // the pixel that lies on the object's place, from the top left
    int run_bits = kScreenRunBits;
    std::vector<ImageColor> palette;
    std::vector<std::uint8_t> codes;  // for a RunReader of image sets
};

std::optional<std::vector<ImageFrame>> ReadImageSet(std::span<const std::uint8_t> file);
std::vector<std::uint8_t> MakeImageSet(std::span<const ImageFrame> frames);
