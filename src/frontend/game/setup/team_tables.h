// The places that players have in the teams of the selected mission.
#pragma once

#include <cstdint>

#include "frontend/shared/lobby.h"

inline constexpr int kNoTeam = -1;
bool IsEachForHimself();  // in a melee without pairs
int FindTeam(std::int32_t player);

// His place in a team, from the first free one before it on. Who was there loses his.
void PlaceInTeam(std::int32_t player, int team, std::size_t place);
void RemoveFromTeams(std::int32_t player);
// As the host has placed him; those from there on move down.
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
