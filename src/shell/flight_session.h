// Runs one mission, from the loading screen to the score.
#pragma once

#include <string_view>

// Returns false when the mission was not flown: nothing is scored or saved then, and the player has
// been told why.
bool RunFlightSession(std::string_view mission);
