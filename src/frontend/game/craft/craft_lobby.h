// All players choose their craft at the same time, and see what the others take. The flight begins
// when all are ready, when the time is over, or when a host who chooses for all says so.
#pragma once

bool DoCraftLobby(int frame);  // true when the screen is left
bool IsLocalPlayerReady();
void SendCraftChoice();  // of who plays at this machine
