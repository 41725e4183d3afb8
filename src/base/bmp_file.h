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
    bool encoded = false;  // true: `pixels` holds a run-length line for each row
    // A bitmap that is not encoded has a palette index for each pixel, top row first. Index 0 is
    // transparent.
    std::vector<std::uint8_t> pixels;
    std::array<ImageColor, 256> palette{};
};

// Reads a BMP file of 4 or 8 bits a pixel, the latter also as RLE8. The header must have 40 bytes,
// and the palette all its 16 or 256 colours. Returns nothing for another kind of file or a damaged
// one.
std::optional<Bitmap> ReadBmpFile(std::span<const std::uint8_t> file);
// Makes an 8-bit file of a bitmap that is not encoded, as RLE8 when that is smaller.
std::vector<std::uint8_t> MakeBmpFile(const Bitmap& bitmap);

// Appends one row to `lines` as a run-length line: its length in four bytes, then codes. Code n
// from 1 to 63 repeats the next value n times, 64 + n skips n transparent pixels, 128 + n announces
// n values, and 128 ends the line.
void EncodeRunLine(std::span<const std::uint8_t> row, std::vector<std::uint8_t>& lines);
inline constexpr std::uint8_t kSkipCode = 64, kValuesCode = 128, kRunLineEnd = 128;
struct RunCode {
    int pixels, values;  // how many pixels the code stands for, and how many values follow it
    int step;            // from the value of one pixel to that of the next
};
constexpr RunCode ReadRunCode(std::uint8_t code)
{
    if (code > kValuesCode) return {code - kValuesCode, code - kValuesCode, 1};
    if (code >= kSkipCode) return {code - kSkipCode, 0, 0};
    return {code, 1, 0};
}
// Turns the bitmap's pixels into run-length lines, unless these would need more room.
void EncodeBitmapRuns(Bitmap& bitmap);

// Writes a screenshot as a 24-bit file into the writable root. `pitch` is in bytes, and only
// indexed pixels need `palette`.
bool SaveBmp(std::string_view name, const void* pixels, int width, int height, int pitch,
             PixelFormat format, std::span<const ImageColor> palette = {});
