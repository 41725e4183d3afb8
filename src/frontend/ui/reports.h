// What the menus' loop asks of a game with other players (game/lobby/lobby_receiver.cpp).
#pragma once

// Takes in and answers the others' messages while a popup, a box or a film hides the screen. The
// screen hears of them afterwards; nothing is taken after a message that leads to another screen.
void ServeLobby();

// True when the hidden screen has to act on something, so that whatever lies over it must close.
bool IsLobbyInterruptQueued();
