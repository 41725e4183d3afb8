// A mission for a simulation test, written in the language of data/missions/FORMAT.md.
#pragma once

#include <string_view>
#include <vector>

#include "profile/settings.h"
#include "world/mission/mission_file.h"

struct TestGame {
    int players = 0;       // in the first seats
    bool whole = false;    // with its models and the pilots' plans: craft can think, and be hit
    int course_craft = 0;  // on the training course
    int seed = 0x1234;
    std::uint8_t difficulty = Difficulty::Medium;
    std::vector<int> groups = {};  // the flight groups that the players have chosen, if not by seat
};
// Sets the mission up and creates the craft that are there at the start.
void StartMission(std::string_view source, TestGame game = {});
inline void StartMission(std::string_view source, int players)
{
    StartMission(source, TestGame{.players = players});
}
void StartMission(const MissionFile& mission, TestGame game = {});
MissionFile CompileMissionFile(std::string_view name);             // one of data/missions
void StartMissionFile(std::string_view name, TestGame game = {});  // one of data/missions
void FlySeconds(int seconds, int frame_ticks = 29);                // of the game

int FindGroup(std::string_view name);
int FindCraft(std::string_view group, int member = 0);  // its row; kNoRow: none
