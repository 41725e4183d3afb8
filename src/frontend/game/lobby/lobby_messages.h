// The messages in which the host describes the game. On any other machine these functions send
// nothing.
#pragma once

#include <cstdint>

// Sends the game's name and type, its mission, its players and its options.
void SendGameSettings(std::int32_t to);
void SendPlayerList(std::int32_t to);
// Tells everybody how good the players' connections are.
void SendLinkCounters();
// Sends the craft and flight groups of all players, which do not change any more.
void SendFinalCraftChoices();
