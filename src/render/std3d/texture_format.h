// The formats that a device has for textures, and colours on their way into them.
#pragma once

#include <array>
#include <span>

#include "platform/device3d.h"

struct TextureFormat {
    struct Channel {
        int bits = 0, shift = 0;
    };
    platform::TexelMasks masks{};
    std::array<Channel, 4> channels;  // red, green, blue, alpha

    bool HasAlpha() const { return masks.alpha != 0; }
};
TextureFormat DescribeTextureFormat(const platform::TexelMasks& masks);

// Returns the first format with the wanted channels, or else the first that agrees in having alpha.
std::size_t std3D_FindTextureFormat(const TextureFormat& wanted,
                                    std::span<const platform::TexelMasks> formats);

// Converts a 5-6-5 colour into the format, fully opaque.
std::uint16_t ConvertTexel(std::uint16_t color, const TextureFormat& format);
