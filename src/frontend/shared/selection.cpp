#include "frontend/shared/selection.h"

#include <algorithm>

#include "base/bytes.h"
#include "net/lobby_session.h"
#include "profile/pilot_record.h"

Lobby lobby;
Selection selection;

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

std::int32_t& GetSelectedMissionId()
{
    return pilot.selection.mission_id[pilot.selection.game_type];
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
    GameSelection& current = pilot.selection;
    current.team = saved.team;
    current.game_type = saved.game_type;
    current.mission_id = saved.mission_id;
    current.sequence_flag = saved.sequence_flag;
    current.previous_selection = saved.previous_selection;
}

void SaveSelection(SavedSelection& saved)
{
    const GameSelection& current = pilot.selection;
    saved.team = current.team;
    saved.game_type = current.game_type;
    saved.mission_id = current.mission_id;
    saved.sequence_flag = current.sequence_flag;
    saved.previous_selection = current.previous_selection;
}
