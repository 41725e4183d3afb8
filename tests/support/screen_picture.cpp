/*
 * Compares pictures of the screen and writes them as PNG files. Both ways go through ToRgb, so
 * colours are compared in the same 8-bit channels that a written file shows. A difference is a
 * share of pixels and not a sum of errors: a pixel counts once, however far off it is.
 */
#include "support/screen_picture.h"

#include <array>
#include <cstdlib>
#include <png.h>
#include <stdexcept>

namespace {

using Rgb = std::array<std::uint8_t, 3>;

Rgb ToRgb(std::uint16_t colour)
{
    auto widen = [](int part, int bits) {
        // The greatest value becomes 255 exactly: of 5 bits, 31 gives 255 and 16 gives 131.
        const int greatest = (1 << bits) - 1;
        return static_cast<std::uint8_t>((part & greatest) * 255 / greatest);
    };
    return {widen(colour >> 11, 5), widen(colour >> 5, 6), widen(colour, 5)};
}

bool LooksDifferent(std::uint16_t a, std::uint16_t b)
{
    // Three steps of a 5-bit channel, 0 to 24, still pass; four, 0 to 32, don't.
    constexpr int kNoticed = 24;
    const Rgb first = ToRgb(a), second = ToRgb(b);
    for (std::size_t i = 0; i < first.size(); ++i)
        if (std::abs(first[i] - second[i]) > kNoticed) return true;
    return false;
}

}  // namespace

std::uint16_t ScreenPicture::At(int x, int y) const
{
    return pixels.at(static_cast<std::size_t>(y * width + x));
}

double FindDifference(const ScreenPicture& a, const ScreenPicture& b, const ScreenRegion& region)
{
    // Comes first, for the loops read both pictures at the same places.
    if (a.width != b.width || a.height != b.height) return 1;
    int different = 0;
    for (int y = region.y; y < region.y + region.height; ++y)
        for (int x = region.x; x < region.x + region.width; ++x)
            different += LooksDifferent(a.At(x, y), b.At(x, y));
    return static_cast<double>(different) / (region.width * region.height);
}

double FindDifference(const ScreenPicture& a, const ScreenPicture& b)
{
    return FindDifference(a, b, a.Whole());
}

void WritePng(const ScreenPicture& picture, const std::filesystem::path& path)
{
    std::vector<Rgb> rgb;
    rgb.reserve(picture.pixels.size());
    for (const std::uint16_t colour : picture.pixels) rgb.push_back(ToRgb(colour));

    png_image image{};
    image.version = PNG_IMAGE_VERSION;
    image.width = static_cast<png_uint_32>(picture.width);
    image.height = static_cast<png_uint_32>(picture.height);
    image.format = PNG_FORMAT_RGB;
    image.flags = PNG_IMAGE_FLAG_FAST;
    // Rows lie close together in rgb, so the stride of 0 lets libpng work it out from the width.
    if (!png_image_write_to_file(&image, path.c_str(), 0, rgb.data(), 0, nullptr))
        throw std::runtime_error("cannot write " + path.string() + ": " + image.message);
}
