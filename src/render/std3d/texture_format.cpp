/*
 * Turns a device's channel masks into bit counts and shifts, picks the nearest format by them, and
 * packs 5-6-5 colours with them.
 */
#include "render/std3d/texture_format.h"

#include <algorithm>
#include <bit>

namespace {

TextureFormat::Channel DescribeChannel(std::uint16_t mask)
{
    // An absent channel gets shift 0, as countr_zero would return 16. Mask 0x07e0 gives 6 bits,
    // shift 5.
    return {std::popcount(mask), mask == 0 ? 0 : std::countr_zero(mask)};
}

}  // namespace

TextureFormat DescribeTextureFormat(const platform::TexelMasks& masks)
{
    return {masks,
            {DescribeChannel(masks.red), DescribeChannel(masks.green), DescribeChannel(masks.blue),
             DescribeChannel(masks.alpha)}};
}

std::size_t std3D_FindTextureFormat(const TextureFormat& wanted,
                                    std::span<const platform::TexelMasks> formats)
{
    std::size_t best = 0;
    int best_score = 0;
    for (std::size_t i = 0; i < formats.size(); ++i) {
        const TextureFormat format = DescribeTextureFormat(formats[i]);
        const bool fits =
            std::ranges::equal(format.channels, wanted.channels, {}, &TextureFormat::Channel::bits,
                               &TextureFormat::Channel::bits);
        const int score = fits ? 2 : format.HasAlpha() == wanted.HasAlpha() ? 1 : 0;
        // Only a better score replaces the choice, so the first of equals wins, and index 0 if
        // none scores.
        if (score > best_score) best = i, best_score = score;
    }
    return best;
}

std::uint16_t ConvertTexel(std::uint16_t color, const TextureFormat& format)
{
    const int intensities[] = {color >> 8 & 0xf8, color >> 3 & 0xfc, color << 3 & 0xf8, 0xff};
    int texel = 0;
    for (std::size_t i = 0; i < format.channels.size(); ++i) {
        const auto [bits, shift] = format.channels[i];
        // Channels of 0 bits add nothing, as all 8 bits are shifted out. In 1555, red 0xf8 becomes
        // 0x1f << 10 and alpha 1 << 15.
        texel |= intensities[i] >> (8 - std::min(bits, 8)) << shift;
    }
    return static_cast<std::uint16_t>(texel);
}
