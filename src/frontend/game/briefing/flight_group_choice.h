// Which of the mission's flight groups each player flies. They stand in the lobby's tables by the
// places of the teams.
#pragma once

#include <cstdint>
#include <optional>
#include <vector>

#include "frontend/shared/lobby.h"

struct FlightGroupRecord;

inline constexpr std::int32_t kNoGroup = -1;

std::vector<std::size_t> GetTeamGroups(std::size_t team);       // those that its players may fly
const FlightGroupRecord* FindFlightGroup(std::int32_t player);  // none: he hasn't got one
// Where the player of this group has his place in the team.
std::optional<std::size_t> FindGroupPlace(std::size_t team, std::size_t group);
bool HasFlightGroup(std::size_t team, std::size_t place);

void ResetFlightGroups();   // nobody has one
void AssignFlightGroups();  // in turn, to all who have none

// These are for the pilot's own team, and tell everybody.
void ChooseFlightGroup(std::size_t place, std::int32_t group);
void ChooseFlightGroupsRandomly();
void ClearFlightGroupChoices();
void AnnounceFlightGroups();
bool AreOwnTeamFlightGroupsChosen();
