// What a buffer for the 3-D device (device3d.h) holds: vertices from its start, and then
// instructions, each followed by its records. All numbers are the published ones.
#pragma once

#include <cstdint>

namespace platform {

struct Vertex3D {
    float x, y;                     // in the frame; the middle of a pixel is a whole number
    float z;                        // depth: rhw / (rhw + any constant), or 1 minus that for kLess
    float rhw;                      // 1 / distance, in any unit
    std::uint32_t color, specular;  // alpha, red, green and blue from the top
    float u, v;                     // in repeats of the texture
};
static_assert(sizeof(Vertex3D) == 32);

enum class Opcode : std::uint8_t { Triangles = 3, States = 8, Vertices = 9, Exit = 11 };
struct Instruction {
    Opcode code;
    std::uint8_t record_size = 0;
    std::uint16_t count = 0;
};
static_assert(sizeof(Instruction) == 4);

// Says how many vertices the triangles use.
struct VerticesRecord {
    std::uint32_t flags = 2;  // the vertices are in the frame's coordinates
    std::uint16_t start = 0, destination = 0;
    std::uint32_t count = 0, unused = 0;
};
static_assert(sizeof(VerticesRecord) == 16);

struct TriangleRecord {
    std::uint16_t corners[3];
    std::uint16_t flags = 0x700;  // stands alone, and shows all its edges
};
static_assert(sizeof(TriangleRecord) == 8);

enum class RenderState : std::uint32_t {
    TextureHandle = 1,
    Antialias = 2,
    TexturePerspective = 4,
    WrapU = 5,
    WrapV = 6,
    ZEnable = 7,
    FillMode = 8,
    ShadeMode = 9,
    MonoEnable = 11,
    ZWriteEnable = 14,
    AlphaTestEnable = 15,
    TextureMag = 17,
    TextureMin = 18,
    SourceBlend = 19,
    DestinationBlend = 20,
    TextureMapBlend = 21,
    CullMode = 22,
    ZFunction = 23,
    AlphaFunction = 25,
    DitherEnable = 26,
    AlphaBlendEnable = 27,
    FogEnable = 28,
    SpecularEnable = 29,
    Subpixel = 31,
    SubpixelX = 32,
    StippledAlpha = 33,
    FogColor = 34,
    FogTableMode = 35,
    FogTableStart = 36,
    FogTableEnd = 37,
};
constexpr std::uint32_t kRenderStates = 64;

enum Compare : std::uint32_t { kLess = 2, kGreater = 5, kNotEqual = 6, kAlways = 8 };
enum Filter : std::uint32_t { kNearest = 1, kLinear = 2 };

struct StateRecord {
    RenderState state;
    std::uint32_t value;
};
static_assert(sizeof(StateRecord) == 8);

}  // namespace platform
