// The players of a game on its set-up screen, and how good their lines are.
#pragma once

void DrawLobbyPlayerList(int frame);  // on the set-up screen
