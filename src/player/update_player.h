// One update of a player: an input of some ticks, from the keys to the stick.
#pragma once

// Applies the player's current input for the length of the step.
void UpdatePlayer(int player);
