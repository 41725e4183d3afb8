// Which of the mission's flight groups each player flies. They stand in the lobby's tables by the
// places of the teams.
#pragma once

#include <cstdint>
#include <optional>
#include <vector>

#include "frontend/shared/lobby.h"

struct FlightGroupRecord;

std::size_t GetOwnTeam();
// Lists the groups that the team's players may fly.
std::vector<std::size_t> GetTeamGroups(std::size_t team);
// Finds the group that the player was given, if any.
const FlightGroupRecord* FindFlightGroup(std::int32_t player);
// Returns the group that the player flies. A mission whose teams do not begin with the first can
// leave players without a team; they get the player groups that are left, in their order.
std::size_t GetPlayersGroup(std::int32_t player);
// Finds the place in the team of the player who has this group.
std::optional<std::size_t> FindGroupPlace(std::size_t team, std::size_t group);
bool HasFlightGroup(std::size_t team, std::size_t place);

void AssignFlightGroups();  // in turn, to all who have none
// Takes what another machine says. False: a group is not among the team's, or is given twice.
bool SetTeamGroups(std::size_t team, PerPlace<std::int32_t> groups);

// These are for the pilot's own team, and tell everybody.
void ChooseFlightGroup(std::size_t place, std::int32_t group);
void ChooseFlightGroupsRandomly();
void ClearFlightGroupChoices();
void FillFreeSlots();  // those who have none get the first free ones
bool AreOwnTeamFlightGroupsChosen();
