/*
 * Checks the three axes of an object, made from its angles or turned about an axis, in fixed point
 * with 0x7fff as 1. Known attitudes are compared axis by axis, a sweep of angles by dot products,
 * and rounding and range by exact numbers.
 */
#include "base/matrix.h"

#include <gtest/gtest.h>

namespace {

// Within the rounding of a few products.
void ExpectNear(const Vector32& vector, const Vector32& expected)
{
    EXPECT_NEAR(vector.x, expected.x, 8);
    EXPECT_NEAR(vector.y, expected.y, 8);
    EXPECT_NEAR(vector.z, expected.z, 8);
}

}  // namespace

TEST(ObjectBasis, TurnsAsHeadingPitchAndRollSay)
{
    constexpr std::int32_t one = 0x7fff;
    // Pitch 0x4000 is level and 0 straight up. Forward is the opposite of back, so north is +y and
    // east is +x.
    struct {
        std::uint16_t roll, pitch, heading;
        Vector32 right, back, up;
    } cases[] = {
        {0, 0x4000, 0, {one, 0, 0}, {0, -one, 0}, {0, 0, one}},         // level, north
        {0, 0x4000, 0x4000, {0, -one, 0}, {-one, 0, 0}, {0, 0, one}},   // east
        {0, 0, 0, {one, 0, 0}, {0, 0, -one}, {0, -one, 0}},             // straight up
        {0x8000, 0x4000, 0, {-one, 0, 0}, {0, -one, 0}, {0, 0, -one}},  // on its back
    };
    for (const auto& c : cases) {
        const Basis basis = MakeObjectBasis(c.roll, c.pitch, c.heading);
        ExpectNear(basis.right, c.right);
        ExpectNear(basis.back, c.back);
        ExpectNear(basis.up, c.up);
    }
}

TEST(ObjectBasis, StaysOrthogonalWhateverTheAngles)
{
    for (int i = 0; i < 500; ++i) {
        // The products wrap at 16 bits: roll and heading go round many times, while pitch climbs
        // to 51896 without wrapping.
        const auto angle = [&](int step) { return static_cast<std::uint16_t>(i * step); };
        const Basis basis = MakeObjectBasis(angle(7919), angle(104), angle(1299));
        EXPECT_NEAR(DotSaturated(basis.right, basis.up), 0, 32);
        EXPECT_NEAR(DotSaturated(basis.right, basis.back), 0, 32);
        EXPECT_NEAR(DotSaturated(basis.up, basis.up), 32767, 64);
    }
}

TEST(ObjectBasis, AddsTheTermsOfARotationBeforeItRounds)
{
    // 32767 / 1.732, so that the three equal parts make an axis of length 1.
    constexpr std::int32_t kThird = 18918;  // of a diagonal axis
    constexpr std::uint16_t kAngle = 0x1234;
    // Both terms stay in double scale until they are added. Shifting each by 15 first could lose
    // one unit.
    const std::int64_t rest = (32767 - CosFloat(kAngle)) * (kThird * kThird >> 15);
    const std::int64_t sine = SinFloat(kAngle) * kThird;
    Basis basis{{32768, 0, 0}, {}, {}};
    RotateAboutAxis(basis, {kThird, kThird, kThird}, kAngle);
    EXPECT_EQ(basis.right.y, (rest + sine) >> 15);
    EXPECT_EQ(basis.right.z, (rest - sine) >> 15);
}

TEST(ObjectBasis, HoldsProductsInsideTheirRange)
{
    // The sums come to about 65532 either way, twice the range, and are held at 32767 above and
    // -32766 below.
    EXPECT_EQ(DotSaturated({32767, 32767, 0}, {32767, 32767, 0}), 32767);
    EXPECT_EQ(DotSaturated({32767, 32767, 0}, {-32767, -32767, 0}), -32766);
}
