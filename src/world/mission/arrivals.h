// Flight groups come into the world: at the start, after their triggers and delays, and wave by
// wave. Objects that are no craft are made here.
#pragma once

#include "base/fixmath.h"

// Brings the groups that are there at the start. Also resets players, timers and clock.
void CreateInitialFlightGroups();

// Once a game second, brings the groups and the waves that are due.
void CheckFlightGroupArrivals();
// Brings the group's next wave for a player who has lost a craft, if the last one is gone.
void SendWaveForPlayer(int group);
// Brings the group's first wave, or one craft of it alone.
constexpr int kWholeWave = -1;  // in place of a member
void ArriveFlightGroup(int group, int member, bool at_start = false);
// Says whether the group's first craft, or further waves, are still to come.
bool IsMoreToCome(int group);

// Returns the place of a mine in its grid, or of a single object.
Vector32 GetObjectPlace(int group, int member);
