/*
 * Draws one triangle into a 5-6-5 frame, with a depth test and optional texture, blending and
 * dithering. FillTriangle sorts the corners from top to bottom, works out how each value changes
 * per pixel, and finds the span of pixels in each row. A row filler, chosen once per triangle for
 * its texture and blending, cuts the span at multiples of eight and divides for perspective only
 * at the cuts and the span's ends. Between these samples, texture places and colours are
 * interpolated in 16-bit lanes, whose wrap-around the code relies on.
 */
#include "platform/triangle_fill.h"

#include <algorithm>
#include <bit>
#include <cmath>
#include <cstring>
#include <utility>

#include "platform/lanes.h"

namespace platform {

namespace {

using Halves = std::uint64_t __attribute__((vector_size(16)));  // of lanes

// Must equal the number of lanes. As groups start at multiples of eight and the frame's width is
// one too, loading a whole group never leaves its row.
constexpr int kGroup = 8;
constexpr Lanes kPlaces = {0, 1, 2, 3, 4, 5, 6, 7};

Lanes Load(const std::uint16_t* from)
{
    Lanes lanes;
    std::memcpy(&lanes, from, sizeof lanes);
    return lanes;
}
void Store(std::uint16_t* to, Lanes lanes)
{
    std::memcpy(to, &lanes, sizeof lanes);
}
bool IsEmpty(Lanes mask)
{
    return (Halves(mask)[0] | Halves(mask)[1]) == 0;
}

// Makes a NaN the lower bound.
Values Clamp(Values x, Values least, Values most)
{
    x = x > least ? x : least;
    return x < most ? x : most;
}

// ---------------------------------------------------------------- what changes over a triangle

enum { kU, kV, kNearness, kNearnessByDepth };
enum { kBlue, kGreen, kRed, kAlpha };

struct Corner {
    float x, y;
    // u, v, 1 and 1 / z, each over the distance: these change evenly over the frame, which the
    // depth z itself doesn't.
    Values place;
    Values color;  // 0 to 255
};

Corner MakeCorner(const FillJob& job, const Vertex3D& vertex)
{
    // From here on, a greater depth is a nearer one.
    const float z = job.compare == kLess ? 1 - vertex.z : vertex.z;
    // Texture places count 1/256 texels: with 64 texels across, u = 0.5 becomes 0.5 x 16384 =
    // 8192, which is texel 32.
    const float across = job.texture ? float(256 << job.texture->log2_width) : 0;
    const float down = job.texture ? float(256 << job.texture->log2_height) : 0;
    // The depth is a divisor here and the nearness one in Row::At, so both need a lower bound
    // above zero.
    const Values clamped = Clamp(Values{vertex.rhw, z}, Values{1e-12f, 1e-6f}, Values{1e12f, 1});
    const float nearness = clamped[0];
    const auto part = [color = vertex.color](int shift) { return float(color >> shift & 255); };
    return {vertex.x, vertex.y,
            Values{vertex.u * across * nearness, vertex.v * down * nearness, nearness,
                   nearness / clamped[1]},
            Values{part(0), part(8), part(16), part(24)}};
}

struct Slope {
    Values dx, dy;
};

struct Slopes {
    Slopes(const Corner& a, const Corner& b, const Corner& c, float area)
        : place(Find(a, b, c, area, &Corner::place)), color(Find(a, b, c, area, &Corner::color))
    {
    }
    // Fits a plane through the values at the three corners. The area carries a sign, which cancels
    // out, so either winding works. Example: corners (0, 0), (4, 0), (0, 4) with values 0, 8, 0
    // have the area 16, so ab = 0.5 and ac = 0, which gives dx = 2 and dy = 0.
    static Slope Find(const Corner& a, const Corner& b, const Corner& c, float area,
                      Values Corner::*value)
    {
        const Values ab = (b.*value - a.*value) / area, ac = (c.*value - a.*value) / area;
        return {ab * (c.y - a.y) - ac * (b.y - a.y), ac * (b.x - a.x) - ab * (c.x - a.x)};
    }

