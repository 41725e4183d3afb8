/*
 * Holds the one lobby and answers who is in it. Alone, the table is not consulted: the count is 1
 * and the own id is kSoloPlayerId, whatever the entries hold.
 */
#include "frontend/shared/lobby.h"

#include <algorithm>

#include "base/bytes.h"
#include "frontend/shared/selection.h"
#include "net/lobby_session.h"
#include "profile/pilot_record.h"

Lobby lobby;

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
