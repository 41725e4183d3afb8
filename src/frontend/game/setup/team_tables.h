// The places that players have in the teams of the selected mission.
#pragma once

#include <cstdint>

#include "frontend/shared/lobby.h"

inline constexpr int kNoTeam = -1;
bool IsEachForHimself();  // in a melee without pairs
int FindTeam(std::int32_t player);

// Puts the player at this place of a team, or at the first free one before it. Whoever was there
// loses the place.
void PlaceInTeam(std::int32_t player, int team, std::size_t place);
void RemoveFromTeams(std::int32_t player);
// Puts the player where the host has said; those from there on move down.
void InsertInTeam(std::int32_t player, int team, std::size_t place);

void AssignTeamsInTurn();  // the same everywhere
void ClearTeams();         // these three for everybody
void AssignTeamsRandomly();
void SendTeamTable();     // as the final one
bool AreTeamsComplete();  // everybody has a place, and every team a leader

// Players may leave at any time.
void CompactPlayerTable();       // closes the gaps that they leave
void DropDepartedTeamMembers();  // who are no longer among the players
void PruneTeamTables();          // and their launch slots
