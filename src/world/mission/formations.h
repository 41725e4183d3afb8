// The shapes in which the craft of a flight group fly: where each member stands, in sizes of its
// craft type from the leader's place.
#pragma once

#include <cstdint>

#include "base/fixmath.h"
#include "world/objects/type_tables.h"

constexpr int kFormations = 34;
constexpr int kWedge = 0, kTwoColumns = 6;

struct FormationSlot {
    std::int16_t right, ahead, above;
};
// The seventh and further craft form up again behind the first six.
FormationSlot GetFormationSlot(int formation, int member);
int GetFormationDivisor(int formation);  // of the offset; 1 for most

// Returns how far right, up and ahead of the leader a member flies: in its type's formation sizes,
// not yet divided by GetFormationDivisor. At the closest spacing, 1 / `closest` of a craft's length
// stays free behind it: a quarter when a group appears, half in flight.
constexpr int kClosestAtStart = 4, kClosestInFlight = 2;
Vector32 GetFormationOffset(const CraftTypeRecord& type, int formation, int member, int spacing,
                            int closest);
