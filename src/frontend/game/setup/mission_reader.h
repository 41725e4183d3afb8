// What the menus know of a mission before it is flown.
#pragma once

#include <string>
#include <string_view>

struct FlightGroupRecord;
struct MissionFile;

// Loads all that `selection` holds of the pilot's mission, from its list to its description.
void LoadSelectedMission();

std::string GetMissionPath(int game_type, std::string_view file);
// Reads a mission that a player can fly. Returns an empty text, or the fault with the file's name;
// after a fault `mission` is empty.
std::string ReadPlayableMission(const std::string& path, MissionFile& mission);

// Returns the first group that a player may fly, or null when there is none.
const FlightGroupRecord* FindPlayerGroup(const MissionFile& mission);

// Returns the index of the selected mission's last briefing for the pilot's team, or -1.
int FindMissionBriefing();
// Returns what the selected mission says after it was flown as part of a campaign.
std::string_view GetDebriefText(bool won);
