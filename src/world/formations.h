// The shapes in which the craft of a flight group fly: where each member stands, in sizes of its
// craft type from the leader's place.
#pragma once

#include <cstdint>

constexpr int kFormations = 34;

struct FormationSlot {
    std::int16_t right, ahead, above;
};
// The seventh and further craft form up again behind the first six.
FormationSlot GetFormationSlot(int formation, int member);
int GetFormationDivisor(int formation);  // of the offset; 1 for most
