// A mission for a simulation test, written in the language of data/missions/FORMAT.md.
#pragma once

#include <string_view>

// Sets it up, with so many players in its first seats, and creates what is there at the start.
void StartMission(std::string_view source, int players = 0);
void StartMissionFile(std::string_view name, int players = 0);  // one of data/missions
void FlySeconds(int seconds, int frame_ticks = 29);             // of the game

int FindGroup(std::string_view name);
int FindCraft(std::string_view group, int member = 0);  // its row; kNoRow: none
