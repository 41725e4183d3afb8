// The lists of missions that players choose from: one for each game type and, for some types, for
// each career. A mission may be locked until the pilot has reached it in a campaign.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "profile/pilot_record.h"

struct MissionListEntry {
    std::string file;     // in the folder of the game type, in lower case
    std::string title;    // as the list has it
    std::string section;  // empty before the first
    int id = 0;           // by which pilots remember the mission
    bool locked = false;
};

// Returns the title without its last bracket, in which the lists name the mission's side.
std::string GetShownTitle(const MissionListEntry& mission);
// Returns how many players the mission has room for. Its file's name begins with that number.
int GetMostPlayers(const MissionListEntry& mission);

std::string_view GetMissionFolder(int game_type);

// The careers by Faction, then games with other players. The pilot's record numbers them alike.
enum class MissionsOf { Tovan, Kelmarin, Multiplayer };
MissionsOf GetCurrentCareer();

// Loads the list of the current career, or of games with others, as the game is played. While the
// file is missing the player is asked to put it there; the list is empty when the player gives up.
std::vector<MissionListEntry> LoadMissionList(int game_type);
std::vector<MissionListEntry> LoadMissionList(int game_type, MissionsOf missions_of);
