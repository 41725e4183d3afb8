// The players of a game on its set-up screen, and how good their lines are.
#pragma once

// Draws the list; the host can pick a player in it to send away.
void DrawLobbyPlayerList(int frame);
