// The places that players have in the teams of the selected mission.
#pragma once

#include <cstdint>

inline constexpr int kNoTeam = -1;
inline constexpr int kKelmarinTeam = 0, kTovanTeam = 1;  // in combat missions and battles
// True in a melee in which no team has more than one place.
bool IsEachForHimself();
int FindTeam(std::int32_t player);
// Returns the id of the player who leads the team, or 0.
std::int32_t GetLeader(int team);

// Gives this place to a player who has none, takes it from its occupant, and tells everybody. If
// the place is free, the player gets the team's first free one.
void PlaceInTeam(std::int32_t player, int team, std::size_t place);
void RemoveFromTeams(std::int32_t player);
// Puts the player where the host has announced; those from that place on move down.
void InsertInTeam(std::int32_t player, int team, std::size_t place);

// Deals the players out to the empty teams, with the same result on every machine.
void AssignTeamsInTurn();
// These three also tell everybody. SendTeamTable announces the teams as final.
void ClearTeams();
void AssignTeamsRandomly();
void SendTeamTable();
// True when every player has a place and every team a leader.
bool AreTeamsComplete();

// Closes the gaps that departed players have left in the table of players.
void CompactPlayerTable();
// Takes everybody out of the teams who is no longer among the players.
void DropDepartedTeamMembers();
// Takes departed players out of the teams and the launch slots.
void DropDepartedPlayers();
