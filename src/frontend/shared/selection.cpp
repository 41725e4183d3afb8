/*
 * Holds the current game's selection and copies the pilot's choices between pilot.selection, which
 * the functions here work on, and the saved sets for each career and for games with others. The
 * row is found by mission id only in LoadSelectedList, so it must run again after the game type or
 * the id changes.
 */
#include "frontend/shared/selection.h"

#include <algorithm>

#include "profile/pilot_record.h"

Selection selection;

namespace {

// Copies what the current selection and a saved one have in common.
template <class From, class To>
void CopyChoices(const From& from, To& to)
{
    to.team = from.team;
    to.game_type = from.game_type;
    to.mission_id = from.mission_id;
    to.sequence_flag = from.sequence_flag;
    to.previous_selection = from.previous_selection;
}

}  // namespace

bool IsSolo()
{
    return selection.play_mode == PlayMode::Home || selection.play_mode == PlayMode::Solo;
}

std::int32_t GetSelectedMissionId()
{
    return pilot.selection.mission_id[pilot.selection.game_type];
}

void SetSelectedMissionId(std::int32_t id)
{
    pilot.selection.mission_id[pilot.selection.game_type] = id;
}

const MissionListEntry* FindSelectedMission()
{
    return selection.row < selection.missions.size() ? &selection.missions[selection.row] : nullptr;
}

void LoadSelectedList()
{
    selection.missions = LoadMissionList(pilot.selection.game_type);
    // If no entry has the id, the search ends at end() and the row becomes the size, say 5 for
    // five missions. FindSelectedMission then returns null.
    const auto mission =
        std::ranges::find(selection.missions, GetSelectedMissionId(), &MissionListEntry::id);
    selection.row = static_cast<std::size_t>(mission - selection.missions.begin());
}

SavedSelection& GetSavedSelection()
{
    return IsSolo() ? pilot.Career().selection : pilot.careers[kMultiplayerCareer].selection;
}

void TakeSelection(const SavedSelection& saved)
{
    CopyChoices(saved, pilot.selection);
}

void SaveSelection(SavedSelection& saved)
{
    CopyChoices(pilot.selection, saved);
}
