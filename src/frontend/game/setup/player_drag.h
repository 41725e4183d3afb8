// A player's name that the mouse takes to another place: in the teams, and among the flight groups.
#pragma once

#include <cstdint>

#include "frontend/shared/lobby_send.h"
#include "frontend/ui/rects.h"

struct LobbyPlayer;

struct PlayerDrag {
    int widget;  // holds the mouse meanwhile
    LobbyMessage begins, ends;
};

void PickUpPlayer(const PlayerDrag& drag, std::int32_t player);
bool IsDroppedOn(const PlayerDrag& drag, const ScreenRect& rect);
void EndDrag(const PlayerDrag& drag);
// Runs after all places where a name can be dropped: shows the name at the mouse, or ends a drag to
// nowhere.
void DoDrag(const PlayerDrag& drag, int frame);

// Draws a player's name, in grey while somebody else drags it. Returns true when it can be picked
// up and a button goes down on it.
bool DoPlayerLine(const LobbyPlayer& player, const ScreenRect& rect, int frame);
