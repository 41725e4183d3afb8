/*
 * Holds the lobby and selection that the menus share, and answers for both solo and network play
 * who is local and how many players there are. The chosen mission is remembered by id for each
 * game type; LoadSelectedList turns that id into a row.
 */
#include "frontend/game/selection.h"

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
    return IsSolo() ? 1 : CountReadyPlayers();
}

bool IsLocalPlayer(std::int32_t id)
{
    return id == (IsSolo() ? kSoloPlayerId : GetLobbyLocalId());
}

bool IsSolo()
{
    return selection.play_mode == PlayMode::Home || selection.play_mode == PlayMode::Solo;
}

std::int32_t& GetSelectedMissionId()
{
    return pilot.selection.mission_id[static_cast<std::size_t>(pilot.selection.game_type)];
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
    // An id that is not in the list gives a row equal to the list's size, for which
    // FindSelectedMission returns null.
    selection.row = static_cast<std::size_t>(mission - selection.missions.begin());
}
