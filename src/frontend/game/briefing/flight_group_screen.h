// The briefing, and who of the team flies which flight group. Both fit on the screen while the team
// has at most four flight groups; larger teams switch between two views.
#pragma once

#include "frontend/game/setup/team_screen.h"

void OpenFlightGroupScreen(Arrival reason);
