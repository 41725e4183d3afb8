// Textured spans pixel by pixel, as plainly as it can be said: what the renderer's faster spans
// must equal, and what their speed is measured against.
#pragma once

#include <algorithm>
#include <bit>
#include <cstdint>
#include <vector>

namespace plain {

template <class Pixel>
struct TextureLevel {
    const std::uint8_t* texels;
    const Pixel* colors;
    int log2_width, log2_height;
    std::uint32_t column_mask = ~0u, row_mask = ~0u, index_mask, v_mask = ~0u;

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
    int n;
    std::int32_t u, v, du, dv, light, step;
};

template <class Pixel>
std::uint32_t DrawSegment(Pixel* out, const Segment& s, const TextureLevel<Pixel>& level,
                          std::uint32_t carry)
{
    const auto [texels, colors, log2_width, log2_height, column_mask, row_mask, index_mask,
                v_mask] = level;
    const std::uint32_t du = s.du, dv = s.dv & v_mask, step = s.step;
    std::uint32_t u = s.u, v = s.v & v_mask, light = s.light;
    for (int k = 0; k < s.n; ++k) {
        const std::uint32_t column = std::int32_t(u) >> 8 & column_mask;
        const std::uint32_t row = std::int32_t(v) >> 8 & row_mask;
        const std::uint32_t texel = texels[((row << log2_width) + column) & index_mask];
        const std::uint32_t sum = carry + light;
        out[k] = colors[(sum & 0xf00) | texel];
        carry = sum & 0xff;
        u += du, v += dv, light += step;
    }
    return carry;
}

constexpr int kGrid = 16;
constexpr int kMaxLight = 0xeff;

// Rounds x * 2^(8 + k) to a whole number, the even one of two that are equally near: the sum has no
// bits for more.
inline std::int32_t ToFixed(float x, int k)
{
    const float magic = 3.0f * float(1 << (14 - k));
    return std::int32_t(std::bit_cast<std::uint32_t>(x + magic) -
                        std::bit_cast<std::uint32_t>(magic));
}

inline int ToLight(float light)
{
    return std::clamp(ToFixed(light * 15.0f, 0), 0, kMaxLight);
}

inline std::int32_t Sixteenth(std::uint32_t from, std::uint32_t to)
{
    return std::int32_t(to - from) >> 4;
}

inline int FirstStep(int start, int end, int n)
{
    const int d = end - start;
    const int step = ToFixed(float(d < 0 ? d + kGrid : d) * (1.0f / float(n)), -8);
    return start + (n - 1) * step > kMaxLight ? (kMaxLight - start) / (n - 1) : step;
}

struct Plane {
    float dx, dy, origin;
    float AtRow(int y) const { return float(y) * dy + origin; }
};

struct SpanFace {
    Plane u, v, q;
    float light_x, light, light_slope;
};

template <class Pixel, class Grid>
void DrawTexturedSpan(Pixel* row, int y, int x0, int x1, float q0, const SpanFace& face,
                      const TextureLevel<Pixel>& level, Grid& grid)
{
    if (x0 >= x1) return;
    const int w = level.log2_width, h = level.log2_height;
    const int inside = x0 % kGrid, distance = kGrid - inside;
    const float z0 = 1.0f / q0;
    const float u0 = z0 * (face.u.AtRow(y) + float(x0) * face.u.dx);
    const float v0 = z0 * (face.v.AtRow(y) + float(x0) * face.v.dx);
    const float linear = face.light + (float(x0) - face.light_x) * face.light_slope;

    int column = x0 / kGrid;
    const float q_line = q0 - float(inside) * face.q.dx;
    const float left = grid.At(column, q_line - float(y % kGrid) * face.q.dy,
                               q_line + float(kGrid - y % kGrid) * face.q.dy);
    const float x = float(++column * kGrid);
    float q = face.q.AtRow(y) + x * face.q.dx, z = 1.0f / q;
    float uq = face.u.AtRow(y) + x * face.u.dx, vq = face.v.AtRow(y) + x * face.v.dx;
    const float right = grid.At(column, q, q);

    Segment s;
    s.n = std::min(distance, x1 - x0);
    float linear_end = linear + float(s.n) * face.light_slope;
    int light_end = ToLight(right + linear_end);
    s.light = ToLight(left + (right - left) * float(inside) * (1.0f / kGrid) + linear);
    s.step = FirstStep(s.light, light_end, s.n);
    s.u = ToFixed(u0, w), s.v = ToFixed(v0, h);
    s.du = ToFixed((z * uq - u0) * (1.0f / float(distance)), w);
    s.dv = ToFixed((z * vq - v0) * (1.0f / float(distance)), h);
    std::int32_t u_end = ToFixed(z * uq, w), v_end = ToFixed(z * vq, h);

    std::uint32_t carry = y & 1 ? 0x80 : 0;
    for (;;) {
        q += face.q.dx * kGrid;
        z = 1.0f / q;
        carry = DrawSegment(row + x0, s, level, carry);
        x0 += s.n;
        if (x0 == x1) return;
        s.n = std::min(kGrid, x1 - x0);
        s.u = u_end, s.v = v_end, s.light = light_end;
        uq += face.u.dx * kGrid, vq += face.v.dx * kGrid, linear_end += face.light_slope * kGrid;
        u_end = ToFixed(z * uq, w), v_end = ToFixed(z * vq, h);
        light_end = ToLight(grid.At(++column, q, q) + linear_end);
        s.du = Sixteenth(s.u, u_end), s.dv = Sixteenth(s.v, v_end);
        s.step = Sixteenth(s.light, light_end + (light_end < s.light ? kGrid : 0));
    }
}

template <class Sample>  // float(int x, int y, float q)
class LightGrid {
public:
    LightGrid(int view_width, const Sample& sample)
        : cells_(view_width / kGrid + 2), sample_(sample)
    {
    }
    void BeginFace() { std::ranges::fill(cells_, Cell{}); }
    void BeginRow(int y) { y_ = y; }

    float At(int column, float q_top, float q_bottom)
    {
        Cell& c = cells_[column];
        const int x = column * kGrid, cell_row = y_ / kGrid, top = cell_row * kGrid;
        if (c.row != cell_row) {
            c.top = c.row == cell_row - 1 ? c.top + c.delta : sample_(x, top, q_top);
            c.delta = sample_(x, top + kGrid, q_bottom) - c.top;
            c.row = cell_row;
        }
        return c.top + float(y_ % kGrid) * (1.0f / kGrid) * c.delta;
    }

private:
    struct Cell {
        int row = -2;
        float top = 0, delta = 0;
    };
    std::vector<Cell> cells_;
    const Sample& sample_;
    int y_ = 0;
};

}  // namespace plain
