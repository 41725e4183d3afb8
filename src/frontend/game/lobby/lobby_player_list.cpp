/*
 * Draws the lobby's players with the quality of their connections, and lets the host send one of
 * them away. The list runs every frame: it first drops a selection whose player has gone, then
 * draws each row and takes its click, and runs the button last. The selection is kept between
 * frames and is shared by the rows and the button. Link icons appear only for connections that are
 * measured, and never for the host.
 */
#include "frontend/game/lobby/lobby_player_list.h"

#include <algorithm>
#include <string>

#include "base/text_table.h"
#include "frontend/game/lobby/lobby_messages.h"
#include "frontend/game/setup/setup_parts.h"
#include "frontend/shared/lobby.h"
#include "frontend/shared/lobby_send.h"
#include "frontend/ui/fonts.h"
#include "frontend/ui/front_sound.h"
#include "frontend/ui/named_bitmaps.h"
#include "frontend/ui/text_numbers.h"
#include "frontend/ui/widgets.h"
#include "profile/settings.h"

namespace {

std::int32_t selected_player;  // whom the host may send away; 0: nobody

constexpr int kOnePercent = 100;  // of loss, which comes in hundredths of a percent

bool HasLinkIcons(const LobbyPlayer& player)
{
    const bool measured =
        (settings.networktype == kTcpIp && settings.async_flag) || settings.networktype == kModem;
    return measured && player.id != GetLobbyHostId();
}

// Both icons have six steps, from good to bad.
void DrawLinkIcons(const LobbyPlayer& player, const ScreenRect& row)
{
    constexpr int kPingStep = 125, kLossStep = kOnePercent;
    const auto draw = [&row](std::string icon, int step, int y) {
        DrawNamedBitmap(icon + std::to_string(std::clamp(step, 0, 5) + 1), row.left - 33, y);
    };
    // Whole steps are counted and capped at the sixth icon. A ping of 300 gives 300 / 125 = 2 and
    // so "light3", and from 625 on it is "light6". A loss of 250, or 2.5%, gives "drop3".
    draw("light", GetPeerPing(player.id) / kPingStep, row.top + 2);
    draw("drop", GetPeerLossRate(player.id) / kLossStep, row.top + 9);
}

// "Ping: 100 ms | Loss: 2% | Rating: 85%". A ping above 100 ms and a loss above 1% cost points.
std::string DescribeLink(const LobbyPlayer& player)
{
    enum { kTextPing = 755, kTextMs, kTextRating, kTextLoss };
    const int ping = GetPeerPing(player.id), loss = GetPeerLossRate(player.id);
    // One point is lost for each 25 ms above 100 and for each tenth of a percent above 1%. A ping
    // of 350 and a loss of 300 cost 10 and 20 points, which leaves 70. The rating never falls
    // below 0.
    const int rating =
        std::max(100 - std::max(ping - 100, 0) / 25 - std::max(loss - kOnePercent, 0) / 10, 0);
    const auto percent = [](int text, int value) {
        return "  |  " + GetFrontText(text) + ": " + std::to_string(value) + '%';
    };
    return GetFrontText(kTextPing) + ": " + std::to_string(ping) + ' ' + GetFrontText(kTextMs) +
           percent(kTextLoss, loss / kOnePercent) + percent(kTextRating, rating);
}

void DrawRow(const LobbyPlayer& player, const ScreenRect& row, int frame)
{
    constexpr int kTextJoining = 720;
    if (player.id == selected_player) FillScreenRect(row, front_colors.navy);
    // A player can be in the table before the name has arrived, and is shown as joining until
    // then.
    if (player.name[0])
        DrawPlayer(player, row, frame);
    else
        DrawCutText(kFont, GetFrontText(kTextJoining), row, TextAlign::Left, front_colors.yellow);
}

// The host's click selects the player, or deselects the selected one.
void DoRow(const LobbyPlayer& player, const ScreenRect& row)
{
    // Guests and the host's own row stop before DoListRow, so they take no clicks and the host
    // cannot select itself.
    if (!lobby.host || player.id == GetLobbyLocalId() || !DoListRow(row)) return;
    PlayButtonSound("jewelsound");
    selected_player = player.id == selected_player ? 0 : player.id;
}

void DoSendAwayButton()
{
    constexpr int kTextSendAway = 531;
    constexpr std::uint32_t kTimeToLeave = 5000;  // milliseconds
    if (!lobby.host || !DoImageButton({.rect = {417, 309, 432, 336},
                                       .up = "bootu",
                                       .down = "bootd",
                                       .tooltip = GetFrontText(kTextSendAway),
                                       .id = 10}))
        return;
    if (!selected_player) return;
    // The order matters. The player is told before being removed, and the admission is cleared
    // before the settings go out, because SendGameSettings drops players without admission and so
    // sends everyone the shorter list.
    SendLobbyMessage(selected_player, LobbyMessage::PlayerSentAway);
    RemoveLobbyPlayer(selected_player, kTimeToLeave);
    ClearAdmission(selected_player);
    selected_player = 0;
    SendGameSettings(kToAll);
}

}  // namespace

void DoLobbyPlayerList(int frame)
{
    // The selected player may have left since the last frame, and the button must not act on an id
    // that is gone.
    if (!FindPlayer(selected_player)) selected_player = 0;
    DrawTextInRect(kLargeFont, GetFrontText(kTextPlayers), {88, 311, 430, 326}, TextAlign::Left);
    ForEachPlayerRow(331, [frame](const LobbyPlayer& player, const ScreenRect& row) {
        DrawRow(player, row, frame);
        DoRow(player, row);
        if (!HasLinkIcons(player)) return;
        DrawLinkIcons(player, row);
        ShowTooltip({row.left - 33, row.top, row.left - 3, row.bottom}, DescribeLink(player));
    });
    DoSendAwayButton();
}
