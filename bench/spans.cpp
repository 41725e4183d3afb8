// A whole view of 640 x 480 textured and lit pixels, in spans of about the same length (the
// argument). The renderer's spans should take at most 0.7 of the time of the plain ones ("part").
#include <array>
#include <benchmark/benchmark.h>
#include <chrono>
#include <random>

#include "render/span/light_grid.h"
#include "support/plain_spans.h"

namespace {

constexpr int kWidth = 640, kHeight = 480, kTextures = 4, kTextureSide = 256;

struct Piece {  // a span of a face: the columns x to end - 1 of a row
    int y, x, end, face;
};

// Cuts the view into faces about as high as they are wide, but of 16 rows at most.
std::vector<Piece> CutView(int mean_width)
{
    std::minstd_rand random(1);
    std::uniform_int_distribution<int> length(std::max(1, mean_width / 2), mean_width * 3 / 2);
    std::vector<Piece> pieces;
    int face = 0;
    const int height = std::min(mean_width, 16);
    for (int band = 0; band < kHeight; band += height)
        for (int x = 0; x < kWidth; ++face) {
            const int end = mean_width >= kWidth ? kWidth : std::min(kWidth, x + length(random));
            for (int y = band; y < band + height; ++y) pieces.push_back({y, x, end, face});
            x = end;
        }
    return pieces;
}

template <class Pixel>
struct Scene {
    explicit Scene(int mean_width) : pieces(CutView(mean_width)), frame(kWidth * kHeight)
    {
        std::minstd_rand random(2);
        for (auto& texture : textures)
            for (auto& texel : texture) texel = std::uint8_t(random() >> 8);
        for (auto& color : colors) color = Pixel(random() >> 8);
    }

    std::vector<Piece> pieces;
    std::vector<Pixel> frame;
    std::array<std::array<std::uint8_t, kTextureSide * kTextureSide>, kTextures> textures;
    std::array<Pixel, 4096> colors;
};

// What every face shows: its planes of u, v and 1 / depth (by column, by row, at the corner), and
// its light.
constexpr float kUPlane[3] = {.002f, .0004f, .1f}, kVPlane[3] = {-.0004f, .002f, .2f};
constexpr float kQPlane[3] = {.0004f, .0003f, .5f};
constexpr SpanLight kLight{.x = 0, .value = .3f, .slope = .0005f};

// Costs about as much as looking at one lamp.
float SampleLight(int x, int y, float q)
{
    const float depth = 1.0f / q, a = float(x) * depth, b = float(y) * depth;
    return 100.0f / (a * a + b * b + 1000.0f);
}

using Sample = float (*)(int, int, float);
constexpr Sample kSampleLight = SampleLight;  // the grids keep a reference to it

template <class Pixel>
void DrawPlain(Scene<Pixel>& scene, plain::LightGrid<Sample>& grid)
{
    const plain::SpanFace face{{kUPlane[0], kUPlane[1], kUPlane[2]},
                               {kVPlane[0], kVPlane[1], kVPlane[2]},
                               {kQPlane[0], kQPlane[1], kQPlane[2]},
                               kLight.x,
                               kLight.value,
                               kLight.slope};
    for (std::size_t i = 0; i < scene.pieces.size();) {
        const int number = scene.pieces[i].face;
        const plain::TextureLevel<Pixel> level(scene.textures[number % kTextures].data(),
                                               scene.colors.data(), kTextureSide, kTextureSide);
        grid.BeginFace();
        for (; i < scene.pieces.size() && scene.pieces[i].face == number; ++i) {
            const auto& [y, x, end, same_face] = scene.pieces[i];
            grid.BeginRow(y);
            plain::DrawTexturedSpan(&scene.frame[y * kWidth], y, x, end,
                                    face.q.AtRow(y) + float(x) * face.q.dx, face, level, grid);
        }
    }
}

template <class Pixel>
void DrawFast(Scene<Pixel>& scene, LightColumns& columns, SpanLanes& lanes)
{
    const FacePlanes face{{kUPlane[0], kVPlane[0], kQPlane[0]},
                          {kUPlane[1], kVPlane[1], kQPlane[1]},
                          {kUPlane[2], kVPlane[2], kQPlane[2]}};
    for (std::size_t i = 0; i < scene.pieces.size();) {
        const int number = scene.pieces[i].face;
        LightGrid grid(columns, kSampleLight);
        const TextureLevel<Pixel> level(scene.textures[number % kTextures].data(),
                                        scene.colors.data(), kTextureSide, kTextureSide);
        for (; i < scene.pieces.size() && scene.pieces[i].face == number; ++i) {
            const auto& [y, x, end, same_face] = scene.pieces[i];
            grid.BeginRow(y);
            DrawTexturedSpan(&scene.frame[y * kWidth], y, x, end, face, kLight, level, grid, lanes);
        }
    }
}

template <class Draw>
double MeasureMs(const Draw& draw)
{
    const auto start = std::chrono::steady_clock::now();
    draw();
    benchmark::ClobberMemory();
    return std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - start)
        .count();
}

// Draws with both in turn and takes the fastest frame of each, so that other programs do not
// matter.
template <class Pixel>
void DrawView(benchmark::State& state)
{
    Scene<Pixel> scene(int(state.range(0)));
    plain::LightGrid plain_grid(kWidth, kSampleLight);
    LightColumns columns(kWidth);
    SpanLanes lanes(kWidth);
    double plain_ms = 1e9, fast_ms = 1e9;
    for (auto _ : state) {
        plain_ms = std::min(plain_ms, MeasureMs([&] { DrawPlain(scene, plain_grid); }));
        fast_ms = std::min(fast_ms, MeasureMs([&] { DrawFast(scene, columns, lanes); }));
    }
    state.counters["plain_ms"] = plain_ms;
    state.counters["ms"] = fast_ms;
    state.counters["part"] = fast_ms / plain_ms;
}

void EachLength(benchmark::internal::Benchmark* benchmark)
{
    for (int mean_width : {640, 100, 20, 6}) benchmark->Arg(mean_width);
    benchmark->Unit(benchmark::kMillisecond);
}

}  // namespace

BENCHMARK(DrawView<std::uint8_t>)->Apply(EachLength);
BENCHMARK(DrawView<std::uint16_t>)->Apply(EachLength);
