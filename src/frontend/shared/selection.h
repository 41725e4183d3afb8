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

enum class PlayMode { Home = 0, Solo = 2, Join = 3, Host = 4 };

struct Selection {
    PlayMode play_mode = PlayMode::Home;
    bool connection_open = true;  // the way to the others can still be chosen
    bool under_way = false;       // leaving asks first
    bool quick_fly = false;       // every choice is left as it is
    bool teams_passed = false;    // there was nothing to choose on the team screen

    // Of the current game type. The row is that of the pilot's mission; the size: it isn't there.
    std::vector<MissionListEntry> missions;
    std::size_t row = 0;

    // What the mission's file says. Empty for a sequence, and when something is wrong with the
    // file.
    MissionFile mission;
    std::vector<std::string> members;            // the files of the sequence's missions
    std::string fault;                           // what is wrong, as the player is told
    std::array<int, kLobbyTeams> team_places{};  // flight groups that players may fly, by team
    int teams = 0;                               // that have any
    std::string description;
    int description_line = 0;  // the first one shown
};
extern Selection selection;

bool IsSolo();  // and not among several players

std::int32_t& GetSelectedMissionId();           // of the current game type
const MissionListEntry* FindSelectedMission();  // none: it is not in the list
void LoadSelectedList();                        // the list and the row

// The choices that the pilot's record remembers, for each career and for games with others.
struct SavedSelection;
SavedSelection& GetSavedSelection();
void TakeSelection(const SavedSelection& saved);  // becomes pilot.selection
void SaveSelection(SavedSelection& saved);
