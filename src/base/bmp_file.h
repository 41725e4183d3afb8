// The menus' pictures and their files. Nothing here knows a display or any other state: the data
// builder uses it too.
#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <span>
#include <string_view>
#include <vector>

#include "base/palette.h"

enum class PixelFormat : std::uint8_t { Indexed, Rgb555, Rgb565 };

struct Bitmap {
    int width = 0, height = 0;
    bool encoded = false;              // the pixels are run-length lines, one for each row
    std::vector<std::uint8_t> pixels;  // else one palette index each, top row first; 0 transparent
    std::array<ImageColor, 256> palette{};
};

// A BMP file of 4 or 8 bits a pixel, the latter also as RLE8. None: another kind, or damaged.
std::optional<Bitmap> ReadBmpFile(std::span<const std::uint8_t> file);
// An 8-bit file of a bitmap that is not encoded, as RLE8 when that is smaller.
std::vector<std::uint8_t> MakeBmpFile(const Bitmap& bitmap);

// One row as a run-length line, added to the end of lines: its length in four bytes, then codes:
// 1 to 63 that many pixels of the value that follows, 64 + n skips n transparent pixels, 128 + n
// that many values follow, 128 ends the line.
void EncodeRunLine(std::span<const std::uint8_t> row, std::vector<std::uint8_t>& lines);
// Leaves the bitmap as it is when the lines would need more room.
void EncodeBitmapRuns(Bitmap& bitmap);

// A screenshot as a 24-bit file in the writable root. The pitch is in bytes; palette: of indexed
// pixels.
bool SaveBmp(std::string_view name, const void* pixels, int width, int height, int pitch,
             PixelFormat format, std::span<const ImageColor> palette = {});
