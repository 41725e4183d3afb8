#include "base/fixmath.h"

#include <algorithm>
#include <array>
#include <cstdlib>
#include <functional>
#include <limits>

namespace {

constexpr std::uint16_t kOne = 0xffff;  // as a fraction

// The tables are computed by the compiler, in steps that leave nothing to a maths library.
constexpr double kPi = 3.14159265358979323846;

constexpr double Sine(double x)  // up to a quarter turn
{
    double term = x, sum = x;
    for (int n = 2; n < 24; n += 2) {
        term *= -x * x / (n * (n + 1));
        sum += term;
    }
    return sum;
}

constexpr double SquareRoot(double x)  // of 1 to 4
{
    double root = x;
    for (int step = 0; step < 8; ++step) root = (root + x / root) / 2;
    return root;
}

constexpr double ArcTangent(double x)  // of 0 to 1
{
    for (int halving = 0; halving < 2; ++halving) x /= 1 + SquareRoot(1 + x * x);
    double power = x, sum = x;
    for (int n = 3; n < 27; n += 2) {
        power *= -x * x;
        sum += power / n;
    }
    return 4 * sum;
}

template <class T, std::size_t N, class Rule>
constexpr std::array<T, N> MakeTable(Rule rule)
{
    std::array<T, N> table{};
    for (std::size_t i = 0; i < N; ++i) table[i] = static_cast<T>(rule(static_cast<int>(i)) + 0.5);
    return table;
}

// Half a turn in steps of 64. The top stays below 65536 and the steps around it are even.
constexpr auto kSineTable = MakeTable<std::uint16_t, 513>([](int i) {
    const int from_top = i < 256 ? 256 - i : i - 256;
    if (from_top < 2) return 65534.0 - from_top;
    return 65536 * Sine((256 - from_top) * kPi / 512);
});
// A quarter turn in single steps, 32767 for 1.
constexpr auto kFineSineTable =
    MakeTable<std::int16_t, 16385>([](int i) { return 32767 * Sine(i * kPi / 32768); });
// By the sides' ratio in 256ths: the angle, and how far the hypotenuse exceeds the longer side.
constexpr auto kArcTanTable =
    MakeTable<std::uint16_t, 257>([](int i) { return ArcTangent(i / 256.0) * 32768 / kPi; });
constexpr auto kHypotTable = MakeTable<std::uint16_t, 257>(
    [](int i) { return (SquareRoot(1 + i / 256.0 * (i / 256.0)) - 1) * 65536; });

std::uint32_t Magnitude(std::int32_t value)
{
    return value < 0 ? 0u - static_cast<std::uint32_t>(value) : static_cast<std::uint32_t>(value);
}

std::uint32_t TableSine(std::uint16_t angle)
{
    return kSineTable[(angle >> 6) & 511];
}

// Returns the product of a 16.16 factor below 1 and a whole value, rounded.
std::uint32_t MulRounded(std::uint32_t factor, std::uint32_t value)
{
    return factor * (value >> 16) + ((factor * (value & 0xffff) + 0x8000) >> 16);
}

}  // namespace

std::int32_t MulDiv64(std::int32_t a, std::int32_t b, std::int32_t c)
{
    constexpr std::uint64_t kMost = 0x7fffffff;
    const std::uint64_t product = std::uint64_t{Magnitude(a)} * Magnitude(b);
    const bool negative = ((a < 0) != (b < 0)) != (c < 0);
    const std::uint64_t exact = c == 0 ? kMost : product / Magnitude(c);
    if (negative && exact == kMost + 1) return std::numeric_limits<std::int32_t>::min();
    const auto result = static_cast<std::int32_t>(std::min(exact, kMost));
    return negative ? -result : result;
}

std::uint16_t ScaleByFraction(std::uint16_t value, std::uint16_t fraction)
{
    if (fraction == kOne) return value;
    return static_cast<std::uint16_t>((std::uint32_t{value} * fraction + 0x8000) >> 16);
}

std::int32_t MulFraction32(std::int32_t value, std::uint16_t fraction)
{
    if (fraction == kOne) return value;
    return static_cast<std::int32_t>((std::int64_t{value} * fraction) >> 16);
}

std::uint16_t DivToFraction(std::uint16_t part, std::uint16_t whole)
{
    if (part == whole) return kOne;
    if (whole == 0) return 0;
    if (part > whole) return kOne;
    return static_cast<std::uint16_t>((std::uint32_t{part} << 16) / whole);
}

