// Who still flies this mission.
#pragma once

void CountPlayersInGame();
// Also ends the mission once nobody flies any more.
bool IsSessionOver();
// Notes for the debriefing that the player left before the end.
void MarkPlayerGone(int player);
