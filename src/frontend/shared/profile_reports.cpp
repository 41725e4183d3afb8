// The menus' answer to profile/reports.h.
#include <algorithm>
#include <vector>

#include "frontend/shared/mission_lists.h"
#include "profile/pilot_record.h"
#include "profile/reports.h"

// Sets the starting missions in the record of each career and in the current selection. It loads
// the lists itself, so a missing file brings up the question to the player here too.
void SelectFirstMissions()
{
    constexpr std::size_t kThird = 2;
    const auto get_id = [](const std::vector<MissionListEntry>& list, std::size_t row) {
        // A short list gives its last entry: row 2 of a list of two becomes row 1. An empty list
        // gives 0.
        return list.empty() ? 0 : list[std::min(row, list.size() - 1)].id;
    };
    for (const MissionsOf career :
         {MissionsOf::Tovan, MissionsOf::Kelmarin, MissionsOf::Multiplayer}) {
        auto& selected = pilot.careers[static_cast<std::size_t>(career)].selection.mission_id;
        selected[GameType::Training] = get_id(LoadMissionList(GameType::Training, career), 0);
        if (career == MissionsOf::Multiplayer) break;
        const auto combat = LoadMissionList(GameType::Combat, career);
        selected[GameType::Combat] = get_id(combat, 0);
        // The current mission is the third, though the career remembers the first.
        if (career == MissionsOf::Tovan)
            pilot.selection.mission_id[GameType::Combat] = get_id(combat, kThird);
    }
    // This must follow the loop, which has just set the Tovan entry that is copied here.
    pilot.selection.mission_id[GameType::Training] =
        pilot.careers[Faction::Tovan].selection.mission_id[GameType::Training];
}
