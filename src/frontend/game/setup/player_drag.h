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
// Shows the dragged name at the mouse, or ends a drag to nowhere. Call it after all places where
// the name can be dropped.
void DoDrag(const PlayerDrag& drag, int frame);

// Draws a player's line, grey while it is dragged. Returns true when it can be picked up and a
// mouse button is down on it.
bool DoPlayerLine(const LobbyPlayer& player, const ScreenRect& rect, int frame);
