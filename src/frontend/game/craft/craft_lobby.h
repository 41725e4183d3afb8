// All players choose their craft at the same time and see what the others take. The flight begins
// when all are ready, when the time is over, or on the word of a host who chooses for all.
#pragma once

// Runs one frame. Returns true when the screen is left.
bool DoCraftLobby(int frame);
bool IsLocalPlayerReady();
// Tells everybody what the local player has chosen.
void SendCraftChoice();
