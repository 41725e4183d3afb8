#include "render/sprites.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <cstdlib>

#include "base/fixmath.h"
#include "render/pixels.h"
#include "render/span/scene_frame.h"

namespace {

constexpr int kNatural = 256;         // scale
constexpr std::int64_t kOne = 65536;  // of a place on the picture

std::int64_t DivideUp(std::int64_t a, std::int64_t b)
{
    return a / b + (a % b != 0 && (a < 0) == (b < 0));
}

// How a place on the picture moves from pixel to pixel of the view, along one side of the picture.
struct SideWalk {
    std::int64_t start, dx, dy, size;

    std::int64_t At(int x, int y) const { return start + x * dx + y * dy; }
    // The columns of a row where it lies on the picture.
    Columns Cut(int y, Columns columns) const
    {
        const std::int64_t at = At(0, y);
        if (dx == 0) return at >= 0 && at < size ? columns : Columns{0, 0};
        std::int64_t first = DivideUp(-at, dx), end = DivideUp(size - at, dx);
        if (dx < 0) {  // it comes in at the far side
            first = DivideUp(size - 1 - at, dx);
            end = DivideUp(-1 - at, dx);
        }
        const auto hold = [&](std::int64_t x) {
            return static_cast<int>(std::clamp<std::int64_t>(x, columns.first, columns.end));
        };
        return {hold(first), hold(end)};
    }
};

struct PictureWalk {
    PictureWalk(const SpriteImage& image, const SpritePlace& place)
    {
        const double step = double(kOne) * kNatural / place.scale / 0x7fff;
        const std::int64_t cosine = std::llround(CosFloat(place.angle) * step);
        const std::int64_t sine = std::llround(SinFloat(place.angle) * step);
        across = Through(place, image.hot_x, image.width, cosine, -sine);
        down = Through(place, image.hot_y, image.height, sine, cosine);
    }

    // The middle of the hot spot's pixel lies on the place.
    static SideWalk Through(const SpritePlace& place, int hot, int size, std::int64_t dx,
                            std::int64_t dy)
    {
        return {hot * kOne + kOne / 2 - place.x * dx - place.y * dy, dx, dy, size * kOne};
    }

    SideWalk across, down;
};

template <class Pixel>
void DrawColumns(const SpriteImage& image, const PictureWalk& walk, int row, Columns columns)
{
    Pixel* pixels = GetTargetRow<Pixel>(scene.viewport.top + row) + scene.viewport.left;
    std::int64_t u = walk.across.At(columns.first, row), v = walk.down.At(columns.first, row);
    for (int x = columns.first; x < columns.end; ++x, u += walk.across.dx, v += walk.down.dx) {
        const std::uint16_t texel =
            image.texels[static_cast<std::size_t>((v >> 16) * image.width + (u >> 16))];
        if (texel != 0) pixels[x] = static_cast<Pixel>(image.colors[texel - 1u]);
    }
}

}  // namespace

SpriteImage MakeSprite(const ImageFrame& frame, int bytes_per_pixel)
{
    SpriteImage image{frame.width, frame.height, frame.hot_x, frame.hot_y, {}, {}};
    if (bytes_per_pixel == 2) {
        image.colors = ConvertImagePalette16(frame.palette);
    } else {
        const auto entries = MapImagePalette8(frame.palette);
        image.colors.assign(entries.begin(), entries.end());
    }
    image.texels.resize(static_cast<std::size_t>(frame.width * frame.height));
    RunReader runs(frame.codes, RunDialect::ImageSet, frame.run_bits);
    int x = 0, y = 0;
    for (PixelRun run = runs.Next(); run.kind != PixelRun::EndOfImage && y < frame.height;
         run = runs.Next()) {
        if (run.kind == PixelRun::EndOfRow) {
            x = 0;
            ++y;
            continue;
        }
        const int end = std::min(x + run.length, frame.width);
        if (run.kind == PixelRun::Color && run.color < static_cast<int>(image.colors.size()))
            std::fill(image.texels.begin() + y * frame.width + x,
                      image.texels.begin() + y * frame.width + end,
                      static_cast<std::uint16_t>(run.color + 1));
        x = end;
    }
    return image;
}

void DrawSprite(const SpriteImage& image, const SpritePlace& place)
{
    if (place.scale <= 0) return;
    const PictureWalk walk(image, place);
    const Viewport& view = scene.viewport;
    const float q = 1 / static_cast<float>(std::max(place.depth, 1));
    // No corner lies farther from the hot spot than this.
    const int reach = (std::max({image.hot_x, image.width - image.hot_x}) +
                       std::max({image.hot_y, image.height - image.hot_y})) *
                          place.scale / kNatural +
                      1;
    for (int row = std::max(0, place.y - reach); row < std::min(view.height, place.y + reach);
         ++row) {
        const Columns columns = walk.down.Cut(row, walk.across.Cut(row, {0, view.width}));
        if (columns.IsEmpty()) continue;
        scene.rows.ForEachInFront(row, q, columns, [&](Columns shown) {
            WithTargetPixel(
                [&](auto pixel) { DrawColumns<decltype(pixel)>(image, walk, row, shown); });
        });
    }
}

int SpriteScaleForDistance(int distance, int size, int scale)
{
    constexpr int kLargest = 1024;
    const int steps = std::abs(distance) >> 8;
    return steps == 0 ? 0 : std::min((scale & 0xffff) * ((size & 0xffff) / steps) >> 8, kLargest);
}
