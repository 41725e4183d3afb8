// How a player comes by a craft, loses it, and is out.
#pragma once

#include "world/mission/mission_records.h"

int CountFlyingPlayers();
void SilenceCraft(int player);  // the warnings and beams of the craft that he leaves
void EngageHyperspace(int player);
// His craft has left the mission whole. He flies the next of his group, or is out.
void TakeCraftHome(int player, GroupEvent how, int message);
void LeaveSession(int player);  // for good: he doesn't even watch

// The folding wings of some craft: spread for combat, or together for speed.
enum TrimBit { kTrimChanges = 1, kCruiseTrim = 2 };
bool HasCruiseTrim(int row);
void ChangeTrim(int player, bool to_cruise);

void KillPlayer(int player, int killer_row, int killer_player);
void RetirePlayer(int player);
void AnnouncePlayerOut(int player);  // to the others
bool PlayerHasCraftLeft(int player);
void CheckPlayersForRespawn();
