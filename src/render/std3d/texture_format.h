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

// The first one with the same channels, or else the first one that has alpha or none as wanted.
std::size_t std3D_FindTextureFormat(const TextureFormat& wanted,
                                    std::span<const platform::TexelMasks> formats);

// A 5-6-5 colour in the format, with all that it has of alpha.
std::uint16_t ConvertTexel(std::uint16_t color, const TextureFormat& format);
