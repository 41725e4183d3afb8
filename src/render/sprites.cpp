/*
 * Decodes pictures into texels and paints them, turned and scaled, over a scene's faces.
 * MakeSprite unpacks a frame's runs once into colour numbers and a colour table that suits the
 * display. DrawSprite then goes through the rows that the picture can reach, cuts each to the
 * columns inside the picture and paints those parts that nothing nearer hides. When the scene is
 * on a device, it hands the picture over instead.
 */
#include "render/sprites.h"

#include <algorithm>
#include <cstdlib>

#include "render/hardware/hardware.h"
#include "render/picture_walk.h"
#include "render/pixels.h"
#include "render/span/scene_spans.h"

namespace {

template <class Pixel>
void DrawColumns(const SpriteImage& image, const PictureWalk& walk, int row, Columns columns)
{
    Pixel* pixels = GetTargetRow<Pixel>(scene.viewport.top + row) + scene.viewport.left;
    std::int64_t u = walk.across.At(columns.first, row), v = walk.down.At(columns.first, row);
    // MakeSprite and the cut columns keep all indexes in range, so no pixel checks them again.
    const std::uint16_t* const texels = image.texels.data();
    const std::uint16_t* const colors = image.colors.data();
    for (int x = columns.first; x < columns.end; ++x, u += walk.across.dx, v += walk.down.dx) {
        const std::int64_t from = (v >> kTexelShift) * image.width + (u >> kTexelShift);
        const std::uint16_t texel = texels[from];
        if (texel != 0) pixels[x] = static_cast<Pixel>(colors[texel - 1]);
    }
}

}  // namespace

std::uint32_t TakeSpriteId()
{
    static std::uint32_t last_id = 0;
    return ++last_id;
}

SpriteImage MakeSprite(const ImageFrame& frame, int bytes_per_pixel)
{
    SpriteImage image{frame.width, frame.height, frame.hot_x, frame.hot_y, {}, {}};
    if (bytes_per_pixel == 2) {
        image.colors = ConvertImagePalettes16(frame.palette);
    } else {
        const auto entries = MapImagePalettes8(frame.palette);
        image.colors.assign(entries.begin(), entries.end());
    }
    // All texels start at 0, which DrawColumns skips, so runs without a colour and rows that the
    // codes never reach stay transparent.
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
        // A run that is too long is cut at the right edge; only EndOfRow leads to the next row.
        const int end = std::min(x + run.length, frame.width);
        // Numbers are stored one higher to keep 0 free. One that the table lacks stays 0, so
        // DrawColumns never reads past the colours.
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
    if (scene.on_device) return DrawSpriteQuadHardware(image, place);
    const PictureWalk walk(image, place);
    const Viewport& view = scene.viewport;
    const float q = 1 / static_cast<float>(std::max(place.depth, 1));
    // No corner lies farther from the hot spot than this.
    const int reach = (std::max(image.hot_x, image.width - image.hot_x) +
                       std::max(image.hot_y, image.height - image.hot_y)) *
                          place.scale / kNaturalScale +
                      1;
    for (int row = std::max(0, place.y - reach); row < std::min(view.height, place.y + reach);
         ++row) {
        const Columns columns = walk.down.Cut(row, walk.across.Cut(row, {0, view.width}));
        if (columns.IsEmpty()) continue;
        GetSceneRows().PaintWhereVisible(row, q, columns, [&](Columns shown) {
            WithTargetPixel(
                [&]<class Pixel>(Pixel) { DrawColumns<Pixel>(image, walk, row, shown); });
        });
    }
}

int SpriteScaleForDistance(int distance, int size, int scale)
{
    constexpr int kLargest = 1024;
    // The distance loses its lowest eight bits, so the quotient below counts in 256ths. With size
    // 8192 and scale 256, a distance of 16384 makes 64 steps, 8192 / 64 = 128, and a scale of 128.
    // Nearer than 256 the scale is 0, and DrawSprite draws nothing.
    const int steps = std::abs(distance) >> 8;
    return steps == 0 ? 0 : std::min((scale & 0xffff) * ((size & 0xffff) / steps) >> 8, kLargest);
}
