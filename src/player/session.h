// Who still flies this mission.
#pragma once

void CountPlayersInGame();
bool IsSessionOver();
// Notes for the debriefing that the player left before the end.
void MarkPlayerGone(int player);
