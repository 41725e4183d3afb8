/*
 * Runs the part of the lobby in which the players choose their craft, one call of DoCraftLobby per
 * frame. Each call takes one message, draws who has chosen what, and runs the buttons. The host
 * decides when the choice ends, by button, by everybody being ready or by the countdown, and sends
 * the final choices; guests leave when CraftFinal arrives. Both ways end in GoToFlight, which
 * builds the launch slots from the lobby's tables.
 */
#include "frontend/game/craft/craft_lobby.h"

#include <algorithm>
#include <array>
#include <string_view>

#include "base/text_table.h"
#include "frontend/game/briefing/launch_slots.h"
#include "frontend/game/craft/craft_choice.h"
#include "frontend/game/lobby/chat_panel.h"
#include "frontend/game/lobby/lobby_flow.h"
#include "frontend/game/lobby/lobby_messages.h"
#include "frontend/game/lobby/lobby_receiver.h"
#include "frontend/game/lobby/lobby_wire.h"
#include "frontend/game/setup/sequences.h"
#include "frontend/game/setup/setup_parts.h"
#include "frontend/game/setup/team_tables.h"
#include "frontend/shared/lobby_send.h"
#include "frontend/ui/fonts.h"
#include "frontend/ui/screen_list.h"
#include "frontend/ui/screens.h"
#include "frontend/ui/text_numbers.h"
#include "profile/pilot_record.h"
#include "world/mission/mission_records.h"

namespace {

// Places with id 0 are empty and hold nobody up.
bool HaveAllArrived()
{
    return std::ranges::all_of(lobby.players, [](const LobbyPlayer& player) {
        return player.id == 0 || std::ranges::count(lobby.arrived, player.id) > 0;
    });
}

// The flag is found by the player's position in lobby.players, so the argument must be an element
// of that array and not a copy.
bool IsReady(const LobbyPlayer& player)
{
    return lobby.ready[&player - lobby.players.data()];
}

bool AreAllPlayersReady()
{
    return std::ranges::all_of(
        lobby.players, [](const LobbyPlayer& player) { return player.id == 0 || IsReady(player); });
}

// The slots copy the choices from the lobby's tables, so the final choices must be in there before
// this call.
void GoToFlight()
{
    BuildLaunchSlots();
    SwitchScreen(RunWaitScreen);
}

// ---- Who takes what

constexpr int kPlayerX = 88;
constexpr int kChoiceX[] = {228, 338, 378, 403};  // craft, warhead, beam, countermeasure

// In a melee or a campaign everybody's choices are open; in other games those of the other teams
// are hidden.
bool IsSecret(const LobbyPlayer& player)
{
    const std::int32_t type = pilot.selection.game_type;
    const bool open = type == GameType::Melee || IsMemberOf(GameType::Campaign);
    return !open && FindTeam(player.id) != pilot.selection.team;
}

void DrawChoices(const LobbyPlayer& player, int top, FrontColor color)
{
    enum { kTextShortWarheads = 580, kTextShortBeams = 590, kTextShortCountermeasures = 595 };
    constexpr int kTextSecret = 599;
    if (IsSecret(player)) {
        DrawTextAt(kFont, GetFrontText(kTextSecret), kChoiceX[0], top, color);
        return;
    }
    // The dashes stay for a player without a flight group.
    std::array<std::string_view, 4> texts{"----", "----", "----", "----"};
    // The names of a kind follow each other in the text table, so warhead 3 is text 583.
    if (const auto load = FindChosenLoad(player))
        texts = {GetFrontText(kTextCraftNames + load->craft),
                 GetFrontText(kTextShortWarheads + load->warhead),
                 GetFrontText(kTextShortBeams + load->beam),
                 GetFrontText(kTextShortCountermeasures + load->countermeasure)};
    for (std::size_t i = 0; i < texts.size(); ++i)
        DrawTextAt(kFont, texts[i], kChoiceX[i], top, color);
}

void DrawCraftChoiceList(int frame)
{
    constexpr int kPitch = 15, kMiddle = 341, kTextPlayer = 186, kTextChoices = 576;
    // Centers the rows on the middle line. With four players the heading is at 311 and the rows
    // are at 326 to 371, as each row first moves down by the pitch.
    int top = kMiddle - CountPlayers() * kPitch / 2;
    DrawTextAt(kFont, GetFrontText(kTextPlayer), kPlayerX, top, front_colors.yellow);
    for (int i = 0; i < std::ssize(kChoiceX); ++i)
        DrawTextAt(kFont, GetFrontText(kTextChoices + i), kChoiceX[i], top, front_colors.yellow);
    const auto draw = [&](const LobbyPlayer& player) {
        top += kPitch;
        const FrontColor color = IsReady(player) ? front_colors.grey : front_colors.yellow;
        const ScreenRect name{kPlayerX, top, 224, top + kPitch - 1};
        if (IsReady(player))
            DrawCutText(kFont, GetPlainPlayerLine(player), name, TextAlign::Left, color);
        else
            DrawPlayer(player, name, frame);
        DrawChoices(player, top, color);
    };
    const LobbyPlayer* self = FindPlayer(GetOwnPlayerId());
    if (self) draw(*self);
    // The first pass draws the players whose choices are open and the second the hidden ones.
    // Where nothing is secret, the second pass draws nobody.
    for (const bool secret : {false, true})  // the player's own side comes first
        for (const LobbyPlayer& player : lobby.players)
            if (player.id && &player != self && IsSecret(player) == secret) draw(player);
}

// ---- Buttons

// Runs the button that stays pressed for as long as the player is ready.
void DoReadyButton()
{
    enum { kTextReady = 574, kTextNotReady = 575 };
    // The button only sends a message and does not touch lobby.ready, so its look follows the
    // lobby's table and not the click.
    const bool ready = IsLocalPlayerReady();
    const int text = ready ? kTextNotReady : kTextReady;
    if (DoLargeButton(ready ? "flydown" : "flyup", ready ? "flyup" : "flydown", text, text))
        SendLobbyMessage(kToAll, ready ? LobbyMessage::CraftNotReady : LobbyMessage::CraftReady);
}

// Returns true when the host ends the choice for all.
bool DoStartButton()
{
    // Here everybody has a ready button, and the choice ends without a click once the host sees
    // all players ready.
    if (!DoesHostChooseForAll()) {
        DoReadyButton();
        return lobby.host && AreAllPlayersReady();
    }
    // Only the host gets this button, and not before all have arrived, because DoFlyButton is not
    // even called until then.
    return lobby.host && HaveAllArrived() && DoFlyButton(kTextFly, kTextFly);
}

}  // namespace

