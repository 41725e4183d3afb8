// The steps of setting a mission up that have files of their own.
#pragma once

#include "base/fixmath.h"
#include "world/session_records.h"

// Fits the loaded flight groups to the launch: who flies which, in what craft, and how good the
// computer pilots are. no_pilot: there is no launch screen's choice; seats go by their numbers.
void ApplyLaunchChoices(bool no_pilot);

// Of all groups' craft. True: some were not needed before, and have no model yet.
bool MarkNeededTypes();

// The place of a mine in its grid, or of a single object.
Vector32 GetObjectPlace(int group, int member);

void GiveGroup(FlightGroupRecord& group, int player);  // to fly
void ResetPlayer(int player);                          // as he comes into the mission
void ForgetTargets(PlayerRecord& player, bool all);    // all: those that his keys remember, too
void ResetSeat(int player);  // he looks ahead from the craft that he has just been given
