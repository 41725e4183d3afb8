// Rotations as three rows of 1.15 fixed point (0x7fff is 1), built from 16-bit angles. Objects and
// cameras are turned by these alone, so that all machines of a game see and hit the same.
//
// World axes: z points up; heading 0 faces +y and grows toward +x; pitch 0 looks straight up,
// 0x4000 is level. An object's own axes: x to the right, y toward the tail, z up.
#pragma once

#include <cstdint>

#include "base/fixmath.h"

// An object's own axes in world axes.
struct Basis {
    Vector32 right, back, up;
};

// Returns the dot product of two 1.15 vectors, in 1.15 and held inside -32766 to 32767.
std::int32_t DotSaturated(const Vector32& a, const Vector32& b);

Basis MakeUnrolledBasis(std::uint16_t pitch, std::uint16_t heading);
Basis MakeObjectBasis(std::uint16_t roll, std::uint16_t pitch, std::uint16_t heading);
void RotateAboutAxis(Basis& basis, const Vector32& axis, std::uint16_t angle);
// Turns the basis first about its own right axis, then about its own up axis.
void TurnBasis(Basis& basis, std::uint16_t pitch_step, std::uint16_t turn_step);

struct Attitude {
    std::uint16_t heading, pitch, roll;
};
// Returns the angles from which MakeObjectBasis makes this basis.
Attitude GetAttitude(const Basis& basis);
