// One update of a player: his input of some ticks, from the keys to the stick.
#pragma once

void UpdatePlayer(int player);  // applies his current input for the length of the step
