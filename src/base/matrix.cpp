#include "base/matrix.h"

namespace {

// Turns a sum of products, which is 2.30, back into 1.15.
std::int32_t Saturate(std::int64_t sum)
{
    if (sum >= 0x40000000) return 32767;
    if (sum <= -0x40000000) return -32766;  // a rule, not a slip
    return static_cast<std::int32_t>(sum >> 15);
}

struct Rotation {
    Vector32 x, y, z;  // its rows
    Vector32 Apply(const Vector32& v) const
    {
        return {DotSaturated(x, v), DotSaturated(y, v), DotSaturated(z, v)};
    }
};

// Returns the rotation about an axis of length 1, by Rodrigues' formula.
Rotation MakeRotation(const Vector32& a, std::uint16_t angle)
{
    const std::int64_t cosine = CosFloat(angle), s = SinFloat(angle);
    const std::int64_t rest = (cosine < 0 ? 32768 : 32767) - cosine;  // 1 - cos, as the game rounds
    const std::int64_t c = cosine * 32768;  // 2.30, as all terms of an entry are
    const auto entry = [&](std::int32_t p, std::int32_t q, std::int64_t extra) {
        return Saturate(rest * (p * q >> 15) + extra);
    };
    const auto sine = [&](std::int32_t part) { return s * part; };
    return {{entry(a.x, a.x, c), entry(a.x, a.y, -sine(a.z)), entry(a.x, a.z, sine(a.y))},
            {entry(a.y, a.x, sine(a.z)), entry(a.y, a.y, c), entry(a.y, a.z, -sine(a.x))},
            {entry(a.z, a.x, -sine(a.y)), entry(a.z, a.y, sine(a.x)), entry(a.z, a.z, c)}};
}

}  // namespace

std::int32_t DotSaturated(const Vector32& a, const Vector32& b)
{
    return Saturate(std::int64_t{a.x} * b.x + std::int64_t{a.y} * b.y + std::int64_t{a.z} * b.z);
}

Basis MakeUnrolledBasis(std::uint16_t pitch, std::uint16_t heading)
{
    const auto turn = static_cast<std::uint16_t>(-heading);
    const auto tilt = static_cast<std::uint16_t>(-pitch - kQuarterTurn);
    const std::int32_t c1 = CosFloat(turn), s1 = SinFloat(turn);
    const std::int32_t c2 = CosFloat(tilt), s2 = SinFloat(tilt);
    // A shift rounds down, so it matters whether a value is negated before it or after it.
    return {{c1, s1, 0},
            {-(s1 * c2) >> 15, c1 * c2 >> 15, s2},
            {-(s1 * s2 >> 15), -(-(c1 * s2) >> 15), -c2}};
}

void RotateAboutAxis(Basis& basis, const Vector32& axis, std::uint16_t angle)
{
    if (angle == 0) return;
    const Rotation rotation = MakeRotation(axis, angle);
    basis = {rotation.Apply(basis.right), rotation.Apply(basis.back), rotation.Apply(basis.up)};
}

void TurnBasis(Basis& basis, std::uint16_t pitch_step, std::uint16_t turn_step)
{
    RotateAboutAxis(basis, basis.right, pitch_step);
    RotateAboutAxis(basis, basis.up, turn_step);
}

Basis MakeObjectBasis(std::uint16_t roll, std::uint16_t pitch, std::uint16_t heading)
{
    Basis basis = MakeUnrolledBasis(pitch, heading);
    RotateAboutAxis(basis, basis.back, roll);
    return basis;
}

Attitude GetAttitude(const Basis& basis)
{
    const auto heading = static_cast<std::uint16_t>(-Atan2Fixed(basis.back.x, -basis.back.y));
    // Near the vertical the nose's height hardly changes: by it alone a slow turn would get lost.
    const Vector32 level = MakeUnrolledBasis(kLevel, heading).back;
    const std::uint16_t pitch = Atan2Fixed(DotSaturated(basis.back, level), -basis.back.z);
    const Basis without_roll = MakeUnrolledBasis(pitch, heading);
    return {heading, pitch,
            Atan2Fixed(DotSaturated(basis.right, without_roll.up),
                       DotSaturated(basis.right, without_roll.right))};
}
