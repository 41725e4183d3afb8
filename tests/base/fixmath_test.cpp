/*
 * Holds the fixed-point functions to exact results at their edges and to floating-point math,
 * within a tolerance, over wide ranges. Angles have 65536 units in a turn and wrap in 16 bits.
 * Most of the functions are checked by value alone; RandomRegister is the one that carries state
 * from call to call.
 */
#include "base/fixmath.h"

#include <cmath>
#include <gtest/gtest.h>
#include <limits>

namespace {

constexpr std::int32_t kLowest = std::numeric_limits<std::int32_t>::min();
constexpr double kUnits = 65536 / (2 * M_PI);  // angle units in a radian

// The shorter way round between two angles: for 0xfffe and 1 the difference wraps to -3, so they
// are 3 apart and not 65533.
int Distance(std::uint16_t a, std::uint16_t b)
{
    return std::abs(static_cast<std::int16_t>(a - b));
}

TEST(Fixmath, MultipliesAndSaturates)
{
    // Results are cut towards zero: -35 / 2 gives -17. Too large ones stop at 0x7fffffff, too
    // small ones at -0x7fffffff, though kLowest is given when it is the exact result. A divisor of
    // 0 gives the highest value, even for 0 / 0.
    const struct {
        std::int32_t a, b, c, result;
    } cases[] = {{-5, 7, 2, -17},
                 {0x40000000, 8, 2, 0x7fffffff},
                 {0x40000000, 2, 1, 0x7fffffff},
                 {-0x40000000, 8, 2, -0x7fffffff},
                 {kLowest, kLowest, kLowest, kLowest},
                 {kLowest, 1, 1, kLowest},
                 {kLowest, -1, 1, 0x7fffffff},
                 {0, 5, 0, 0x7fffffff},
                 {1000000, 1000000, 1000000, 1000000}};
    for (const auto& [a, b, c, result] : cases) EXPECT_EQ(MulDiv64(a, b, c), result) << a;
}

TEST(Fixmath, WorksWithFractions)
{
    // 0xffff has to act as a whole 1. Plain multiplication and a shift by 16 would give 999.
    EXPECT_EQ(ScaleByFraction(1000, 0xffff), 1000);
    EXPECT_EQ(ScaleByFraction(1000, 0x8000), 500);
    EXPECT_EQ(MulFraction32(0x7fffffff, 0xffff), 0x7fffffff);
    EXPECT_EQ(MulFraction32(0x12345678, 0x8000), 0x091a2b3c);
    EXPECT_EQ(MulFraction32(-1000, 0x8000), -500);

    EXPECT_EQ(DivToFraction(5, 5), 0xffff);
    // Nothing out of nothing counts as full, but 3 out of nothing as 0.
    EXPECT_EQ(DivToFraction(0, 0), 0xffff);
    EXPECT_EQ(DivToFraction(3, 0), 0);
    EXPECT_EQ(DivToFraction(1, 4), 0x4000);

    EXPECT_EQ(RatioToFraction(0, 0), 0xffff);
    EXPECT_EQ(RatioToFraction(1, 4), 0x4000);
    EXPECT_EQ(RatioToFraction(0x40000000, 0x80000000), 0x8000);
    EXPECT_EQ(RatioToFraction(0xfffffffe, 0xffffffff), 0xffff) << "nearly 1 stays nearly 1";

    EXPECT_EQ(AngleRatePerTick(900, 1), 16383);
    EXPECT_EQ(AngleRatePerTick(450, 236), 34);
    EXPECT_TRUE(CrossSign(0x10000, 0x10000, 0x10000, 0x10000));
    EXPECT_FALSE(CrossSign(0x10000, 0x10000, 0x10000, 0xffff));
}

TEST(Fixmath, FollowsTheSine)
{
    // SinFixed gives the size without the sign, so a quarter and three quarters of a turn agree.
    // MulSinFixed keeps the sign.
    EXPECT_EQ(SinFixed(0x4000), 65534);
    EXPECT_EQ(SinFixed(0xc000), 65534);
    EXPECT_EQ(SinFixed(0x8000), 0);
    EXPECT_EQ(MulSinFixed(1000, 0xc000), -1001);
    EXPECT_EQ(MulSinFixed(-32768, 0xc000), 32767);
    // Goes through the whole turn. SinFloat and CosFloat must equal the rounded value; the
    // products may be off by about 0.6 percent.
    for (int angle = 0; angle < 65536; ++angle) {
        const double sine = std::sin(angle / kUnits), cosine = std::cos(angle / kUnits);
        ASSERT_EQ(SinFloat(angle), std::lround(sine * 32767)) << angle;
        ASSERT_EQ(CosFloat(angle), std::lround(cosine * 32767)) << angle;
        ASSERT_NEAR(SinFixed(angle), std::abs(sine) * 65536, 3) << angle;
        ASSERT_NEAR(MulSinFixed32(1000000, angle), sine * 1e6, 6200) << angle;
        ASSERT_NEAR(MulCosFixed32(-1000000, angle), cosine * -1e6, 6200) << angle;
        ASSERT_NEAR(MulCosFixed(10000, angle), cosine * 10000, 63) << angle;
    }
    EXPECT_EQ(ArcCosFixed(0), 0x4000);
    EXPECT_EQ(ArcCosFixed(0x7fff), 0);
    // The cosine is scaled by 32768, so 0x4000 is one half: 60 degrees, or 65536 / 6 = 10922.7
    // units.
    EXPECT_EQ(ArcCosFixed(0x4000), 10923);
    EXPECT_EQ(ArcCosFixed(-32768), 0x8000);
    // Stops short of the ends, where the angle is steep: for 0x7fff the exact value is about 81
    // units, but the function gives 0.
    for (int cosine = -32700; cosine <= 32700; cosine += 7)
        ASSERT_NEAR(ArcCosFixed(cosine), std::acos(cosine / 32768.0) * kUnits, 12) << cosine;
}

TEST(Fixmath, TurnsVectorsIntoAnglesAndBack)
{
    EXPECT_EQ(Atan2WithDistance(3, 4).distance, 5u);
    EXPECT_EQ(RatioToAngleIndex(7, 7).index, 256);
    EXPECT_EQ(RatioToAngleIndex(0x01fffffe, 0x01ffffff).index, 256) << "stays inside its table";

    // Every mix of these lengths is tried, from nothing to the ends of the 32-bit range.
    const std::int32_t sizes[] = {0, 300, 5000, 70000, 20000000, 0x7fffffff, kLowest};
    for (double dx : sizes) {
        for (double dy : sizes) {
            for (double dz : sizes) {
                const double level = std::hypot(dx, dy), distance = std::hypot(level, dz);
                const auto to = VectorToAngles(dx, dy, dz);
                // A point at the origin has no direction, and one straight above or below, further
                // down, has no heading to compare.
                if (distance == 0) continue;
                ASSERT_NEAR(to.distance, distance, distance / 80 + 1) << dx << ' ' << dy;
                // Pitch counts from straight up: 0 is up, 0x4000 level. Heading counts from the y
                // axis towards x.
                const auto pitch = std::lround(std::acos(dz / distance) * kUnits);
                ASSERT_LE(Distance(to.pitch, pitch), 60) << dx << ' ' << dy << ' ' << dz;
                if (level == 0) continue;
                const auto heading = std::lround(std::atan2(dx, dy) * kUnits);
                ASSERT_LE(Distance(to.heading, heading), 60) << dx << ' ' << dy;
                ASSERT_LE(Distance(Atan2Fixed(dx, dy), heading), 60) << dx << ' ' << dy;
            }
        }
    }
    // Heading east and half way between up and level: 10000 * sin(45 degrees) = 7071 on both axes.
    const Vector32 east_and_up = AnglesToVector(10000, 0x4000, 0x2000);
    EXPECT_NEAR(east_and_up.x, 7071, 2);
    EXPECT_NEAR(east_and_up.y, 0, 1);
    EXPECT_NEAR(east_and_up.z, 7071, 2);
}

TEST(Fixmath, HoldsPointsOnTheRadar)
{
    // Points inside stay where they are; others are pulled to the edge. It is round for
    // k640Picture: 43 along an axis, but 31 each way on the diagonal, as 43 / 1.414 is 30.4. For
    // k320Picture it is lower than wide, 18 against 21.
    const struct {
        int x, y, scale;
        PictureSize size;
        int right, up;
    } cases[] = {
        {5, -3, 8, k480Picture, 5, -3},           {100000, 0, 8, k320Picture, 21, 0},
        {0, -100000, 8, k320Picture, 0, -18},     {-100000, 100000, 8, k480Picture, -21, 21},
        {100000, 100000, 0, k640Picture, 31, 31}, {kLowest, 0, 1, k640Picture, -43, 0}};
    for (const auto& [x, y, scale, size, right, up] : cases) {
        const auto point = ClampToRadar(x, y, scale, size, 8);
        EXPECT_NEAR(point.x, right, 1) << x;
        EXPECT_NEAR(point.y, up, 1) << x;
    }
}

TEST(Fixmath, ShiftsTheRandomRegister)
{
    for (int seed : {1, 0xbeef, 0x8040, 0xffff}) {
        RandomRegister random{static_cast<std::uint16_t>(seed)};
        std::uint32_t expected = static_cast<std::uint32_t>(seed);
        EXPECT_EQ(random.Next(), seed);
        // Next gives the present state and then moves it on by 16 clocks. Each clock shifts left
        // and takes in bit 15 xor bit 6.
        for (int clock = 0; clock < 16; ++clock)
            expected = (expected << 1 | ((expected >> 15 ^ expected >> 6) & 1)) & 0xffff;
        EXPECT_EQ(random.state, expected);
    }
    // From 0 each bit shifted in is 0 again, so the register never leaves it.
    RandomRegister stuck{0};
    EXPECT_EQ(stuck.Next(), 0);
    EXPECT_EQ(stuck.state, 0);
}

}  // namespace
