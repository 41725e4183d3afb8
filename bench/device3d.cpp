// Spheres of 768 triangles each through the 3-D device, at 640 x 480: the more of them, the more
// they hide of each other. The arguments: how many spheres, and whether textures are filtered.
#include "platform/device3d.h"

#include <benchmark/benchmark.h>
#include <cmath>
#include <numbers>

namespace {

using namespace platform;

constexpr int kWidth = 640, kHeight = 480, kTextureSide = 64;

template <class Record>
void Write(std::vector<std::byte>& buffer, const Record& record)
{
    // Appends the record's bytes as they lie in memory, so it suits plain data without pointers.
    // An array passed by reference is written whole, because sizeof then covers all its elements.
    const auto* bytes = reinterpret_cast<const std::byte*>(&record);
    buffer.insert(buffer.end(), bytes, bytes + sizeof record);
}

// Adds one sphere, whose vertices lie in rings and columns.
void AddSphere(int number, std::vector<Vertex3D>& vertices, std::vector<TriangleRecord>& triangles)
{
    constexpr int kColumns = 24, kRings = 16;
    constexpr float kTurn = 2 * std::numbers::pi_v<float>, kFocal = 320;
    // Size and place follow from the number alone, so each run draws the same picture. Number 5
    // gets radius 85, x -235, y 145 and z 770. The smallest z is 320 and the largest radius 135,
    // so every depth stays above 0 for the division below.
    const float radius = 60 + 25 * float(number % 4);
    const float x = float(number * 97 % 480) - 240, y = float(number * 61 % 320) - 160;
    const float z = 320 + 90 * float(number % 7);
    // The indexes have to start behind the vertices of earlier spheres. A sphere adds 17 * 25 =
    // 425 vertices, so 40 spheres make 17000, which fits the 16-bit indexes.
    const auto first = vertices.size();
    for (int ring = 0; ring <= kRings; ++ring)
        for (int column = 0; column <= kColumns; ++column) {
            const float a = kTurn * float(column) / kColumns, b = kTurn / 2 * float(ring) / kRings;
            const float right = std::sin(b) * std::cos(a), ahead = std::sin(b) * std::sin(a);
            const float depth = z + radius * ahead, scale = kFocal / depth;
            // Brightest where the sphere faces the viewer: 48 on the far half and up to 248 in
            // front, which still fits a byte when the color repeats it for red, green and blue.
            const auto light = std::uint32_t(std::max(0.0f, -ahead) * 200 + 48);
            // The z value shrinks with depth, from 1 at the eye to 0.5 at 2048, so nearer points
            // have the greater one. The kGreater test and the depths cleared to 0 depend on that.
            vertices.push_back({.x = kWidth / 2 + (x + radius * right) * scale,
                                .y = kHeight / 2 + (y + radius * std::cos(b)) * scale,
                                .z = 1 / (depth / 2048 + 1),
                                .rhw = scale,
                                .color = 0xff000000 | light * 0x10101,
                                .specular = 0,
                                .u = 4 * float(column) / kColumns,
                                .v = 2 * float(ring) / kRings});
        }
    for (int ring = 0; ring < kRings; ++ring)
        for (int column = 0; column < kColumns; ++column) {
            // Each cell becomes two triangles that share the edge from b to c and turn the same
            // way. In the first sphere, ring 1 and column 2 give a = 27, b = 28 and c = 52, so the
            // triangles are 27, 28, 52 and 28, 53, 52.
            const auto a = std::uint16_t(first + std::size_t(ring * (kColumns + 1) + column));
            const auto b = std::uint16_t(a + 1), c = std::uint16_t(a + kColumns + 1);
            triangles.push_back({{a, b, c}});
            triangles.push_back({{b, std::uint16_t(c + 1), c}});
        }
}

// Holds what Execute reads: the vertices first, then the instructions, with the offset at which
// the latter begin.
struct Buffer {
    std::vector<std::byte> bytes;
    std::size_t first_instruction = 0;

    Buffer(int spheres, bool filters, std::uint32_t texture)
    {
        std::vector<Vertex3D> vertices;
        std::vector<TriangleRecord> triangles;
        for (int i = 0; i < spheres; ++i) AddSphere(i, vertices, triangles);
        for (const Vertex3D& vertex : vertices) Write(bytes, vertex);
        // Must be taken after the last vertex and before the first instruction is written.
        first_instruction = bytes.size();
        const StateRecord states[] = {{RenderState::TextureHandle, texture},
                                      {RenderState::ZFunction, kGreater},
                                      {RenderState::ZWriteEnable, 1},
                                      {RenderState::DitherEnable, 1},
                                      {RenderState::TextureMag, filters ? kLinear : kNearest}};
        Write(bytes, Instruction{Opcode::Vertices, sizeof(VerticesRecord), 1});
        Write(bytes, VerticesRecord{.count = std::uint32_t(vertices.size())});
        Write(bytes, Instruction{Opcode::States, sizeof(StateRecord), std::size(states)});
        Write(bytes, states);
        // The count has 16 bits: 40 spheres of 768 triangles make 30720, which fits.
        Write(bytes, Instruction{Opcode::Triangles, sizeof(TriangleRecord),
                                 std::uint16_t(triangles.size())});
        for (const TriangleRecord& triangle : triangles) Write(bytes, triangle);
        Write(bytes, Instruction{Opcode::Exit});
    }
};

void DrawSpheres(benchmark::State& state)
{
    std::vector<std::uint16_t> frame(kWidth * kHeight), texels;
    for (int y = 0; y < kTextureSide; ++y)
        for (int x = 0; x < kTextureSide; ++x) {
            const bool is_white = (x / 8 + y / 8) % 2 != 0;
            // Squares of 8 by 8 texels alternate between white and changing colors; products above
            // 65535 wrap in the cast.
            texels.push_back(std::uint16_t(is_white ? 0xffff : (y * kTextureSide + x) * 29));
        }
    Device3D device(GetDevices3D().front(), {frame.data(), kWidth, kHeight, kWidth * 2});
    std::uint32_t texture = 0;
    device.CreateTexture({kTextureSide, kTextureSide, texels, {0xf800, 0x7e0, 0x1f}, {}}, texture);
    const Buffer buffer(int(state.range(0)), state.range(1) != 0, texture);
    for (auto _ : state) {
        // Without this, the second frame would meet its own depths from the first, and the
        // kGreater test would reject its pixels, so there would be little drawing left to measure.
        std::ranges::fill(device.GetDepths(), 0);
        device.Execute(buffer.bytes, buffer.first_instruction);
    }
}
BENCHMARK(DrawSpheres)->ArgsProduct({{3, 12, 40}, {0, 1}})->Unit(benchmark::kMillisecond);

}  // namespace
