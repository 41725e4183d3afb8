/*
 * Moves a player's name with the mouse and tells the lobby when that begins and ends. PickUpPlayer
 * captures the mouse for the drag's widget, the places to drop on ask IsDroppedOn, and EndDrag
 * lets go. DoDrag comes last in a frame and draws the name or ends the drag.
 */
#include "frontend/game/setup/player_drag.h"

#include <algorithm>

#include "frontend/game/setup/setup_parts.h"
#include "frontend/shared/lobby.h"
#include "frontend/shared/lobby_send.h"
#include "frontend/ui/fonts.h"
#include "frontend/ui/front_input.h"

namespace {

void DrawDraggedPlayer(int frame)
{
    const LobbyPlayer* player = FindPlayer(lobby.dragged_player);
    if (!player) return;
    const auto [x, y] = GetFrontMousePos();
    DrawTextAt(kFont, GetPlayerLine(*player), x - 7, y - 7, GetPlayerColor(*player, frame));
}

}  // namespace

void PickUpPlayer(const PlayerDrag& drag, std::int32_t player)
{
    lobby.dragged_player = player;
    CaptureMouse(drag.widget);
    SendLobbyMessage(kToAll, drag.begins, player, GetOwnPlayerId());
}

bool IsDroppedOn(const PlayerDrag& drag, const ScreenRect& rect)
{
    return lobby.dragged_player && WasClickedFor(drag.widget) && IsMouseIn(rect);
}

void EndDrag(const PlayerDrag& drag)
{
    // The message needs the id, so it goes out before the id is cleared. Zero means that nothing
    // is dragged.
    SendLobbyMessage(kToAll, drag.ends, lobby.dragged_player);
    lobby.dragged_player = 0;
    ReleaseMouseCapture();
}

void DoDrag(const PlayerDrag& drag, int frame)
{
    // A drop handled earlier in the frame has released the mouse through EndDrag, so the drag is
    // not ended twice.
    if (!HasMouseCapture(drag.widget)) return;
    if (WasClickedFor(drag.widget))
        EndDrag(drag);
    else
        DrawDraggedPlayer(frame);
}

bool DoPlayerLine(const LobbyPlayer& player, const ScreenRect& rect, int frame)
{
    if (std::ranges::count(lobby.dragged_players, player.id) > 0) {
        DrawTextInRect(kFont, GetPlainPlayerLine(player), rect, TextAlign::Left, front_colors.grey);
        return false;
    }
    DrawPlayer(player, rect, frame);
    return IsMouseFree() && IsButtonDown() && IsMouseIn(rect);
}
