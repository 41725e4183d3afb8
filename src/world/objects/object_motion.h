// Once a step everything that moves is moved, grows older, and ends when its time is up.
#pragma once

#include <cstdint>

#include "base/fixmath.h"
#include "world/records.h"

// Returns how far an object of this speed flies in this many ticks: a speed of 1 is 18.2 of the
// world's units a second.
inline std::int32_t GetTravel(int speed, int ticks)
{
    return static_cast<std::int32_t>(std::int64_t{ticks} * ((speed * 4660 + 128) >> 8) /
                                     kTicksPerSecond);
}

// Returns how far an object with this spin rolls in this many ticks.
inline int GetSpinTurn(int spin, int ticks)
{
    return ticks * spin / kTicksPerSecond * 4;
}

void MoveObjects();
// Gives back what a craft's last ticks took from its lifetime and spin: they will pass once more.
void GiveTicksBack(int row, int ticks);
// Moves an object this far, but not beyond the edge of the world.
void MoveObjectBy(int row, const Vector32& way);
