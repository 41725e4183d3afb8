// The host's world goes to a guest who has another one: the guest learns which rows are in use,
// answers with the sums of its own world's slices, and gets those that differ, piece by piece.
// Meanwhile the host sends no server frames, and everybody sees for whom the game waits.
#pragma once

#include "shell/netplay/flight_network.h"

void ResetWorldTransfer();

// ---- The host

// Returns when the guest has the marked world or is dropped. A guest who still differs after it
// gets every slice, once: different slices may have equal sums.
void RepairWorldOf(int slot);
void TakeSliceSums(GameLetter& sums);
void TakePieceReceipt(GameLetter& receipt);

// ---- The guest, who leaves the flight when what comes is no world

void ReceiveWorld(GameLetter& change_mask);  // returns when the world is there
void TakeWorldPiece(GameLetter& piece);
void TakeWorldEnd(GameLetter& end);
