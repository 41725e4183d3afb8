// Makes the craft of a flight group: their records, their load and their places in the wave.
#pragma once

#include "base/fixmath.h"

void CreateCraftGroup(int group, int member, bool at_start);

// Returns the top of a member's place in its formation, to which a craft that delivers it flies.
// `leader_row` is the row of the formation's leader, or kNoRow as long as there is none.
Vector32 GetDeliveryPoint(int group, int member, int leader_row);
