// One row of a textured, lit and dithered face, for both depths of pixels and every size of
// texture.
//
// A span is cut at the columns that are multiples of 16. Only there are the place on the texture
// and the light worked out; between them both change evenly, in whole numbers. So the same pixel
// gets the same colour on every machine, as long as nothing in here is fused or reordered.
#pragma once

#include <algorithm>
#include <bit>
#include <cstdint>
#include <cstring>
#include <vector>

#include "platform/lanes.h"

constexpr int kSegmentShift = 4;
constexpr int kSegment = 1 << kSegmentShift;  // pixels, also of a cell of the light grid
constexpr int kBrightest = 0xeff;  // shade 14 and 255/256: with what dithering adds still shade 15

using platform::Lanes;
using platform::Numbers;
using platform::Spread;
// Values along u, along v, and 1 / depth. The fourth is unused.
using platform::Values;
constexpr int kU = 0, kV = 1, kQ = 2;

// Makes ToNumber return x * 2^(8 + k), rounded to the nearest whole number: the sum of x and this
// has that number in its lowest bits. When it is out of range, another number comes out.
constexpr float FixedPoint(int k)
{
    return 3.0f * float(1 << (14 - k));
}
inline std::int32_t ToNumber(float x, float fixed_point)
{
    return std::int32_t(std::bit_cast<std::uint32_t>(x + fixed_point) -
                        std::bit_cast<std::uint32_t>(fixed_point));
}
inline Numbers ToNumbers(Values x, Values fixed_points)
{
    using Bits = std::uint32_t __attribute__((vector_size(16)));
    return Numbers(Bits(x + fixed_points) - Bits(fixed_points));
}

// Texels that a face is drawn with. Its sides are data: the masks say how coordinates wrap.
template <class Pixel>  // std::uint8_t: entries of the game palette, std::uint16_t: colours
struct TextureLevel {
    const std::uint8_t* texels;
    const Pixel* colors;  // 16 shades of 256
    int log2_width, log2_height;
    std::uint32_t index_mask;
    // Up to 256 texels a side, a texture starts anew at its edges. Beyond the right edge of a
    // larger one lies its next row.
    bool wraps_each_side;
    Lanes column_mask, row_mask;
    Values fixed_points;  // from repeats to texels x 256

    TextureLevel(const std::uint8_t* first, const Pixel* shades, int width, int height)
        : texels(first),
          colors(shades),
          log2_width(std::bit_width(unsigned(width)) - 1),
          log2_height(std::bit_width(unsigned(height)) - 1),
          index_mask(unsigned(width * height) - 1),
          wraps_each_side(std::max(width, height) <= 256),
          column_mask(Spread(unsigned(width) - 1)),
          row_mask(Spread((unsigned(height) - 1) << 8)),
          fixed_points{FixedPoint(log2_width), FixedPoint(log2_height)}
    {
    }
};

struct Segment {
    int pixels;
    Numbers texel, texel_step;  // x 256: where the first pixel lies, and the way to the next one
    int light, light_step;      // shades x 256
};

// Holds for each pixel of a row the number of its texel, and 256 x its shade.
struct SpanLanes {
    explicit SpanLanes(int view_width = 0) : texel(view_width + kSegment), shade(texel.size()) {}
    std::vector<std::uint16_t> texel, shade;
};

// Returns the fraction of a shade that a segment leaves for the next one.
inline std::uint32_t CarryDither(const Segment& segment, std::uint32_t carry)
{
    const int n = segment.pixels;
    return (carry + n * segment.light + (unsigned(n * (n - 1)) >> 1) * segment.light_step) & 0xff;
}