    Slope place, color;
};

// At a pixel: the texel in 1/256, the depth in 1/65535.
struct Sample {
    Values place;  // u, v, -, depth
    Values color;
};

struct Row {
    int x;
    Values place, color;  // at x
    const Slopes& slopes;

    // Works one column out. The pixels between two such samples are interpolated.
    Sample At(int column) const
    {
        constexpr float kFar = 1 << 30;
        const float steps = float(column - x);
        const Values here = place + slopes.place.dx * steps;
        // The last quotient gives z back: at nearness 0.5 and z 0.25 the row holds 0.5 / 0.25 = 2,
        // and 0.5 / 2 = 0.25.
        const Values dividends = __builtin_shufflevector(here, here, kU, kV, kNearness, kNearness);
        const Values divisors =
            __builtin_shufflevector(here, here, kNearness, kNearness, kNearness, kNearnessByDepth);
        return {Clamp(dividends / divisors * Values{1, 1, 1, 65535}, Values{-kFar, -kFar, 0, 0},
                      Values{kFar, kFar, 1, 65535}),
                Clamp(color + slopes.color.dx * steps, Values{}, Values{} + 255)};
    }
};

// Eight pixels of a row, of which some belong to the triangle.
struct Group {
    Group(const Sample& from, const Sample& to, int first_place, int distance)
        : places(kPlaces - Spread(first_place)), start(from)
    {
        // The distance is 0 when only one pixel of the span falls into its last group; the zero in
        // front then makes the steps zero without a division.
        static constexpr float kInverses[kGroup + 1] = {0,       1,       1 / 2.f, 1 / 3.f, 1 / 4.f,
                                                        1 / 5.f, 1 / 6.f, 1 / 7.f, 1 / 8.f};
        place_step = (to.place - from.place) * kInverses[distance];
        color_step = (to.color - from.color) * kInverses[distance];
        // Carries the depth back to the group's first lane, so that Depths can count all eight
        // lanes from 0; what that gives before the span is masked out in FillRow.
        depth_start = from.place[3] - float(first_place) * place_step[3];
    }

    Lanes Depths() const
    {
        const Values first = Values{0, 1, 2, 3} * place_step[3] + depth_start;
        const auto left = __builtin_convertvector(first, Numbers);
        const auto right = __builtin_convertvector(first + 4 * place_step[3], Numbers);
        return __builtin_shufflevector(Lanes(left), Lanes(right), 0, 2, 4, 6, 8, 10, 12, 14);
    }

