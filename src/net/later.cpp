// The session of the menus with the other players of a game, until it is built.
#include "net/lobby_session.h"

void CloseLobbySession() {}
void CloseLobbySessionQuiet() {}
std::int32_t GetLobbyLocalId()
{
    return 0;
}
std::int32_t GetLobbyHostId()
{
    return 0;
}
bool SetPlayerReady(std::int32_t)
{
    return false;
}
void ClearPlayerReady(std::int32_t) {}
int CountReadyPlayers()
{
    return 0;
}
bool HasLobbyPlayerJoined()
{
    return false;
}
void RefreshLobbyPlayers() {}
void SetLobbyPlayerRank(std::int32_t, int) {}
bool FlightQuitReceived()
{
    return false;
}
void PumpFrontNetwork() {}
void SendFrontNetMessage(std::int32_t, std::span<const std::uint8_t>) {}
bool IsFrontNetMessageQueued(std::uint8_t)
{
    return false;
}
