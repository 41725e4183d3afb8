// What the machines of a game tell each other before it starts.
#pragma once

#include <cstdint>

enum class LobbyMessage : std::int32_t {
    HostLeaves = 'F',
    PlayerLeaves = 'G',
    GameOptions = 'Y',
    HostQuits = '\\',  // and the others may go on without him
};

void SendLobbyMessage(std::int32_t to, LobbyMessage message);  // one without content
void SendGameOptions(std::int32_t to);
