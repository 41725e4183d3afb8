// What the launch screen and the game's options change in a mission before it is flown.
#pragma once

// Fits the loaded flight groups to the launch: who flies which, in what craft, and how good the
// computer pilots are. With `seats_by_number` seats are given out by their numbers, not by the
// launch screen.
void ApplyLaunchChoices(bool seats_by_number);
