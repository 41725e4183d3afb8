// How a player comes by a craft, loses it, and is out.
#pragma once

#include "world/mission/mission_records.h"

int CountFlyingPlayers();
// Stops the warning tones and the sounds of beam and jump of the craft that the player leaves.
void SilenceCraft(int player);
void EngageHyperspace(int player);
// The player's craft has left the mission whole. The player flies the group's next one, or is out.
void TakeCraftHome(int player, GroupEvent how, int next_craft_message);
// Takes the player out of the game, even as a spectator.
void LeaveSession(int player);

// The folding wings of some craft: spread for combat, or together for speed.
enum TrimBit { kTrimChanges = 1, kCruiseTrim = 2 };
bool CanChangeTrim(int row);
void ChangeTrim(int player, bool to_cruise);

// The killer struck last; the credited player, if any, did most of the damage.
void KillPlayer(int player, int killer_row = -1, int credited_player = -1);
// The player flies no more, but watches the others on the map. Without others the mission is over.
void RetirePlayer(int player);
// Gives the group's next craft to players who have lost theirs, and takes out those whom no craft
// is left for or who have left the game.
void CheckPlayersForRespawn();
