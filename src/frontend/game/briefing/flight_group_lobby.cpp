/*
 * Runs one frame of the flight group screen for players in a lobby: it takes one message, follows
 * the host or the leader when they move on, and otherwise runs the countdown, the chat and the
 * buttons. The leader's decision goes out as a message to the team, and the move to the craft
 * screen happens in the branch that receives it.
 */
#include "frontend/game/briefing/flight_group_lobby.h"

#include <algorithm>

#include "frontend/game/briefing/flight_group_choice.h"
#include "frontend/game/lobby/chat_panel.h"
#include "frontend/game/lobby/lobby_flow.h"
#include "frontend/game/lobby/lobby_receiver.h"
#include "frontend/game/setup/setup_parts.h"
#include "frontend/game/setup/team_tables.h"
#include "frontend/shared/lobby_send.h"
#include "frontend/shared/selection.h"
#include "frontend/ui/screen_list.h"
#include "frontend/ui/screens.h"
#include "frontend/ui/text_numbers.h"
#include "profile/pilot_record.h"

namespace {

// Zero marks an empty place. The leader is in the list too, and so gets the same message as the
// others.
void LetTeamGoOn()
{
    for (const std::int32_t player : lobby.teams[GetOwnTeam()])
        if (player) SendGoOn(player, LobbyMessage::TeamGoesOn);
}

// Tells whether the leader is on the next screen already. A former leader may have sent "go on" to
// that player alone, and then left.
bool HasLeaderGoneOn()
{
    return std::ranges::count(lobby.arrived, GetLeader(pilot.selection.team)) > 0;
}

}  // namespace

bool DoFlightGroupLobby(int frame)
{
    constexpr int kTimeToChoose = 120'000;
    if (frame == 0 && selection.teams > 1) countdown.Start(kTimeToChoose);
    const LobbyMessage message = PollLobbyMessage();
    if (FollowHost(message)) return true;
    if (message == LobbyMessage::TeamGoesOn || HasLeaderGoneOn()) {
        // Needed because an expired countdown lets the team go on before everybody has a group.
        AssignFlightGroupsInTeam();
        SwitchScreen(RunCraftSelectScreen, LeaveCraftSelectScreen);
        return true;
    }
    if (message == LobbyMessage::GroupsTime) countdown.Shorten(lobby.time_left);
    countdown.Run(LobbyMessage::GroupsTime);
    DoChatPanel(frame);
    DoLobbyLeaveButton();
    if (GetLeader(pilot.selection.team) != GetOwnPlayerId()) return false;
    // The button is offered once the whole team has groups, but the countdown does not wait for
    // that. When `said_go_on` is set, an expired countdown sends nothing more.
    const bool pressed = AreOwnTeamFlightGroupsChosen() && DoNextButton(kTextGoOn, kTextToCraft);
    if (pressed || (countdown.IsOver() && !lobby.said_go_on)) LetTeamGoOn();
    return false;
}
