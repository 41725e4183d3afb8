// The players of a game on its set-up screen, and how good their connections are.
#pragma once

// Draws the list. The host can pick a player in it to send away.
void DoLobbyPlayerList(int frame);
