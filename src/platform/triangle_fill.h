// Fills the triangles of the 3-D device (device3d.h), eight pixels of a row at a time.
//
// A pixel belongs to a triangle when its middle does, or when it lies on its left or upper edge: so
// triangles with a common edge never leave out a pixel, and never share one.
#pragma once

#include <array>
#include <cstdint>
#include <vector>

#include "platform/execute_buffer.h"

namespace platform {

struct Frame3D {
    std::uint16_t* pixels;  // 5-6-5
    int width, height;      // the width is a multiple of 8
    int pitch;              // bytes
};

// A texel with its neighbours to the right, below, and both: all that filtering reads at once.
using TexelBlock = std::array<std::uint16_t, 4>;

struct Texture3D {
    int log2_width = 0, log2_height = 0;
    // True when some texels are transparent. Opaque texels then have an odd green (kOpaque); the
    // others have the colour of a neighbour, so that filtering smears nothing into the picture.
    bool has_gaps = false;
    std::vector<TexelBlock> texels;
};
constexpr int kLargestTextureSide = 256;
constexpr std::uint16_t kOpaque = 0x20;  // the lowest bit of green

struct FillJob {
    Frame3D frame;
    std::uint16_t* depths;     // as wide as the frame
    const Texture3D* texture;  // null: only the corners' colours are drawn
    Compare compare;
    bool writes_depth, filters, blends, dithers;
};
void FillTriangle(const FillJob& job, const Vertex3D& a, const Vertex3D& b, const Vertex3D& c);

}  // namespace platform