// Fills 8 or 16 lanes from x on, whatever the segment's length. It serves textures that wrap on
// each side.
template <class Pixel>
[[gnu::always_inline]] inline void PrepareSegment(SpanLanes& lanes, int x, const Segment& segment,
                                                  const TextureLevel<Pixel>& level,
                                                  std::uint32_t carry)
{
    constexpr Lanes kPlace[2] = {{0, 1, 2, 3, 4, 5, 6, 7}, {8, 9, 10, 11, 12, 13, 14, 15}};
    constexpr Lanes kPairs[2] = {{0, 0, 1, 3, 6, 10, 15, 21},  // k (k - 1) / 2
                                 {28, 36, 45, 55, 66, 78, 91, 105}};

    // Rows count in 128ths of a texel, so the lowest bit of v is left out.
    const Lanes u = Spread<kU>(segment.texel), u_step = Spread<kU>(segment.texel_step);
    const Lanes v = Spread<kV>(segment.texel & ~1), v_step = Spread<kV>(segment.texel_step & ~1);
    const Lanes light = Spread(segment.light), light_step = Spread(segment.light_step);
#pragma GCC unroll 2
    for (int half = 0; half < 2; ++half) {
        const Lanes k = kPlace[half];
        const Lanes row = (v + k * v_step) & level.row_mask;
        const Lanes column = (u + k * u_step) >> 8 & level.column_mask;
        const Lanes texel = row >> (8 - level.log2_width) | column;
        const Lanes carries = (Spread(carry) + k * light + kPairs[half] * light_step) & 0xff;
        const Lanes shade = (carries + light + k * light_step) & 0xf00;
        std::memcpy(&lanes.texel[x + 8 * half], &texel, sizeof texel);
        std::memcpy(&lanes.shade[x + 8 * half], &shade, sizeof shade);
        if (segment.pixels <= 8) return;
    }
}

// Paints prepared lanes four pixels at a time; the last four may repeat earlier ones.
template <class Pixel>
[[gnu::always_inline]] inline void DrawPrepared(Pixel* row, int x, int end, const SpanLanes& lanes,
                                                const TextureLevel<Pixel>& level)
{
    const std::uint16_t *texel = &lanes.texel[x], *shade = &lanes.shade[x];
    const std::uint8_t* texels = level.texels;
    const Pixel* colors = level.colors;
    const auto pixel = [&](std::size_t i) { return colors[unsigned{shade[i]} | texels[texel[i]]]; };
    const auto four = [&](std::size_t i) __attribute__((always_inline))
    {
        const Pixel a = pixel(i), b = pixel(i + 1), c = pixel(i + 2), d = pixel(i + 3);
        row[i] = a, row[i + 1] = b, row[i + 2] = c, row[i + 3] = d;
    };
    row += x;
    const std::size_t count = end - x;
    if (count < 4) {
        for (std::size_t i = 0; i < count; ++i) row[i] = pixel(i);
        return;
    }
    std::size_t i = 0;
    for (; i + 4 < count; i += 4) four(i);
    four(count - 4);
}

// Paints a segment pixel by pixel. It serves textures with a side above 256.
template <class Pixel>
void DrawSegment(Pixel* out, const Segment& segment, const TextureLevel<Pixel>& level,
                 std::uint32_t carry)
{
    std::uint32_t u = segment.texel[kU], v = segment.texel[kV], light = segment.light;
    for (int k = 0; k < segment.pixels; ++k) {
        const std::uint32_t column = std::int32_t(u) >> 8, row = std::int32_t(v) >> 8;
        const std::uint32_t texel =
            level.texels[((row << level.log2_width) + column) & level.index_mask];
        const std::uint32_t sum = carry + light;
        out[k] = level.colors[(sum & 0xf00) | texel];
        carry = sum & 0xff;
        u += segment.texel_step[kU], v += segment.texel_step[kV], light += segment.light_step;
    }
}

// Turns a light from 0 to 1 into shades x 256.
inline int ToShade(float light)
{
    return std::clamp(ToNumber(light * 15.0f, FixedPoint(0)), 0, kBrightest);
}

struct Reciprocals {  // 1 / n
    constexpr Reciprocals()
    {
        for (int n = 1; n <= kSegment; ++n) of[n] = 1.0f / float(n);
    }
    float of[kSegment + 1] = {};
};
inline constexpr Reciprocals kReciprocals;

// Returns the change of the light over a segment. A falling light falls a little less, so that no
// rounded step leads below 0.
inline int FindLightChange(int start, int end)
{
    return end - start + (end < start ? kSegment : 0);
}

// Returns the light's step per pixel for a segment that starts at any column. The step never leads
// past the brightest shade.
inline int FindFirstLightStep(int start, int end, int pixels)
{
    const int change = FindLightChange(start, end);
    const int step = ToNumber(float(change) * kReciprocals.of[pixels], FixedPoint(-8));
    return start + (pixels - 1) * step > kBrightest ? (kBrightest - start) / (pixels - 1) : step;
}

