// Comes within this piece of work: the palette.
#include "base/fixmath.h"
#include "base/matrix.h"
#include "base/palette.h"

Palette game_palette;
HicolorTable hicolor_table;
std::uint32_t brightness_factor = 256;
void SetGamePaletteEntries(std::span<const PaletteColor>, int) {}
void ApplyPalette() {}

// Stand-ins that the real definitions replace by themselves.
[[gnu::weak]] std::int32_t MulDiv64(std::int32_t, std::int32_t, std::int32_t)
{
    return {};
}
[[gnu::weak]] std::uint16_t ScaleByFraction(std::uint16_t, std::uint16_t)
{
    return {};
}
[[gnu::weak]] std::int32_t MulFraction32(std::int32_t, std::uint16_t)
{
    return {};
}
[[gnu::weak]] std::uint16_t DivToFraction(std::uint16_t, std::uint16_t)
{
    return {};
}
[[gnu::weak]] std::uint16_t RatioToFraction(std::uint32_t, std::uint32_t)
{
    return {};
}
[[gnu::weak]] std::uint16_t AngleRatePerTick(std::int16_t, std::uint16_t)
{
    return {};
}
[[gnu::weak]] bool CrossSign(std::int32_t, std::int32_t, std::int32_t, std::int32_t)
{
    return {};
}
[[gnu::weak]] std::uint16_t SinFixed(std::uint16_t)
{
    return {};
}
[[gnu::weak]] std::int32_t SinFloat(std::uint16_t)
{
    return {};
}
[[gnu::weak]] std::int32_t CosFloat(std::uint16_t)
{
    return {};
}
[[gnu::weak]] std::int16_t MulSinFixed(std::int16_t, std::uint16_t)
{
    return {};
}
[[gnu::weak]] std::int16_t MulCosFixed(std::int16_t, std::uint16_t)
{
    return {};
}
[[gnu::weak]] std::int32_t MulSinFixed32(std::int32_t, std::uint16_t)
{
    return {};
}
[[gnu::weak]] std::int32_t MulCosFixed32(std::int32_t, std::uint16_t)
{
    return {};
}
[[gnu::weak]] std::uint16_t ArcCosFixed(std::int16_t)
{
    return {};
}
[[gnu::weak]] AngleRatio RatioToAngleIndex(std::uint32_t, std::uint32_t)
{
    return {};
}
[[gnu::weak]] PolarPoint Atan2WithDistance(std::uint32_t, std::uint32_t)
{
    return {};
}
[[gnu::weak]] std::uint16_t Atan2Fixed(std::int32_t, std::int32_t)
{
    return {};
}
[[gnu::weak]] Vector32 SetAnglesToVector(std::uint16_t, std::uint16_t, std::uint16_t)
{
    return {};
}
[[gnu::weak]] Direction VectorToAngles(std::int32_t, std::int32_t, std::int32_t)
{
    return {};
}
[[gnu::weak]] RadarPoint ClampToRadar(std::int32_t, std::int32_t, std::int32_t, int, int)
{
    return {};
}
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
[[gnu::weak]] std::uint16_t RandomRegister::Next()
{
    return state;
}
