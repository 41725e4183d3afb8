// What the network asks of whoever shows the game, or of a test.
#pragma once

#include <cstdint>
#include <string_view>

// Why there is no session, in a sentence for the player.
void ReportSessionFault(std::string_view text);

// A wait for other machines lasts. The window must answer the desktop meanwhile; false: the player
// has closed it, and the wait is over.
bool GoOnWaiting();

// Seconds since the mission's begin, for a player who comes while the others fly.
std::int32_t TellMissionClock();