std::uint16_t RatioToFraction(std::uint32_t part, std::uint32_t whole)
{
    if (part >= whole) return kOne;
    while (whole > 0xffff) {
        part >>= 1;
        whole >>= 1;
    }
    return static_cast<std::uint16_t>(std::min((part << 16) / whole, std::uint32_t{kOne}));
}

std::uint16_t AngleRatePerTick(std::int16_t tenths_of_degree, std::uint16_t ticks_per_second)
{
    const int angle = (tenths_of_degree * 4660 + 128) >> 8;  // 65536 / 3600, in 256ths
    // The rule has an AND here, where one would expect a remainder.
    const bool rounds_up = (angle & ticks_per_second) > angle / 2;
    return static_cast<std::uint16_t>(angle / ticks_per_second + rounds_up);
}

bool CrossSign(std::int32_t a, std::int32_t b, std::int32_t c, std::int32_t d)
{
    return std::int64_t{c} * d >= std::int64_t{a} * b;
}

std::uint16_t SinFixed(std::uint16_t angle)
{
    const int at = (angle >> 6) & 511;
    const int fine = angle & 63;
    const int here = kSineTable[at], next = kSineTable[at + 1];
    const int part = fine * std::abs(next - here) >> 6;
    return static_cast<std::uint16_t>(next < here ? here - part : here + part);
}

std::int32_t SinFloat(std::uint16_t angle)
{
    const int half = angle & (kHalfTurn - 1);
    const int sine = kFineSineTable[half <= kQuarterTurn ? half : kHalfTurn - half];
    return angle & kHalfTurn ? -sine : sine;
}

std::int32_t CosFloat(std::uint16_t angle)
{
    return SinFloat(angle + kQuarterTurn);
}

std::int16_t MulSinFixed(std::int16_t value, std::uint16_t angle)
{
    const auto product = static_cast<std::int32_t>(Magnitude(value) * TableSine(angle) + 0x8000);
    const bool negative = (value < 0) != ((angle & kHalfTurn) != 0);
    // Negated before the shift, a result comes out one lower: -5 x 1 makes -6.
    return static_cast<std::int16_t>((negative ? -product : product) >> 16);
}

std::int16_t MulCosFixed(std::int16_t value, std::uint16_t angle)
{
    return MulSinFixed(value, angle + kQuarterTurn);
}

std::int32_t MulSinFixed32(std::int32_t value, std::uint16_t angle)
{
    const auto product = static_cast<std::int32_t>(MulRounded(TableSine(angle), Magnitude(value)));
    const bool negative = (value < 0) != ((angle & kHalfTurn) != 0);
    return negative ? -product : product;
}

std::int32_t MulCosFixed32(std::int32_t value, std::uint16_t angle)
{
    return MulSinFixed32(value, angle + kQuarterTurn);
}

std::uint16_t ArcCosFixed(std::int16_t cosine)
{
    // Between the quarter and the half turn the sine falls as the cosine does from 0 on.
    const int wanted = 2 * std::abs(cosine);
    const auto top = kSineTable.begin() + 256;
    const auto below = std::lower_bound(top, kSineTable.end(), wanted, std::greater<int>());
    int angle = static_cast<int>(below - top) * 64;
    if (below != top) angle -= 64 * (wanted - *below) / (below[-1] - *below);
    return static_cast<std::uint16_t>(cosine < 0 ? kHalfTurn - angle : angle);
}

AngleRatio RatioToAngleIndex(std::uint32_t a, std::uint32_t b)
{
    auto [smaller, larger] = std::minmax({a, b});
    if (smaller == larger) return {kQuarterTurn / 2, 256};

    // The ratio is in 1/65536, from as many bits of the sides as fit.
    const int shift = larger < 0x10000 ? 16 : larger < 0x1000000 ? 8 : 0;
    const std::uint32_t ratio = std::min((smaller << shift) / ((larger << shift) >> 16), 256u << 8);
    const std::uint32_t index = ratio >> 8, fine = ratio & 0xff;
    std::uint32_t angle = kArcTanTable[index];
    if (fine != 0)  // never at the table's last entry
        angle += (kArcTanTable[index + 1] - angle) * fine >> 8;
    if (b > a) angle = kQuarterTurn - angle;
    return {static_cast<std::uint16_t>(angle), static_cast<std::uint16_t>(index)};
}

PolarPoint Atan2WithDistance(std::uint32_t a, std::uint32_t b)
{
    const auto [angle, index] = RatioToAngleIndex(a, b);
    const std::uint32_t larger = std::max(a, b);
    return {angle, larger + MulRounded(kHypotTable[index], larger)};
}

