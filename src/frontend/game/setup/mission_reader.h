// What the menus know of a mission before it is flown.
#pragma once

#include <string>
#include <string_view>

struct FlightGroupRecord;
struct MissionFile;

// Everything that selection holds of the pilot's mission, from its list to its description.
void LoadMissionHeader();

std::string GetMissionPath(int game_type, std::string_view file);
// An empty text, or what is wrong, with the file's name. The mission is empty then.
std::string ReadMissionHeader(const std::string& path, MissionFile& mission);

const FlightGroupRecord* FindPlayerGroup(const MissionFile& mission);  // the first; none: no file

// Which of the selected mission's briefings is the pilot's team's; -1: none.
int FindMissionBriefing();
// What the selected mission has to say after it was flown as part of a campaign.
std::string_view LoadDebriefText(bool won);
