// Who did how well in the last flight, best first, from what it has left in the pilot's record.
#pragma once

#include <array>
#include <string>
#include <vector>

#include "frontend/shared/lobby.h"
#include "profile/pilot_record.h"
#include "world/mission/mission_records.h"

struct RankedTeam {
    int team, points;
    int place = 0;  // from 1. Equal teams share a place and leave the next ones free: 1, 1, 3
};

// A player or computer pilot who has shot down the local pilot, or was shot down by that pilot.
struct Opponent {
    enum Kind { Player, ComputerPilot } kind;
    std::size_t index;  // of the player's launch slot, or of the flight group
    int kills, shared_kills;
};

struct DebriefResults {
    // By team: whether it took part, and whether only computer pilots flew in it.
    std::array<bool, kLobbyTeams> present{}, computer{};
    std::vector<RankedTeam> teams;
    std::vector<RankedTeam> standings;         // of the tournament so far
    std::vector<std::size_t> players;          // their launch slots
    std::vector<Opponent> victims, attackers;  // at most eight
    int own_place = 0;
    bool one_each = false;  // a melee of everybody against everybody
};
DebriefResults ComputeDebriefResults();

// Returns the flight group that the player of a slot flew, or null for an empty slot.
const FlightGroupRecord* FindFlownGroup(const LaunchSlot& slot);
// Returns the team's player groups that computer pilots flew.
std::vector<std::size_t> FindComputerGroups(int team);

// Names the background for the game's type, its outcome and the pilot's side.
std::string GetDebriefPicture(const DebriefResults& results);
