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
    int place = 0;  // from 1. Equal teams share theirs and leave the next ones free: 1, 1, 3
};

// Somebody whom the pilot has hit, or by whom the pilot was hit.
struct Opponent {
    enum Kind { Player, ComputerPilot } kind;
    std::size_t index;  // of the launch slot or the flight group
    int kills, shared_kills;
};

struct DebriefResults {
    std::array<bool, kLobbyTeams> present{},
        computer{};  // by team; computer: no player flies in it
    std::vector<RankedTeam> teams;
    std::vector<RankedTeam> standings;         // of the tournament so far
    std::vector<std::size_t> players;          // their launch slots
    std::vector<Opponent> victims, attackers;  // at most eight
    int own_place = 0;
    bool one_each = false;  // a melee of everybody against everybody
};
DebriefResults ComputeDebriefResults();

// The flight group that the player of a slot flew; none for an empty slot.
const FlightGroupRecord* FindFlownGroup(const LaunchSlot& slot);
// Groups that players may fly and computer pilots flew.
std::vector<std::size_t> FindComputerGroups(int team);

// The picture for the game, its outcome and the pilot's side.
std::string GetDebriefPicture(const DebriefResults& results);
