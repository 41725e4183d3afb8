#include "frontend/game/briefing/flight_group_lobby.h"

#include "base/text_table.h"
#include "frontend/game/briefing/flight_group_choice.h"
#include "frontend/game/lobby/chat_panel.h"
#include "frontend/game/lobby/lobby_flow.h"
#include "frontend/game/lobby/lobby_receiver.h"
#include "frontend/game/setup/setup_parts.h"
#include "frontend/shared/lobby_send.h"
#include "frontend/shared/selection.h"
#include "frontend/ui/screen_list.h"
#include "frontend/ui/screens.h"
#include "profile/pilot_record.h"

namespace {

const PerPlace<std::int32_t>& GetTeam()
{
    return lobby.teams[static_cast<std::size_t>(pilot.selection.team)];
}

void LetTeamGoOn()
{
    AssignFlightGroups();  // to those who are left without
    AnnounceFlightGroups();
    for (const std::int32_t player : GetTeam())
        if (player) SendLobbyMessage(player, LobbyMessage::TeamGoesOn);
}

}  // namespace

void DoFlightGroupLobby(int frame)
{
    constexpr int kTextGoOn = 212, kTextToCraft = 667, kTime = 120'000;
    static Countdown time;
    if (frame == 0) {
        time = {};
        if (selection.teams > 1) time.Start(kTime);
    }
    const auto message = static_cast<LobbyMessage>(PollLobbyMessage());
    if (FollowHost(message)) return;
    if (message == LobbyMessage::TeamGoesOn) {
        AssignFlightGroups();
        SwitchScreen(RunCraftSelectScreen, LeaveCraftSelectScreen);
        return;
    }
    if (message == LobbyMessage::GroupsTime) time.Shorten(lobby.value);
    const bool over = time.Run(LobbyMessage::GroupsTime);
    DoChatPanel(frame);
    DoLobbyLeaveButton();
    if (GetTeam()[0] != GetLocalPlayer()) return;
    if (over || (AreOwnTeamFlightGroupsChosen() && DoNextButton(kTextGoOn, kTextToCraft)))
        LetTeamGoOn();
}
