// The floating-point maths of models: shapes, their parts' turns, light. A vector is turned as a
// row: v' = v x M. All machines of a game must get the same bits, so the order of the operations is
// part of the result.
#pragma once

#include <cmath>
#include <cstdint>
#include <numbers>

#include "base/fixmath.h"

struct Vec3 {
    float x = 0, y = 0, z = 0;

    float operator[](int axis) const { return axis == 0 ? x : axis == 1 ? y : z; }
    friend bool operator==(const Vec3&, const Vec3&) = default;
    friend Vec3 operator+(const Vec3& a, const Vec3& b)
    {
        return {a.x + b.x, a.y + b.y, a.z + b.z};
    }
    friend Vec3 operator-(const Vec3& a, const Vec3& b)
    {
        return {a.x - b.x, a.y - b.y, a.z - b.z};
    }
    friend Vec3 operator*(const Vec3& a, float s) { return {a.x * s, a.y * s, a.z * s}; }
    friend Vec3 operator/(const Vec3& a, float s) { return {a.x / s, a.y / s, a.z / s}; }
};

inline Vec3 ToVec3(const Vector32& v)
{
    return {static_cast<float>(v.x), static_cast<float>(v.y), static_cast<float>(v.z)};
}

inline float Dot3(const Vec3& a, const Vec3& b)
{
    return a.x * b.x + a.y * b.y + a.z * b.z;
}
inline Vec3 Cross3(const Vec3& a, const Vec3& b)
{
    return {a.y * b.z - a.z * b.y, a.z * b.x - a.x * b.z, a.x * b.y - a.y * b.x};
}

struct Mat3 {
    Vec3 rows[3] = {{1, 0, 0}, {0, 1, 0}, {0, 0, 1}};
};

inline Vec3 RotateVec3(const Vec3& v, const Mat3& m)
{
    const Vec3 &a = m.rows[0], &b = m.rows[1], &c = m.rows[2];
    return {v.x * a.x + v.y * b.x + v.z * c.x, v.x * a.y + v.y * b.y + v.z * c.y,
            v.x * a.z + v.y * b.z + v.z * c.z};
}
inline Mat3 Transpose(const Mat3& m)
{
    const Vec3 &a = m.rows[0], &b = m.rows[1], &c = m.rows[2];
    return {{{a.x, b.x, c.x}, {a.y, b.y, c.y}, {a.z, b.z, c.z}}};
}
inline Mat3 MultiplyMatrix3(const Mat3& a, const Mat3& b)
{
    return {{RotateVec3(a.rows[0], b), RotateVec3(a.rows[1], b), RotateVec3(a.rows[2], b)}};
}
inline Mat3 TransposeAndMultiply(const Mat3& a, const Mat3& b)
{
    return MultiplyMatrix3(Transpose(a), b);
}

// Returns the rotation about an axis of length 1. The angle is in radians.
inline Mat3 AxisAngleMatrix(const Vec3& axis, float angle)
{
    // Sine and cosine are taken in double precision, whose last bits alone differ between machines.
    const float c = static_cast<float>(std::cos(static_cast<double>(angle)));
    const float s = static_cast<float>(std::sin(static_cast<double>(angle)));
    const auto [x, y, z] = axis;
    const float k = 1 - c;
    return {{{c + x * x * k, z * s + x * y * k, x * z * k - y * s},
             {x * y * k - z * s, c + y * y * k, y * z * k + x * s},
             {x * z * k + y * s, y * z * k - x * s, c + z * z * k}}};
}

// Converts the angle of a model's part, which is in 1/256 of a turn.
inline float PartAngleToRadians(std::uint8_t angle)
{
    return static_cast<float>(angle) * 2 * std::numbers::pi_v<float> / 256;
}
