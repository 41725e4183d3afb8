// What the launch screen and the game's options change in a mission before it is flown.
#pragma once

// Fits the loaded flight groups to the launch: who flies which, in what craft, and how good the
// computer pilots are. no_pilot: there is no launch screen's choice; seats go by their numbers.
void ApplyLaunchChoices(bool no_pilot);
