// Who still flies this mission.
#pragma once

void CountPlayersInGame();
bool IsSessionOver();
void MarkPlayerGone(int player);  // he left before the end, as the menus will say
