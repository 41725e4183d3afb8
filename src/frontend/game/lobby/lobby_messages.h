// What the host announces of the game. From anybody else's machine nothing is sent.
#pragma once

#include <cstdint>

void SendGameSettings(std::int32_t to);  // game, mission, players and options
void SendPlayerList(std::int32_t to);
void SendPlayerRatings();
void SendAllCraftChoices();  // of craft and flight groups; after it nothing changes any more
