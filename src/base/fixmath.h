// The integer maths of the flight. Every machine of a game must get the same results, so nothing
// here depends on the processor's floating point.
//
// Angles are 16 bits for a full turn. A fraction is 16 bits with 0xffff for 1. Speeds are 16.16,
// rotation matrices and sines 1.15 (0x7fff is 1).
#pragma once

#include <cstdint>

constexpr std::uint16_t kQuarterTurn = 0x4000, kHalfTurn = 0x8000;

std::int32_t MulDiv64(std::int32_t a, std::int32_t b, std::int32_t c);       // a x b / c, saturated
std::uint16_t ScaleByFraction(std::uint16_t value, std::uint16_t fraction);  // rounded
std::int32_t MulFraction32(std::int32_t value, std::uint16_t fraction);      // rounded down
// Both return part / whole, at most 1. DivToFraction(3, 0) is 0, but RatioToFraction(3, 0) is 1.
std::uint16_t DivToFraction(std::uint16_t part, std::uint16_t whole);
std::uint16_t RatioToFraction(std::uint32_t part, std::uint32_t whole);
// Turns tenths of a degree per second into an angle per tick.
std::uint16_t AngleRatePerTick(std::int16_t tenths_of_degree, std::uint16_t ticks_per_second);
// Tells whether c x d >= a x b.
bool CrossSign(std::int32_t a, std::int32_t b, std::int32_t c, std::int32_t d);

std::uint16_t SinFixed(std::uint16_t angle);  // the magnitude, 65536 for 1
std::int32_t SinFloat(std::uint16_t angle);   // signed, 32767 for 1: an integer all the same
std::int32_t CosFloat(std::uint16_t angle);
std::int16_t MulSinFixed(std::int16_t value, std::uint16_t angle);
std::int16_t MulCosFixed(std::int16_t value, std::uint16_t angle);
std::int32_t MulSinFixed32(std::int32_t value, std::uint16_t angle);
std::int32_t MulCosFixed32(std::int32_t value, std::uint16_t angle);
// Returns the angle of a 1.15 cosine, from 0 to half a turn.
std::uint16_t ArcCosFixed(std::int16_t cosine);

struct AngleRatio {
    std::uint16_t angle;
    std::uint16_t index;  // smaller side x 256 / larger side
};
// Returns the angle whose tangent is b / a, from 0 to a quarter turn.
AngleRatio RatioToAngleIndex(std::uint32_t a, std::uint32_t b);

struct PolarPoint {
    std::uint16_t angle;
    std::uint32_t distance;
};
// Returns that angle and the length of the vector (a, b).
PolarPoint Atan2WithDistance(std::uint32_t a, std::uint32_t b);
std::uint16_t Atan2Fixed(std::int32_t y, std::int32_t x);  // of the full circle, as std::atan2

struct Vector32 {
    std::int32_t x, y, z;
    friend bool operator==(const Vector32&, const Vector32&) = default;
    friend Vector32 operator+(const Vector32& a, const Vector32& b)
    {
        return {a.x + b.x, a.y + b.y, a.z + b.z};
    }
    friend Vector32 operator-(const Vector32& a, const Vector32& b)
    {
        return {a.x - b.x, a.y - b.y, a.z - b.z};
    }
    friend Vector32 operator*(const Vector32& a, std::int32_t factor)
    {
        return {a.x * factor, a.y * factor, a.z * factor};
    }
};

constexpr std::uint16_t kLevel = 0x4000;  // the pitch of level flight; 0 is straight up

Vector32 AnglesToVector(std::uint16_t length, std::uint16_t heading, std::uint16_t pitch);

struct Direction {
    std::uint16_t heading, pitch;
    std::uint32_t distance;
};
Direction VectorToAngles(std::int32_t dx, std::int32_t dy, std::int32_t dz);  // the reverse
inline Direction VectorToAngles(const Vector32& way)
{
    return VectorToAngles(way.x, way.y, way.z);
}

// The codes by which machines tell each other the size of a player's picture.
enum PictureSize : std::uint16_t { k320Picture = 19, k480Picture = 274, k640Picture = 257 };

struct RadarPoint {
    std::int16_t x, y;
};
// Projects a point as the scene does, but smaller, and holds it inside the radar's outline.
RadarPoint ClampToRadar(std::int32_t x, std::int32_t y, std::int32_t depth, int picture_size,
                        int projection_shift);

// Random numbers of a 16-bit shift register. Next returns the state, then clocks it 16 times.
struct RandomRegister {
    std::uint16_t state = 1;
    std::uint16_t Next();
};