std::uint16_t Atan2Fixed(std::int32_t y, std::int32_t x)
{
    int angle = RatioToAngleIndex(Magnitude(x), Magnitude(y)).angle;
    if (y < 0) angle = -angle;
    if (x < 0) angle = -angle - kHalfTurn;
    return static_cast<std::uint16_t>(angle);
}

Vector32 AnglesToVector(std::uint16_t length, std::uint16_t heading, std::uint16_t pitch)
{
    const std::uint16_t from_x = kQuarterTurn - heading;
    const std::int32_t level = MulSinFixed32(length, pitch);
    return {MulCosFixed32(level, from_x), MulSinFixed32(level, from_x),
            MulCosFixed32(length, pitch)};
}

Direction VectorToAngles(std::int32_t dx, std::int32_t dy, std::int32_t dz)
{
    const PolarPoint level = Atan2WithDistance(Magnitude(dx), Magnitude(dy));
    int heading = dy < 0 ? -level.angle : level.angle;
    if (dx < 0) heading = -heading - kHalfTurn;

    const PolarPoint steep = Atan2WithDistance(level.distance, Magnitude(dz));
    const int pitch = dz < 0 ? -steep.angle : steep.angle;
    return {static_cast<std::uint16_t>(kQuarterTurn - heading),
            static_cast<std::uint16_t>(kQuarterTurn - pitch), steep.distance};
}

namespace {

constexpr int kRadarStep = 443;  // between two points of the outline, a quarter turn in 37

// The smallest radar is no circle on its oblong pixels.
constexpr RadarPoint kSmallRadar[37] = {
    {0, 18},  {1, 18},  {2, 18},  {3, 18},  {4, 17},  {5, 17},  {6, 17},  {7, 17},
    {8, 16},  {9, 16},  {10, 16}, {10, 15}, {11, 15}, {12, 15}, {12, 14}, {13, 14},
    {14, 14}, {14, 13}, {15, 13}, {15, 12}, {16, 12}, {16, 11}, {17, 11}, {17, 10},
    {18, 10}, {18, 9},  {18, 8},  {19, 8},  {19, 7},  {19, 6},  {20, 6},  {20, 5},
    {21, 4},  {21, 3},  {21, 2},  {21, 1},  {21, 0}};

RadarPoint GetRadarEdge(int picture_size, int step)
{
    if (picture_size == k320Picture) return kSmallRadar[step];
    const std::int16_t radius = picture_size == k480Picture ? 30 : 44;
    const auto angle = static_cast<std::uint16_t>(step * kRadarStep);
    return {MulSinFixed(radius, angle), MulCosFixed(radius, angle)};
}

std::uint32_t ProjectOnRadar(std::int32_t value, std::int32_t depth, int projection_shift)
{
    constexpr int kReduction = 5;  // the scene is 32 times as large
    const std::uint64_t scaled = std::uint64_t{Magnitude(value)} << (projection_shift - kReduction);
    return static_cast<std::uint32_t>(
        std::min<std::uint64_t>(depth == 0 ? scaled : scaled / Magnitude(depth), 0x7fff));
}

std::int16_t HoldInside(std::int32_t value, std::uint32_t distance, std::int16_t limit)
{
    const auto held =
        static_cast<std::int16_t>(std::min(distance, static_cast<std::uint32_t>(limit)));
    return value < 0 ? -held : held;
}

}  // namespace

RadarPoint ClampToRadar(std::int32_t x, std::int32_t y, std::int32_t depth, int picture_size,
                        int projection_shift)
{
    const std::uint32_t distance_x = ProjectOnRadar(x, depth, projection_shift);
    const std::uint32_t distance_y = ProjectOnRadar(y, depth, projection_shift);
    const int step = (kQuarterTurn - RatioToAngleIndex(distance_x, distance_y).angle) / kRadarStep;
    const RadarPoint edge = GetRadarEdge(picture_size, step);
    return {HoldInside(x, distance_x, edge.x), HoldInside(y, distance_y, edge.y)};
}

std::uint16_t RandomRegister::Next()
{
    const std::uint16_t result = state;
    // Each clock shifts left and feeds in bit 15 xor bit 6; up to seven can be done at once.
    for (int clocks : {7, 7, 2}) {
        const int fed = (state >> (16 - clocks)) ^ (state >> (7 - clocks));
        state = static_cast<std::uint16_t>(state << clocks | (fed & ((1 << clocks) - 1)));
    }
    return result;
}
