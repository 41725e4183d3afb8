// What others say of the game is checked here alone (its size, every number in it, and whether its
// sender may say such a thing) and put into the lobby's tables. The host's tables are the ones that
// count: the host changes them first, then announces the change, and ignores the echo.
#pragma once

#include "frontend/shared/lobby_send.h"

// Takes at most one message of a player, and those of visitors before it, and puts their content
// into the lobby's tables. Returns the code of the player's message, or None when no message
// counts. The codes of messages that ServeLobby (ui/reports.h) has taken come first.
LobbyMessage PollLobbyMessage();

// True when ServeLobby has taken a message that leads to another screen.
bool IsScreenChangeUnread();
