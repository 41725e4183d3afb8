// The game that is being set up or flown: how it is played, and what is loaded of its mission.
// Which mission that is stands in pilot.selection, where the pilot remembers it.
#pragma once

#include <array>
#include <cstdint>
#include <string>
#include <vector>

#include "frontend/shared/lobby.h"
#include "frontend/shared/mission_lists.h"
#include "world/mission/mission_file.h"

enum class PlayMode { Home = 0, Solo = 2, Join = 3, Host = 4 };  // as in the pilot's record

struct Selection {
    PlayMode play_mode = PlayMode::Home;
    bool connection_open = true;  // the kind of connection can still be chosen
    bool under_way = false;       // whoever leaves is asked first
    bool quick_fly = false;       // straight to the flight, with all choices as they are
    bool teams_passed = false;    // there was nothing to choose on the team screen

    // The missions of the current game type. `row` is the index of the pilot's mission, or the
    // list's size when that mission is not in it.
    std::vector<MissionListEntry> missions;
    std::size_t row = 0;

    // The content of the mission's file. It is empty for a sequence and for a faulty file.
    MissionFile mission;
    std::vector<std::string> members;            // the files of the sequence's missions
    std::string fault;                           // what is wrong, as the player is told
    std::array<int, kLobbyTeams> team_places{};  // flight groups that players may fly, by team
    int teams = 0;                               // how many teams have such groups
    std::string description;
    int description_line = 0;  // the first line on show
};
extern Selection selection;

// True when the pilot plays alone, and on the home screen.
bool IsSolo();

// These are for the current game type.
std::int32_t GetSelectedMissionId();
void SetSelectedMissionId(std::int32_t id);
// Returns null when the selected mission is not in the list.
const MissionListEntry* FindSelectedMission();
// Loads `selection.missions` and finds `selection.row`.
void LoadSelectedList();

// The choices that the pilot's record keeps for each career and for games with others.
struct SavedSelection;
SavedSelection& GetSavedSelection();
// Copies the saved choices into `pilot.selection`.
void TakeSelection(const SavedSelection& saved);
void SaveSelection(SavedSelection& saved);
