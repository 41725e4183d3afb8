// The host's world goes to a player who has another one: he learns which rows are in use, answers
// with the sums of his own world's slices, and gets those that differ, piece by piece. Meanwhile
// the host sends no server frames, and everybody sees for whom he waits.
#pragma once

#include "shell/netplay/flight_network.h"

void ResetWorldTransfer();

// ---- The host

void SendWorldTo(int slot);  // once for each comparison; in the end he has it or is out
void TakeSliceSums(GameLetter& sums);
void TakePieceReceipt(GameLetter& receipt);

// ---- The player, who leaves the flight when what comes is no world

void TakeWorldShape(GameLetter& shape);  // returns when the world is there
void TakeWorldPiece(GameLetter& piece);
void TakeWorldEnd(GameLetter& end);
