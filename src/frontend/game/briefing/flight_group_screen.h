// The briefing, and who of the team flies which flight group. There is room for both as long as the
// team has at most four of them; larger teams have a view for each.
#pragma once

#include "frontend/game/setup/team_screen.h"

void OpenFlightGroupScreen(Arrival reason);
