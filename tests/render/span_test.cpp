// The renderer's spans: cases worked out by hand, and random ones against the plain spans.
#include <gtest/gtest.h>
#include <numeric>
#include <random>
#include <tuple>

#include "render/span/light_grid.h"
#include "support/plain_spans.h"

namespace {

constexpr int kWidth = 320;
// Fits into a byte, so it is the same for both pixel sizes. It fills the rows beforehand and shows
// whether anything was written outside a span.
constexpr std::uint16_t kGuard = 0xa5;

// Pixels that tell the shade and the texel that they were made of.
template <class Pixel>
const std::vector<Pixel>& GetTellingColors()
{
    // There are 16 shades of 256 texels each. A two-byte pixel is its own index, shade * 256 +
    // texel; a single byte has room only for the shade and the texel's low four bits. The table is
    // static because the texture levels are given a bare pointer to it.
    static const std::vector<Pixel> colors = [] {
        std::vector<Pixel> made(4096);
        for (int i = 0; i < 4096; ++i)
            made[std::size_t(i)] = Pixel(sizeof(Pixel) == 1 ? (i >> 8) * 16 + (i & 15) : i);
        return made;
    }();
    return colors;
}
template <class Pixel>
Pixel Tell(int shade, int texel)
{
    return GetTellingColors<Pixel>()[std::size_t(shade * 256 + (texel & 255))];
}

// One segment and what must come of it. Coordinates and light have 8 bits of fraction. The texels
// are positions in the whole texture, row * width + column, and so may be far above 255.
struct SegmentCase {
    int width, height, pixels;
    int u, u_step, v, v_step, light, light_step;
    // What the dither hands from pixel to pixel: light plus carry gives the shade in its upper
    // bits and the next carry in its low byte. With light 0x355 and carry 0x80 the sum is 0x3d5,
    // so shade 3 and carry 0xd5; the next sum is 0x42a, so shade 4 and carry 0x2a.
    std::uint32_t carry;
    std::vector<int> texels, shades;
    std::uint32_t carry_after;
};

template <class Pixel>
std::uint32_t DrawPlain(Pixel* row, int x, const SegmentCase& c,
                        const std::vector<std::uint8_t>& texels)
{
    const plain::TextureLevel<Pixel> level(texels.data(), GetTellingColors<Pixel>().data(),
                                           unsigned(c.width), unsigned(c.height));
    return plain::DrawSegment(
        row + x, {c.pixels, c.u, c.v, c.u_step, c.v_step, c.light, c.light_step}, level, c.carry);
}

template <class Pixel>
std::uint32_t DrawFast(Pixel* row, int x, const SegmentCase& c,
                       const std::vector<std::uint8_t>& texels)
{
    const TextureLevel<Pixel> level(texels.data(), GetTellingColors<Pixel>().data(), c.width,
                                    c.height);
    const Segment segment{c.pixels, {c.u, c.v}, {c.u_step, c.v_step}, c.light, c.light_step};
    // A level that wraps each side by itself is drawn in two steps by way of the lanes, which are
    // addressed by the column in the row. That is why DrawPrepared gets the start of the row, and
    // DrawSegment the first pixel.
    if (level.wraps_each_side) {
        SpanLanes lanes(kWidth);
        PrepareSegment(lanes, x, segment, level, c.carry);
        DrawPrepared(row, x, x + c.pixels, lanes, level);
    } else {
        DrawSegment(row + x, segment, level, c.carry);
    }
    // Here the carry is worked out apart from the drawing, whereas the plain DrawSegment returns
    // it. Both have to match carry_after.
    return CarryDither(segment, c.carry);
}

template <class Pixel, class Draw>
void CheckSegment(const SegmentCase& c, const Draw& draw)
{
    SCOPED_TRACE(testing::Message() << c.width << "x" << c.height << ", u " << c.u << ", light "
                                    << c.light << ", " << sizeof(Pixel) << " bytes");
    // A texel has one byte, too little for a position. One pass stores the low byte of each
    // position and the other the next byte, so that a wrong row is noticed as well as a wrong
    // column.
    for (int shift : {0, 8})
        for (int x : {6, 7}) {
            std::vector<std::uint8_t> texels(std::size_t(c.width * c.height));
            for (std::size_t i = 0; i < texels.size(); ++i) texels[i] = std::uint8_t(i >> shift);
            std::vector<Pixel> row(kWidth, Pixel(kGuard)), expected = row;
            for (int k = 0; k < c.pixels; ++k)
                expected[std::size_t(x + k)] =
                    Tell<Pixel>(c.shades[std::size_t(k)], c.texels[std::size_t(k)] >> shift);
            EXPECT_EQ(draw(row.data(), x, c, texels), c.carry_after);
            EXPECT_EQ(row, expected);
        }
}

std::vector<int> Count(int first, int count)
{
    std::vector<int> numbers(std::size_t(count), 0);
    std::iota(numbers.begin(), numbers.end(), first);
    return numbers;
}
// Joins the lists, the second after the first; it does not add their numbers.
std::vector<int> operator+(std::vector<int> a, const std::vector<int>& b)
{
    a.insert(a.end(), b.begin(), b.end());
    return a;
}

TEST(Segments, HaveTheirTexelsAndShades)
{
    // For a light that falls from 0xf0 by 0x10 a pixel. The 16 lights add up to 0x780, so seven
    // pixels get shade 1, and 0x80 is carried on.
    const std::vector<int> fall = {0, 1, 1, 1, 1, 0, 1, 0, 1, 0, 0, 1, 0, 0, 0, 0};
    // clang-format off
    const std::vector<SegmentCase> cases = {
        // Above, how n pixels are drawn; below, their texels and shades, and the carry after them.
        //  sides,  n,       u,    step,        v,     step, light,  step,  carry
        // Each side wraps by itself, backwards too; a small texture tiles like a large one.
        {  8,   8,  5,   0x7c0,    0x80,    0x700,    0x100, 0x380,     0,    0,
         {63, 0, 8, 17, 25}, {3, 4, 3, 4, 3}, 0x80},
        {  4,   2,  5,   0x3c0,    0x80,    0x100,    0x100, 0x380,     0,    0,
         {7, 0, 4, 1, 5}, {3, 4, 3, 4, 3}, 0x80},
        {256,   8,  4,  0xfe80,   0x100,    0x680,    0x100, 0x540,     0,    0,
         {1790, 2047, 0, 257}, {5, 5, 5, 6}, 0},
        {  8, 256,  4,   0x680,   0x100,   0xfe80,    0x100, 0x540,     0, 0x80,
         {2038, 2047, 0, 9}, {5, 6, 5, 5}, 0x80},
        { 64, 128,  5,    0x40,   -0x80,     0x80,   -0x100, 0x300, -0x40,    0,
         {0, 8191, 8127, 8062, 7998}, {3, 2, 3, 2, 2}, 0x80},
        { 32,   8,  4,    0x80,  -0x100,     0x80,    -0x81,     0,     0,    0,
         {0, 255, 254, 221}, {0, 0, 0, 0}, 0},
        { 64,  16,  5,   0xa80,   -0xc0,    0x340,     0x4d,     0,     0,    0,
         {202, 201, 201, 264, 263}, {0, 0, 0, 0, 0}, 0},
        {256, 256,  3, 0x3e800, 0x12c00, -0x3e800, -0x12c00, 0x800,     0, 0x7f,
         {6376, 60436, 49216}, {8, 8, 8}, 0x7f},
        // u keeps 8 bits of a fraction, v and its step 7.
        { 64,  16,  6,  0x3e80,    0xc0,    0xec1,     0x81, 0xa80,  0x10, 0x40,
         {958, 1023, 960, 0, 1, 66}, {10, 11, 10, 11, 11, 11}, 0x30},
        { 32,  32,  5,    0xff,       1,    0x104,       -1, 0x200,     0, 0xff,
         {32, 33, 33, 1, 1}, {2, 2, 2, 2, 2}, 0xff},
        { 32,   8, 16,    0xf1,       1,     0xf1,        1,     0,     0,    0,
         std::vector<int>(15, 0) + std::vector<int>{1}, std::vector<int>(16, 0), 0},
        // The dither works from the brightest shade down to none, and goes on in the next segment.
        {128,  64, 16,  0x7800,   0x100,   0x3f00,     0x10, 0xeff, -0xef,    0,
         Count(8184, 8) + Count(8064, 8),
         {14, 15, 13, 12, 11, 10, 10, 8, 8, 6, 6, 5, 4, 2, 2, 1}, 0xe8},
        { 16,  16, 16,       0,   0x100,        0,        0,  0xf0, -0x10,    0,
         Count(0, 16), fall, 0x80},
        { 64,  64, 16,       0,       0,        0,        0, 0xeff,     0,    0,
         std::vector<int>(16, 0), std::vector<int>{14} + std::vector<int>(15, 15), 0xf0},
        { 32,  64,  5,       0,   0x100,        0,        0, 0x355,     0, 0x80,
         Count(0, 5), {3, 4, 3, 3, 4}, 0x29},
        { 32,  64, 16,   0x500,   0x100,        0,        0, 0x355,     0, 0x29,
         Count(5, 16), {3, 3, 4, 3, 3, 4, 3, 3, 4, 3, 3, 4, 3, 3, 4, 3}, 0x79},
        { 64,  64,  0,      77,      77,       77,       77, 0x777,     7, 0x55,
         {}, {}, 0x55},
        // A row of a larger texture goes on in the next row.
        {512,  16,  4, 0x1ff80,    0x80,    0x300,        0, 0x5c0,     0,    0,
         {2047, 2048, 2048, 2049}, {5, 6, 6, 6}, 0},
        {256,  16,  4, 0x1ff80,    0x80,    0x300,        0, 0x5c0,     0,    0,
         {1023, 768, 768, 769}, {5, 6, 6, 6}, 0},
        { 32, 512,  4,      -1,       0,    0x1ff,        1, 0x100,  0x40, 0xc0,
         {31, 63, 63, 63}, {1, 2, 1, 2}, 0x40},
        { 32, 256,  4,      -1,       0,    0x1ff,        1, 0x100,  0x40, 0xc0,
         {63, 63, 63, 63}, {1, 2, 1, 2}, 0x40},
    };
    // clang-format on
    for (const SegmentCase& c : cases) {
        // The plain spans have to pass the same cases, since the random comparison further down
        // takes them as its measure.
        CheckSegment<std::uint8_t>(c, DrawPlain<std::uint8_t>);
        CheckSegment<std::uint8_t>(c, DrawFast<std::uint8_t>);
        CheckSegment<std::uint16_t>(c, DrawPlain<std::uint16_t>);
        CheckSegment<std::uint16_t>(c, DrawFast<std::uint16_t>);
    }
}

TEST(LightSteps, RoundAsTheyShould)
{
    // A falling light does not mirror a rising one: from 0x800, 10 up over five pixels gives a
    // step of 2, but 10 down gives 1 rather than -2.
    struct {
        int start, end, pixels, step;
    } first[] = {
        {0x800, 0x810, 10, 2},     {0x800, 0x7f0, 16, 0},
        {0x800, 0x7e0, 5, -3},     {0x800, 0x800 - 17, 2, 0},
        {0x800, 0x800 - 10, 5, 1}, {0x800, 0x800 + 10, 5, 2},
        {0x800, 0x800 + 24, 7, 3}, {0x800, 0x800 - 1, 10, 2},
        {0xeff, 0, 13, -294},      {0xeff, 0xeff - 3579, 14, -255},
        {0, 0xeff, 15, 256},       {0xeff, 0xefe, 10, 0},  // 2 would lead past the brightest
    };
    for (const auto& c : first)
        EXPECT_EQ(FindFirstLightStep(c.start, c.end, c.pixels), c.step) << c.start << " " << c.end;
    // Steps for a whole stretch of 16 pixels. A rise is divided by 16 and rounded down, so 31
    // gives 1. A fall is first made smaller by 16, so -16 still gives 0, and -17 gives -1.
    for (const auto& [change, step] : std::vector<std::pair<int, int>>{
             {32, 2}, {31, 1}, {16, 1}, {15, 0}, {-1, 0}, {-16, 0}, {-17, -1}, {-33, -2}})
        EXPECT_EQ(FindLightStep(0x800, 0x800 + change), step) << change;
    // Light 1 would be 0xf00, as .5 is 0x780, but it stops at 0xeff. Even with the largest carry,
    // 0xff, that makes 0xffe and so shade 15, the last one in the table.
    for (const auto& [light, shade] :
         std::vector<std::pair<float, int>>{{1.0f, 0xeff}, {7.0f, 0xeff}, {.5f, 0x780}, {-.1f, 0}})
        EXPECT_EQ(ToShade(light), shade);
}

// The three values of each part belong to u, v and q, where u and v are already multiplied by q,
// which is 1 / depth. Here q is .5 everywhere, so there is no perspective.
constexpr FacePlanes kLevelFace{{1 / 128.f, 0, 0}, {0, 1 / 128.f, 0}, {0, 0, .5f}};

// Neighbouring rows start their dither differently: the same span begins with shade 7 in row 2 and
// with 8 in row 3. In the brightest case, row 2 begins with 14, so nothing is carried into it; a
// carry of 1 would already lift 0xeff to 0xf00, which is shade 15.
TEST(Spans, LightUpEvenlyBetweenTheirCuts)
{
    const FacePlanes slanted{{1 / 32.f, 1 / 128.f, 1 / 64.f}, {}, {.25f, .125f, .5f}};
    struct {
        const FacePlanes* face;
        int y, x, end;
        float light, slope;
        std::vector<int> shades;
    } cases[] = {
        {&kLevelFace, 2, 35, 40, .5f, 1 / 64.f, {7, 8, 8, 8, 8}},
        {&kLevelFace, 3, 35, 40, .5f, 1 / 64.f, {8, 7, 8, 8, 9}},
        {&kLevelFace, 2, 47, 49, .5f, 1 / 64.f, {7, 8}},
        // The brightest light, which never goes round to none.
        {&kLevelFace, 2, 35, 40, 1, -1 / 4096.f, {14, 15, 15, 15, 15}},
        {&kLevelFace, 3, 35, 40, 1, -1 / 4096.f, {15, 15, 15, 15, 15}},
        {&slanted, 2, 5, 40, .5f, 1 / 64.f, {7,  8,  8,  8,  8,  9,  9,  9,  9,  10, 10, 10,
                                             10, 11, 11, 11, 11, 11, 12, 12, 12, 13, 12, 13,
                                             13, 14, 13, 14, 14, 14, 14, 14, 14, 15, 14}},
        {&slanted, 3, 5, 40, .5f, 1 / 64.f, {8,  7,  8,  8,  9,  9,  8,  10, 9,  10, 9,  10,
                                             11, 10, 11, 11, 11, 12, 12, 12, 12, 12, 13, 13,
                                             13, 13, 14, 14, 13, 14, 15, 14, 14, 14, 14}},
    };
    const std::vector<std::uint8_t> texels(64 * 64);
    const TextureLevel<std::uint16_t> level(texels.data(), GetTellingColors<std::uint16_t>().data(),
                                            64, 64);
    SpanLanes lanes(kWidth);
    NoLightGrid no_lamps;
    for (const auto& c : cases) {
        std::vector<std::uint16_t> row(kWidth, kGuard), expected = row;
        // The texels are all 0, so a pixel is its shade times 256.
        for (int x = c.x; x < c.end; ++x)
            expected[std::size_t(x)] = std::uint16_t(c.shades[std::size_t(x - c.x)] << 8);
        // The light is given as its value at one column, here the span's first, and its slope per
        // column.
        DrawTexturedSpan(row.data(), c.y, c.x, c.end, *c.face, {float(c.x), c.light, c.slope},
                         level, no_lamps, lanes);
        EXPECT_EQ(row, expected) << c.y << ": " << c.x << " to " << c.end;
    }
}

TEST(Spans, FollowTheTextureInPerspective)
{
    // At column 16, u is (.25 + 16 / 32) / (.5 + 16 / 64) = 1, a whole texture width of 64 texels,
    // or 16384 with 8 bits of fraction.
    const FacePlanes slanted{{1 / 32.f, 1 / 128.f, 1 / 64.f}, {}, {.25f, .125f, .5f}};
    // The perspective is exact only at the cuts, every 16 columns, and u and v go in even steps
    // between them. The first stretch has 11 pixels: (16384 - 11513) / 11 = 442.8, rounded to 443.
    // The last one aims at column 48 although the span ends at 40: u is 22937 there, and 2457 / 16
    // is cut to 153.
    struct {
        int x, end, u, u_step, v, v_step;
    } segments[] = {{5, 16, 11513, 443, 4650, 74},
                    {16, 32, 16384, 256, 5461, 42},
                    {32, 40, 20480, 153, 6144, 25}};
    std::vector<std::uint8_t> texels(64 * 64);
    SpanLanes lanes(kWidth);
    NoLightGrid no_lamps;
    for (int shift : {0, 8}) {
        for (std::size_t i = 0; i < texels.size(); ++i) texels[i] = std::uint8_t(i >> shift);
        const TextureLevel<std::uint16_t> level(texels.data(),
                                                GetTellingColors<std::uint16_t>().data(), 64, 64);
        std::vector<std::uint16_t> row(kWidth);
        // With light 0 and no slope, every shade is 0 and the pixel is the bare texel.
        DrawTexturedSpan(row.data(), 0, 5, 40, slanted, {5, 0, 0}, level, no_lamps, lanes);
        for (const auto& s : segments)
            for (int x = s.x; x < s.end; ++x) {
                const int u = s.u + (x - s.x) * s.u_step;
                // In a texture of this size, v and its step lose their lowest bit, so the step 25
                // counts as 24.
                const int v = (s.v & ~1) + (x - s.x) * (s.v_step & ~1);
                const int texel = (v >> 8 & 63) * 64 + (u >> 8 & 63);
                EXPECT_EQ(row[std::size_t(x)], texel >> shift & 255) << x;
            }
    }
}

using Samples = std::vector<std::tuple<int, int, float>>;

TEST(LightGrid, TakesASampleOnlyWhereItKnowsNone)
{
    // In the first column q is taken at the sample's own row: .5 + 32 / 256 + 16 / 1024 = .640625.
    // The columns after it take q at the row being drawn: for column 48 in row 14, .5 + 48 / 256 +
    // 14 / 1024 = .701171875, the same for both of their samples.
    const FacePlanes face{{0, 0, 1 / 256.f}, {0, 0, 1 / 1024.f}, {0, 0, .5f}};
    Samples taken;
    const auto sample = [&taken](int x, int y, float q) {
        taken.emplace_back(x, y, q);
        return 0.f;
    };
    LightColumns columns(kWidth);
    // Empties the list first, so that each call returns only the samples that it caused itself.
    const auto cover = [&](auto& grid, int y, int x, int end) {
        taken.clear();
        grid.BeginRow(y);
        grid.Cover(face, x, end);
        return taken;
    };
    for (int number = 0; number < 300; ++number) {  // no face ever takes another one's light
        // Each grid stands for a new face but works on the same columns as the ones before it. It
        // still has to ask for all four corners, whatever they left there.
        LightGrid grid(columns, sample);
        EXPECT_EQ(
            cover(grid, 14, 35, 40),
            (Samples{
                {32, 0, .625f}, {32, 16, .640625f}, {48, 0, .701171875f}, {48, 16, .701171875f}}));
        // Row 15 lies between the same samples as row 14. Row 16 moves on to the next 16 rows,
        // keeps the samples at 16 and needs only those at 32.
        EXPECT_EQ(cover(grid, 15, 35, 40), Samples{});
        EXPECT_EQ(cover(grid, 16, 35, 40), (Samples{{32, 32, .65625f}, {48, 32, .703125f}}));
        EXPECT_EQ(cover(grid, 17, 35, 60).size(), 2u);  // one more column
        EXPECT_EQ(cover(grid, 48, 35, 40).size(), 4u);
        EXPECT_EQ(cover(grid, 49, 300, 320).size(), 6u);  // the view's right edge
        // The samples from row 48 are still known, though another part of the view was covered in
        // between.
        EXPECT_EQ(cover(grid, 50, 35, 40), Samples{});
    }
}

// Compares random spans of random faces. Within some spans 1 / depth falls below 0.
template <class Pixel>
void CompareRandomSpans()
{
    std::minstd_rand random(5);
    const auto number = [&random](float low, float high) {
        return std::uniform_real_distribution<float>(low, high)(random);
    };
    // Depends on the place and on q, so a sample taken at the wrong depth shows up too.
    const auto sample = [](int x, int y, float q) {
        return float((x * 7 + y * 13) % 64) / 100 + std::clamp(q, 0.f, 1.f) / 8;
    };
    std::vector<std::uint8_t> texels(512 * 64);
    for (auto& texel : texels) texel = std::uint8_t(random() >> 8);
    std::vector<Pixel> colors(4096);
    for (auto& color : colors) color = Pixel(random() >> 8);
    LightColumns columns(kWidth);
    SpanLanes lanes(kWidth);

    for (int i = 0; i < 1500; ++i) {
        // Widths go up to 512 and heights up to 64, which the texel buffer just holds. A width of
        // 512 does not wrap by itself, so both ways of drawing take part.
        const int width = 1 << random() % 10, height = 1 << random() % 7;
        const float size = std::pow(10.f, number(-3, 3));
        const FacePlanes face{{number(-1, 1) * size, number(-1, 1) * size, number(-1, 1) / 300},
                              {number(-1, 1) * size, number(-1, 1) * size, number(-1, 1) / 300},
                              {number(-9, 9) * size, number(-9, 9) * size, number(0, 1)}};
        const TextureLevel<Pixel> level(texels.data(), colors.data(), width, height);
        const plain::TextureLevel<Pixel> plain_level(texels.data(), colors.data(), unsigned(width),
                                                     unsigned(height));
        LightGrid grid(columns, sample);
        plain::LightGrid plain_grid(kWidth, sample);
        plain_grid.BeginFace();
        // The rows follow one another, so that both grids have to carry samples over from one row
        // to the next.
        for (int y = int(random() % 200), rows = 40; rows > 0; --rows, ++y) {
            int x = int(random() % kWidth);
            // At least one pixel, and never past the row's end: from column 319 the end can only
            // be 320.
            const int end = x + 1 + int(random() % unsigned(kWidth - x));
            // The light may be below 0 or above 1, and may cross either limit within a span.
            const SpanLight light{number(0, kWidth), number(-.2f, 1.2f), number(-1, 1) / 200};
            const auto plane = [&face](int part) {
                return plain::Plane{face.dx[part], face.dy[part], face.origin[part]};
            };
            const plain::SpanFace plain_face{plane(kU), plane(kV),   plane(kQ),
                                             light.x,   light.value, light.slope};
            std::vector<Pixel> row(kWidth, Pixel(kGuard)), expected = row;
            grid.BeginRow(y);
            DrawTexturedSpan(row.data(), y, x, end, face, light, level, grid, lanes);
            plain_grid.BeginRow(y);
            // The plain version is handed q at the span's first pixel; the other one works it out
            // from the face.
            plain::DrawTexturedSpan(expected.data(), y, x, end, face.At(x, y)[kQ], plain_face,
                                    plain_level, plain_grid);
            ASSERT_EQ(row, expected) << "face " << i << ", " << width << "x" << height << ", row "
                                     << y << ", " << x << " to " << end;
        }
    }
}

TEST(Spans, EqualThePlainOnes)
{
    CompareRandomSpans<std::uint8_t>();
    CompareRandomSpans<std::uint16_t>();
}

}  // namespace
