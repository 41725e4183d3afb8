// Stand-ins that the real definitions of the rotations replace by themselves.
#include "base/matrix.h"

[[gnu::weak]] std::int32_t DotSaturated(const Vector32&, const Vector32&)
{
    return {};
}
[[gnu::weak]] Basis MakeYawPitchBasis(std::uint16_t, std::uint16_t)
{
    return {};
}
[[gnu::weak]] Basis MakeObjectBasis(std::uint16_t, std::uint16_t, std::uint16_t, std::uint16_t)
{
    return {};
}
[[gnu::weak]] void RotateAboutAxis(Basis&, const Vector32&, std::uint16_t) {}
[[gnu::weak]] Vector32 RotateVector(const Vector32&, const Vector32&, std::uint16_t)
{
    return {};
}