// These two return the step per pixel over the 16 columns to the next segment.
inline Numbers FindTexelStep(Numbers start, Numbers end)
{
    using Bits = std::uint32_t __attribute__((vector_size(16)));
    return Numbers(Bits(end) - Bits(start)) >> kSegmentShift;
}
inline int FindLightStep(int start, int end)
{
    return FindLightChange(start, end) >> kSegmentShift;
}

// What a face shows changes evenly over the view when it is divided by the depth: u and v in
// repeats of the texture, and 1.
struct FacePlanes {
    Values dx, dy, origin;
    Values At(int x, int y) const { return float(y) * dy + origin + float(x) * dx; }
};

struct SpanLight {  // along a row: from 0 to 1
    float x, value, slope;
};

// Walks through the segments of columns x to end - 1 of a row.
template <class Pixel, class Grid>
class SpanWalk {
public:
    // The first segment may start at any column.
    [[gnu::always_inline]] SpanWalk(const FacePlanes& face, const SpanLight& light,
                                    const TextureLevel<Pixel>& level, const Grid& grid, int y,
                                    int first, int end)
        : x(first),
          face_(face),
          light_(light),
          level_(level),
          grid_(grid),
          end_(end),
          column_((first >> kSegmentShift) + 1),
          next_place_(face.At(column_ * kSegment, y))
    {
        const int inside = x & (kSegment - 1), distance = kSegment - inside;
        segment.pixels = std::min(distance, end - x);
        const float left = grid.At(column_ - 1), right = grid.At(column_);
        const float linear = light.value + (float(x) - light.x) * light.slope;
        next_linear_ = linear + float(segment.pixels) * light.slope;
        next_light_ = ToShade(right + next_linear_);
        segment.light = ToShade(left + (right - left) * float(inside) * (1.0f / kSegment) + linear);
        segment.light_step = FindFirstLightStep(segment.light, next_light_, segment.pixels);

        const Values place = Flatten(face.At(x, y)), next = Flatten(next_place_);
        next_texel_ = ToNumbers(next, level.fixed_points);
        segment.texel = ToNumbers(place, level.fixed_points);
        segment.texel_step =
            ToNumbers((next - place) * kReciprocals.of[distance], level.fixed_points);
    }

    bool IsLast() const { return x + segment.pixels == end_; }
    [[gnu::always_inline]] void Advance()
    {
        x += segment.pixels;
        segment.pixels = std::min(kSegment, end_ - x);
        segment.texel = next_texel_;
        segment.light = next_light_;
        next_place_ += face_.dx * float(kSegment);
        next_linear_ += light_.slope * kSegment;
        next_texel_ = ToNumbers(Flatten(next_place_), level_.fixed_points);
        next_light_ = ToShade(grid_.At(++column_) + next_linear_);
        segment.texel_step = FindTexelStep(segment.texel, next_texel_);
        segment.light_step = FindLightStep(segment.light, next_light_);
    }

    int x;
    Segment segment;

private:
    static Values Flatten(Values place) { return place * (1.0f / place[kQ]); }

    const FacePlanes& face_;
    const SpanLight& light_;
    const TextureLevel<Pixel>& level_;
    const Grid& grid_;
    int end_;
    // The members below describe the grid column at which the next segment starts, or would start.
    int column_;
    Values next_place_;
    Numbers next_texel_;
    float next_linear_;
    int next_light_;
};

// Draws columns x to end - 1 of a row. The grid (light_grid.h) adds the light of what is near.
template <class Pixel, class Grid>
[[gnu::always_inline]] inline void DrawTexturedSpan(Pixel* row, int y, int x, int end,
                                                    const FacePlanes& face, const SpanLight& light,
                                                    const TextureLevel<Pixel>& level, Grid& grid,
                                                    SpanLanes& lanes)
{
    if (x >= end) return;
    grid.Cover(face, x, end);
    SpanWalk walk(face, light, level, grid, y, x, end);
    for (std::uint32_t carry = y & 1 ? 0x80 : 0;; walk.Advance()) {
        if (level.wraps_each_side)
            PrepareSegment(lanes, walk.x, walk.segment, level, carry);
        else
            DrawSegment(row + walk.x, walk.segment, level, carry);
        if (walk.IsLast()) break;
        carry = CarryDither(walk.segment, carry);
    }
    if (level.wraps_each_side) DrawPrepared(row, x, end, lanes, level);
}
