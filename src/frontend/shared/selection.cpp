#include "frontend/shared/selection.h"

#include <algorithm>

#include "base/bytes.h"
#include "net/lobby_session.h"
#include "profile/pilot_record.h"

Lobby lobby;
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

void EnterAlone(std::int32_t id)
{
    lobby.players = {};
    LobbyPlayer& self = lobby.players[0];
    SetText(self.name, GetText(pilot.name));
    self.id = id;
    self.rank = pilot.rank;
}

int CountPlayers()
{
    if (IsSolo()) return 1;
    return static_cast<int>(std::ranges::count_if(
        lobby.players, [](const LobbyPlayer& player) { return player.id != 0; }));
}

std::int32_t GetOwnPlayerId()
{
    return IsSolo() ? kSoloPlayerId : GetLobbyLocalId();
}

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
