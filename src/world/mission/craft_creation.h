// The craft of a flight group are made: their records, their load and their places in the wave.
#pragma once

#include "base/fixmath.h"

void CreateFighterGroup(int group, int member, bool at_start);

// Returns the top of a member's place in its formation, where a craft that delivers it has to come.
// `leader_row` is the row of the formation's leader, or kNoRow as long as there is none.
Vector32 FormationPoint(int group, int member, int leader_row);