    Lanes places;  // from the triangle's first pixel on; those before it wrap to large numbers
    Sample start;
    Values place_step, color_step;
    float depth_start;
};

// ---------------------------------------------------------------- colours

struct Channels {  // 0 to 255
    Lanes red, green, blue;
};

// Leaves each channel on a scale of 256 with its missing low bits zero: white, 0xffff, becomes
// 248, 252, 248.
Channels Split(Lanes colors)
{
    return {colors >> 8 & 0xf8, colors >> 3 & 0xfc, colors << 3 & 0xf8};
}

// Dithering adds this to green x 256, of which a pixel keeps nothing below 1024.
constexpr Lanes kDither[4] = {{0, 512, 128, 640, 0, 512, 128, 640},
                              {768, 256, 896, 384, 768, 256, 896, 384},
                              {192, 704, 64, 576, 192, 704, 64, 576},
                              {960, 448, 832, 320, 960, 448, 832, 320}};

// Makes 5-6-5 pixels from channels x 256.
Lanes Join(const Channels& color, Lanes dither)
{
    // Red and blue keep five bits, so their step is 2048, twice that of green, and needs twice the
    // dither. Nothing overflows a lane: red and blue reach at most 248 x 256 + 2 x 960 = 65408,
    // and green 252 x 256 + 960 = 65472.
    const Lanes red = color.red + 2 * dither, green = color.green + dither;
    const Lanes blue = color.blue + 2 * dither;
    return (red & 0xf800) | (green >> 5 & 0x7e0) | blue >> 11;
}

struct Texels {
    Lanes at, right, below, diagonal;
};

[[gnu::always_inline]] inline Texels ReadTexels(const Texture3D& texture, Lanes u, Lanes v)
{
    // The masks repeat the texture in both directions. With sides of at most 256 texels the index
    // reaches 65535 and still fits a lane.
    const Lanes column = u >> 8 & Spread((1 << texture.log2_width) - 1);
    const Lanes row = v >> 8 & Spread((1 << texture.log2_height) - 1);
    const Lanes index = row << texture.log2_width | column;
    const auto pair = [&](int i) {
        const auto read = [&](std::size_t at) {
            return std::bit_cast<std::uint64_t>(texture.texels[at]);
        };
        return Lanes(Halves{read(index[i]), read(index[i + 4])});
    };
    // Each pair has the blocks of two pixels. They are turned into lanes, one for each pixel.
    const Lanes a = pair(0), b = pair(1), c = pair(2), d = pair(3);
    const auto lower = [](Lanes p, Lanes q) {
        return __builtin_shufflevector(p, q, 0, 8, 1, 9, 2, 10, 3, 11);
    };
    const auto upper = [](Lanes p, Lanes q) {
        return __builtin_shufflevector(p, q, 4, 12, 5, 13, 6, 14, 7, 15);
    };
    // Interleaving twice gathers like texels. The vector ac starts with the texels of pixels 0 and
    // 2, bd with those of 1 and 3, so first holds the texels of pixels 0 to 3 and then their right
    // neighbours; second holds those below and the diagonal ones.
    const Lanes ac = lower(a, c), bd = lower(b, d), ac4 = upper(a, c), bd4 = upper(b, d);
    const Lanes first = lower(ac, bd), second = upper(ac, bd);
    const Lanes first4 = lower(ac4, bd4), second4 = upper(ac4, bd4);
    const auto left_half = [](Lanes p, Lanes q) {
        return __builtin_shufflevector(p, q, 0, 1, 2, 3, 8, 9, 10, 11);
    };
    const auto right_half = [](Lanes p, Lanes q) {
        return __builtin_shufflevector(p, q, 4, 5, 6, 7, 12, 13, 14, 15);
    };
    return {left_half(first, first4), right_half(first, first4), left_half(second, second4),
            right_half(second, second4)};
}

struct TexturePart {
    Channels color;
    Lanes is_there;  // a mask
};

template <bool filters, bool has_gaps>
[[gnu::always_inline]] inline TexturePart ReadTexture(const Texture3D& texture, Lanes u, Lanes v)
{
    if constexpr (!filters) {
        const Lanes texel = ReadTexels(texture, u, v).at;
        return {Split(texel), Lanes((texel & kOpaque) != 0)};
    } else {
        constexpr std::uint16_t kHalfTexel = 128, kSteps = 32, kFraction = kSteps - 1;
        // Texel middles lie at half texels, so the shift makes them the points of full weight. For
        // u = 320, which is texel 1.25, it leaves 192: column 0, right = 24, left = 8, thus three
        // quarters from texel 1.
        u -= kHalfTexel;
        v -= kHalfTexel;
        const Texels texels = ReadTexels(texture, u, v);
        const Lanes right = u >> 3 & kFraction, below = v >> 3 & kFraction;
        const Lanes left = kSteps - right, above = kSteps - below;
        const Lanes weights[4] = {left * above, right * above, left * below, right * below};
        const auto mix = [&](int shift, std::uint16_t mask) {
            return (texels.at >> shift & mask) * weights[0] +
                   (texels.right >> shift & mask) * weights[1] +
                   (texels.below >> shift & mask) * weights[2] +
                   (texels.diagonal >> shift & mask) * weights[3];
        };
        // The weights add up to 1024. So 31 becomes 31744 >> 7 = 248 and 63 becomes 64512 >> 8 =
        // 252, as from Split, and no sum exceeds 16 bits.
        TexturePart part{{mix(11, 31) >> 7, mix(5, 63) >> 8, mix(0, 31) >> 7}, {}};
        if constexpr (has_gaps) part.is_there = Lanes(mix(5, 1) >= kSteps * kSteps / 2);
        return part;
    }
}

// ---------------------------------------------------------------- rows

// Returns a part of `start` that grows by its `step` from place to place.
template <int part>
Lanes Interpolate(Numbers start, Numbers step, Lanes places)
{
    // The sum wraps at 65536, and a falling value depends on that: 1000 with a step of -8 gives
    // 1000 + 3 x 65528, which wraps to 976 at place 3. Texture places wrap after 256 texels, a
    // whole number of repeats for sides that are powers of two up to 256.
    return Spread<part>(start) + places * Spread<part>(step);
}

template <bool textured, bool filters, bool has_gaps, bool blends>
void FillGroup(const FillJob& job, const Group& group, Lanes shown, Lanes dither,
               std::uint16_t* pixels, std::uint16_t* depths, Lanes new_depths)
{
    const Lanes before = Load(pixels);
    const Numbers light = __builtin_convertvector(group.start.color * 128, Numbers);
    const Numbers step = __builtin_convertvector(group.color_step * 128, Numbers);
    Channels color{Interpolate<kRed>(light, step, group.places) >> 7,
                   Interpolate<kGreen>(light, step, group.places) >> 7,
                   Interpolate<kBlue>(light, step, group.places) >> 7};
    if constexpr (textured) {
        const Numbers texel = __builtin_convertvector(group.start.place, Numbers);
        const Numbers texel_step = __builtin_convertvector(group.place_step, Numbers);
        const auto [painted, is_there] = ReadTexture<filters, has_gaps>(
            *job.texture, Interpolate<kU>(texel, texel_step, group.places),
            Interpolate<kV>(texel, texel_step, group.places));
        if constexpr (has_gaps) shown &= is_there;
        color = {painted.red * (color.red + 1), painted.green * (color.green + 1),
                 painted.blue * (color.blue + 1)};
    } else {
        // Clears the bits that a pixel drops, so that dithering changes no plain colour.
        color = {color.red << 8 & 0xf800, color.green << 8 & 0xfc00, color.blue << 8 & 0xf800};
    }
    if constexpr (blends) {
        const Lanes opacity = Interpolate<kAlpha>(light, step, group.places) >> 7;
        // Stretches the range so that full opacity leaves nothing of the pixel beneath: 127 stays
        // 127, 128 becomes 129, 255 becomes 256.
        const Lanes part = opacity + (opacity >> 7), rest = 256 - part;  // 0 to 256
        const Channels under = Split(before);
        color = {(color.red >> 8) * part + under.red * rest,
                 (color.green >> 8) * part + under.green * rest,
                 (color.blue >> 8) * part + under.blue * rest};
    }
    const Lanes after = Join(color, dither);
    // Whole groups are written back, the hidden pixels with their old values, so two threads must
    // not draw into the same group at once.
    Store(pixels, (after & shown) | (before & ~shown));
    if (job.writes_depth) Store(depths, (new_depths & shown) | (Load(depths) & ~shown));
}

template <bool textured, bool filters, bool has_gaps, bool blends>
void FillRow(const FillJob& job, const Row& row, int y, int first, int end)
{
    std::uint16_t* pixels = job.frame.pixels + std::ptrdiff_t(y) * (job.frame.pitch / 2);
    std::uint16_t* depths = job.depths + std::ptrdiff_t(y) * job.frame.width;
    const Lanes dither = job.dithers ? kDither[y & 3] : Lanes{};
    // For kLess, the depths in memory grow with the distance.
    const Lanes flip = Spread(job.compare == kLess ? 0xffff : 0);
    const Lanes always = Spread(job.compare == kAlways ? 0xffff : 0);
    Sample from = row.At(first);
    for (int x = first; x < end;) {
        // A span from 13 up to 30 gives the groups at 8, 16 and 24, with samples at 13, 16, 24 and
        // 29.
        const int start = x & -kGroup, next = std::min(start + kGroup, end);
        const int sampled = std::min(next, end - 1);  // never outside of the triangle
        const Sample to = row.At(sampled);
        const Group group(from, to, x - start, sampled - x);
        const Lanes new_depths = group.Depths();
        // Unless the job always draws, a pixel must be strictly nearer than the stored one. The
        // places cut off both ends: in a group that starts at lane 5, lanes 5 to 7 have places 0
        // to 2, below next - x = 3, while lanes 0 to 4 have wrapped.
        const Lanes shown = (Lanes(new_depths > (Load(depths + start) ^ flip)) | always) &
                            Lanes(group.places < Spread(next - x));
        if (!IsEmpty(shown))
            FillGroup<textured, filters, has_gaps, blends>(
                job, group, shown, dither, pixels + start, depths + start, new_depths ^ flip);
        x = next;
        from = to;
    }
}

using RowFiller = void (*)(const FillJob&, const Row&, int, int, int);

enum { kTextured = 1, kFilters = 2, kHasGaps = 4, kBlends = 8 };

template <int... kinds>
constexpr auto MakeRowFillers(std::integer_sequence<int, kinds...>)
{
    return std::array<RowFiller, sizeof...(kinds)>{
        FillRow<(kinds & kTextured) != 0, (kinds & kFilters) != 0, (kinds & kHasGaps) != 0,
                (kinds & kBlends) != 0>...};
}

RowFiller ChooseRowFiller(const FillJob& job)
{
    static constexpr auto kFillers = MakeRowFillers(std::make_integer_sequence<int, 16>());
    int kind = job.blends ? kBlends : 0;
    // Filtering and gaps count only with a texture, so the untextured fillers with those bits are
    // never chosen.
    if (job.texture)
        kind |= kTextured | (job.filters ? kFilters : 0) | (job.texture->has_gaps ? kHasGaps : 0);
    return kFillers[std::size_t(kind)];
}

// ---------------------------------------------------------------- triangles

// Returns the first pixel that does not lie before the place.
int ToPixel(float place, int size)
{
    // Clamping first keeps the conversion in range. As both ends of a span round up, a place of
    // 5.3 ends one triangle before pixel 6 and starts its neighbour there.
    return int(std::ceil(std::clamp(place, 0.f, float(size))));
}

// Is always built from the upper corner to the lower one, so two triangles with a common edge
// compute exactly the same x for a row.
struct Edge {
    Edge(const Corner& upper, const Corner& lower)
        : x(upper.x), y(upper.y), slope((lower.x - upper.x) / (lower.y - upper.y))
    {
    }
    float At(int row) const { return x + (float(row) - y) * slope; }