void SendCraftChoice()
{
    LobbyPlayer* self = FindPlayer(GetOwnPlayerId());
    // Guests who are bound to the host have no choice of their own to send.
    if (!self || (MustFlyLikeHost() && !lobby.host)) return;
    // The final choices may have come while a box lay over the screen, which reads them only later.
    if (std::ranges::count(lobby.unread, LobbyMessage::CraftFinal) > 0) return;
    // Comes after the check above, since it would otherwise overwrite the final choices in the
    // lobby's table.
    StoreCraftChoices(*self);
    if (MustFlyLikeHost())
        for (LobbyPlayer& player : lobby.players)
            if (player.id) SetCraftChoices(player, GetCraftChoices(*self));
    // Whoever gets here chooses from the own group, so its mode is the right one for the position.
    // The craft travels as that position, and craft_choice is raised by 1 so that the group's own
    // is 0, as with the loads.
    const std::int32_t mode = GetOwnFlightGroup().craft_choice_mode;
    const CraftOffer& craft = craft_choice.craft.Get();
    SendLobbyMessage(kToAll, LobbyMessage::CraftChoice, mode,
                     GetSelectablePosition(mode, self->explicit_craft), self->craft_choice + 1,
                     self->warhead_choice, self->beam_choice, self->countermeasure_choice,
                     std::int32_t{craft.waves}, std::int32_t{craft.wave_size});
}

// A player who is not in the lobby's table counts as not ready.
bool IsLocalPlayerReady()
{
    const LobbyPlayer* self = FindPlayer(GetOwnPlayerId());
    return self && IsReady(*self);
}

bool DoCraftLobby(int frame)
{
    constexpr int kTimeToChoose = 60'000;
    if (frame == 0) SendLobbyMessage(kToAll, LobbyMessage::CraftArrival);
    const LobbyMessage message = PollLobbyMessage();
    // Comes before everything else, because nothing here may run on once the host has led the
    // player elsewhere.
    if (FollowHost(message)) return true;
    if (message == LobbyMessage::CraftFinal) {
        GoToFlight();
        return true;
    }
    if (message == LobbyMessage::VoteTime) countdown.Shorten(lobby.time_left);
    if (message == LobbyMessage::CraftArrival && lobby.host) SendCraftChoice();  // for the newcomer
    // The time starts only when all have arrived, and HasStarted keeps later frames from starting
    // it anew.
    if (lobby.host && !countdown.HasStarted() && HaveAllArrived()) countdown.Start(kTimeToChoose);

    countdown.Run(LobbyMessage::VoteTime);
    DrawCraftChoiceList(frame);
    DoChatPanel(frame);
    DoLobbyLeaveButton();
    // The button comes first in the condition, so that it is still run in frames after the
    // countdown is over. The countdown ends the choice even if some players are not ready.
    const bool ends = DoStartButton() || (lobby.host && countdown.IsOver());
    if (!ends || lobby.said_go_on) return false;
    // The choices go out before the host builds its own slots and leaves this screen.
    SendFinalCraftChoices();
    GoToFlight();
    return true;
}
