// Textured spans pixel by pixel, as plainly as it can be said: what the renderer's faster spans
// (src/render/span) must equal, and what their speed is measured against.
#pragma once

#include <algorithm>
#include <bit>
#include <cstdint>
#include <vector>

namespace plain {

// One size of a texture with its colours, neither of them owned. Width and height must be powers
// of two, for the logarithms and masks stand in for multiplying and wrapping: 64 by 32 gives
// shifts of 6 and 5, a column mask of 63 and an index mask of 2047.
template <class Pixel>
struct TextureLevel {
    const std::uint8_t* texels;
    const Pixel* colors;
    int log2_width, log2_height;
    std::uint32_t index_mask;
    // Up to 256 texels a side, a texture starts anew at its edges, and v lacks its lowest bit.
    std::uint32_t column_mask = ~0u, row_mask = ~0u, v_mask = ~0u;

    TextureLevel(const std::uint8_t* first, const Pixel* shades, unsigned width, unsigned height)
        : texels(first),
          colors(shades),
          log2_width(std::bit_width(width) - 1),
          log2_height(std::bit_width(height) - 1),
          index_mask(width * height - 1)
    {
        if (width <= 256 && height <= 256)
            column_mask = width - 1, row_mask = height - 1, v_mask = ~1u;
    }
};

struct Segment {
    int pixels;
    std::int32_t u, v, u_step, v_step;  // texels x 256
    std::int32_t light, light_step;     // shades x 256
};

// Draws one run of pixels with even steps and returns the carry for the next run. What a pixel's
// shade leaves over in its low 8 bits goes to its neighbour: a steady light of 0x180 gives shades
// 1, 2, 1, 2, which is 1.5 on average.
template <class Pixel>
std::uint32_t DrawSegment(Pixel* out, const Segment& s, const TextureLevel<Pixel>& level,
                          std::uint32_t carry)
{
    // Copies are faster: what is written to `out` cannot change them.
    const auto [texels, colors, log2_width, log2_height, index_mask, column_mask, row_mask,
                v_mask] = level;
    // Unsigned sums may wrap without undefined behaviour.
    const std::uint32_t u_step = s.u_step, v_step = s.v_step & v_mask, light_step = s.light_step;
    std::uint32_t u = s.u, v = s.v & v_mask, light = s.light;
    for (int k = 0; k < s.pixels; ++k) {
        // The signed shift rounds down, so a u of -1 falls in column -1, which a mask of 63 turns
        // into the last column.
        const std::uint32_t column = std::int32_t(u) >> 8 & column_mask;
        const std::uint32_t row = std::int32_t(v) >> 8 & row_mask;
        const std::uint32_t texel = texels[((row << log2_width) + column) & index_mask];
        const std::uint32_t sum = carry + light;
        out[k] = colors[(sum & 0xf00) | texel];
        carry = sum & 0xff;
        u += u_step, v += v_step, light += light_step;
    }
    return carry;
}

constexpr int kSegment = 16;  // pixels, also of a cell of the light grid
// With the greatest carry, 0xff, this makes 0xffe, so the shade never wraps from 15 to 0.
constexpr int kBrightest = 0xeff;

// Returns x * 2^(8 + k) as the nearest whole number, for the sum has no bits for a fraction.
inline std::int32_t ToFixed(float x, int k)
{
    // Adding 1.5 * 2^(15 - k) leaves the sum a last bit worth 2^-(8 + k), so the difference of the
    // bit patterns is the scaled number. This holds while x stays within 2^(14 - k) on either side
    // of zero. For k = 0, an x of 1 gives 256.
    const float fixed_point = 3.0f * float(1 << (14 - k));
    return std::int32_t(std::bit_cast<std::uint32_t>(x + fixed_point) -
                        std::bit_cast<std::uint32_t>(fixed_point));
}

inline int ToShade(float light)
{
    return std::clamp(ToFixed(light * 15.0f, 0), 0, kBrightest);
}

inline std::int32_t Sixteenth(std::uint32_t from, std::uint32_t to)
{
    // The shift rounds down, also below zero: -20 gives -2, not -1.
    return std::int32_t(to - from) >> 4;
}

inline int FindFirstLightStep(int start, int end, int pixels)
{
    // The added 16 keeps falling light from passing its end before the last pixel.
    const int change = end - start, rounded = change < 0 ? change + kSegment : change;
    const int step = ToFixed(float(rounded) * (1.0f / float(pixels)), -8);
    // From 3839 to 3838 over 4 pixels, the change of -1 becomes 15 and the step 4, which would end
    // at 3851; the step is then cut to 0. A single pixel never gets to the division, as long as
    // start is at most kBrightest.
    return start + (pixels - 1) * step > kBrightest ? (kBrightest - start) / (pixels - 1) : step;
}

struct Plane {  // a value that changes evenly over the view
    float dx, dy, origin;
    float AtRow(int y) const { return float(y) * dy + origin; }
};

struct SpanFace {
    Plane u, v, q;  // u / depth, v / depth and 1 / depth
    float light_x, light, light_slope;
};

// Draws the pixels from x up to, but not including, end. Perspective is exact only at the edges of
// 16-pixel cells and even between them: a span from 21 to 60 is drawn in runs of 11, 16 and 12
// pixels. The grid must have been told of this face and row first.
template <class Pixel, class Grid>
void DrawTexturedSpan(Pixel* row, int y, int x, int end, float q_at_x, const SpanFace& face,
                      const TextureLevel<Pixel>& level, Grid& grid)
{
    if (x >= end) return;
    const int w = level.log2_width, h = level.log2_height;
    const int inside = x % kSegment, distance = kSegment - inside;
    const float depth = 1.0f / q_at_x;
    const float u = depth * (face.u.AtRow(y) + float(x) * face.u.dx);
    const float v = depth * (face.v.AtRow(y) + float(x) * face.v.dx);
    const float linear = face.light + (float(x) - face.light_x) * face.light_slope;

    int column = x / kSegment;
    const float q_line = q_at_x - float(inside) * face.q.dx;
    const float left = grid.At(column, q_line - float(y % kSegment) * face.q.dy,
                               q_line + float(kSegment - y % kSegment) * face.q.dy);
    const float next_x = float(++column * kSegment);
    float next_q = face.q.AtRow(y) + next_x * face.q.dx, next_depth = 1.0f / next_q;
    float next_uq = face.u.AtRow(y) + next_x * face.u.dx,
          next_vq = face.v.AtRow(y) + next_x * face.v.dx;
    const float right = grid.At(column, next_q, next_q);

    Segment s;
    s.pixels = std::min(distance, end - x);
    float linear_end = linear + float(s.pixels) * face.light_slope;
    int light_end = ToShade(right + linear_end);
    s.light = ToShade(left + (right - left) * float(inside) * (1.0f / kSegment) + linear);
    s.light_step = FindFirstLightStep(s.light, light_end, s.pixels);
    s.u = ToFixed(u, w), s.v = ToFixed(v, h);
    // Divided by the way to the cell's edge, not by the pixels drawn, so a span that ends early
    // takes the same steps as a longer one.
    s.u_step = ToFixed((next_depth * next_uq - u) * (1.0f / float(distance)), w);
    s.v_step = ToFixed((next_depth * next_vq - v) * (1.0f / float(distance)), h);
    std::int32_t u_end = ToFixed(next_depth * next_uq, w), v_end = ToFixed(next_depth * next_vq, h);

    std::uint32_t carry = y & 1 ? 0x80 : 0;  // of the dithering
    for (;;) {
        next_q += face.q.dx * kSegment;
        next_depth = 1.0f / next_q;
        carry = DrawSegment(row + x, s, level, carry);
        x += s.pixels;
        if (x == end) return;
        s.pixels = std::min(kSegment, end - x);
        // Each run starts from the exact values at the edge, so rounding errors of the steps don't
        // add up along the span.
        s.u = u_end, s.v = v_end, s.light = light_end;
        next_uq += face.u.dx * kSegment;
        next_vq += face.v.dx * kSegment;
        linear_end += face.light_slope * kSegment;
        u_end = ToFixed(next_depth * next_uq, w), v_end = ToFixed(next_depth * next_vq, h);
        light_end = ToShade(grid.At(++column, next_q, next_q) + linear_end);
        s.u_step = Sixteenth(s.u, u_end), s.v_step = Sixteenth(s.v, v_end);
        // Without the 16, light falling from 20 to 0 would step by -2 and reach -10 at the last
        // pixel, where the unsigned sum can wrap to the brightest shade. With it the step is -1
        // and the last pixel has 5.
        s.light_step = Sixteenth(s.light, light_end + (light_end < s.light ? kSegment : 0));
    }
}

// Samples light at the corners of 16-pixel cells and blends it down the cell's edges. Call
// BeginFace for each face, or samples of the last face would be taken for this one, and BeginRow
// before each row's spans. The sample function is held by reference and must outlive the grid.
template <class Sample>  // float(int x, int y, float q)
class LightGrid {
public:
    LightGrid(int view_width, const Sample& sample)
        : cells_(view_width / kSegment + 2), sample_(sample)
    {
    }
    void BeginFace() { std::ranges::fill(cells_, Cell{}); }
    void BeginRow(int y) { y_ = y; }

    float At(int column, float q_top, float q_bottom)
    {
        Cell& c = cells_[column];
        const int x = column * kSegment, cell_row = y_ / kSegment, top = cell_row * kSegment;
        if (c.row != cell_row) {
            // Going down the view, the old bottom corner is the new top, and only the new bottom
            // is sampled.
            c.top = c.row == cell_row - 1 ? c.top + c.change : sample_(x, top, q_top);
            c.change = sample_(x, top + kSegment, q_bottom) - c.top;
            c.row = cell_row;
        }
        return c.top + float(y_ % kSegment) * (1.0f / kSegment) * c.change;
    }

private:
    struct Cell {
        int row = -2;  // neither row 0 nor the one above it
        float top = 0, change = 0;
    };
    std::vector<Cell> cells_;
    const Sample& sample_;
    int y_ = 0;
};

}  // namespace plain