    float x, y, slope;
};

bool IsNearFrame(const Vertex3D& vertex)  // false also for a NaN
{
    constexpr float kFar = 32768;
    return std::abs(vertex.x) < kFar && std::abs(vertex.y) < kFar;
}

}  // namespace

void FillTriangle(const FillJob& job, const Vertex3D& va, const Vertex3D& vb, const Vertex3D& vc)
{
    if (!IsNearFrame(va) || !IsNearFrame(vb) || !IsNearFrame(vc)) return;
    Corner a = MakeCorner(job, va), b = MakeCorner(job, vb), c = MakeCorner(job, vc);
    if (b.y < a.y) std::swap(a, b);
    if (c.y < b.y) std::swap(b, c);
    if (b.y < a.y) std::swap(a, b);
    const int first = ToPixel(a.y, job.frame.height), end = ToPixel(c.y, job.frame.height);
    const float area = (b.x - a.x) * (c.y - a.y) - (c.x - a.x) * (b.y - a.y);
    if (first >= end || area == 0) return;

    const Slopes slopes(a, b, c, area);
    const RowFiller fill = ChooseRowFiller(job);
    const Edge whole(a, c), upper(a, b), lower(b, c);
    // Above this row the bent side runs from a to b, from it on from b to c. With a.y = b.y it
    // equals first, and with b.y = c.y it equals end, so a flat edge, whose slope divides by zero,
    // is never evaluated.
    const int middle = ToPixel(b.y, job.frame.height);
    for (int y = first; y < end; ++y) {
        const float x = whole.At(y), bent = (y < middle ? upper : lower).At(y);
        const int left = ToPixel(std::min(x, bent), job.frame.width);
        const int right = ToPixel(std::max(x, bent), job.frame.width);
        if (left >= right) continue;
        const float down = float(y) - a.y, across = float(left) - a.x;
        fill(job,
             {left, a.place + slopes.place.dx * across + slopes.place.dy * down,
              a.color + slopes.color.dx * across + slopes.color.dy * down, slopes},
             y, left, right);
    }
}

}  // namespace platform
