// Which of the mission's flight groups each player flies. The lobby's table has an entry for each
// place in each team.
#pragma once

#include <cstdint>
#include <optional>
#include <vector>

#include "frontend/shared/lobby.h"

struct FlightGroupRecord;

std::size_t GetOwnTeam();
// Returns the flight groups that the team's players may fly.
std::vector<std::size_t> GetTeamGroups(std::size_t team);
// Returns null for a player without a flight group.
const FlightGroupRecord* FindChosenGroup(std::int32_t player);
// Returns the index of the group that the player flies. A mission whose teams do not begin with the
// first can leave players without a team; they get the player groups that are left, in their order.
std::size_t GetGroupToFly(std::int32_t player);
// Returns the place in the team of the player who has this group.
std::optional<std::size_t> FindGroupPlace(std::size_t team, std::size_t group);
bool HasFlightGroup(std::size_t team, std::size_t place);

// Gives free groups to all players who have none, in every team.
void AssignFlightGroups();
// Takes a team's groups from another machine. Returns false, and changes nothing, when a group is
// not among the team's or is given twice.
bool SetTeamGroups(std::size_t team, PerPlace<std::int32_t> groups);

// These are for the pilot's own team, and tell everybody.
void ChooseFlightGroup(std::size_t place, std::int32_t group);
void ChooseFlightGroupsRandomly();
void ClearFlightGroupChoices();
void AssignFlightGroupsInTeam();
bool AreOwnTeamFlightGroupsChosen();
