// Flight groups come into the world: at the start, after their triggers and delays, and wave by
// wave. Objects that are no craft are made here.
#pragma once

#include "base/fixmath.h"

void CreateInitialFlightGroups();

// Arrivals. A member alone arrives in his place of the wave; -1 brings the whole wave.
void CheckFlightGroupArrivals();
void CheckFlightGroupWaves(int group);  // for a player who has lost his craft
void ArriveFlightGroup(int group, int member, bool at_start = false);
bool IsMoreToCome(int group);  // first craft, or further waves
bool HasFreeCraftSlots(int group);

void CreateOtherGroup(int group, int member);

// The place of a mine in its grid, or of a single object.
Vector32 GetObjectPlace(int group, int member);
