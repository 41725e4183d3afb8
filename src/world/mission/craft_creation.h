// The craft of a flight group are made: their records, their load and their places in the wave.
#pragma once

#include "base/fixmath.h"

bool CreateFighterGroup(int group, int member, bool at_start = false);

Vector32 FormationPoint(int group, int member, int leader_row);
