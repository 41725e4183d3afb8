// Everybody chooses his craft at the same time, and sees what the others take. The flight begins
// when all are ready, when the time is over, or when the host says so who chooses for all.
#pragma once

bool DoCraftLobby(int frame);  // true when the screen is left
bool IsLocalPlayerReady();
void SendCraftChoice();  // of who plays at this machine
