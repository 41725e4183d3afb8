// What the front end will answer once it is built. A real definition takes the place of its
// stand-in by itself.
#include "frontend/game/game_screens.h"
#include "frontend/game/launch_slots.h"
#include "frontend/game/lobby_messages.h"
#include "frontend/game/selection.h"
#include "frontend/game/sequences.h"
#include "frontend/game/team_tables.h"
#include "frontend/pilots/home_screen.h"
#include "frontend/ui/screen_parts.h"
#include "frontend/ui/screens.h"

namespace {

// A screen that isn't there yet says so and leads back to the pilots.
bool TurnBack(std::string_view reason)
{
    NoticeBox(reason);
    selection.play_mode = PlayMode::Home;
    SwitchScreen(RunRegistrationScreen, LeaveRegistrationScreen);
    return false;
}

bool PassOn(ScreenFrameFn frame, ScreenLeaveFn leave = {})
{
    SwitchScreen(std::move(frame), std::move(leave));
    return false;
}

}  // namespace

// Games with others.
[[gnu::weak]] bool RunJoinScreen(int)
{
    return TurnBack("No line to other pilots has been laid yet.");
}
[[gnu::weak]] void LeaveJoinScreen() {}
[[gnu::weak]] bool OpenLobbySession(const SessionOpening&)
{
    NoticeBox("No line to other pilots has been laid yet.");
    return false;
}
[[gnu::weak]] std::int32_t PollLobbyMessage()
{
    return 0;
}
[[gnu::weak]] void DoChatPanel(int) {}
[[gnu::weak]] void DrawLobbyPlayerList(int) {}
[[gnu::weak]] void DoBattleVote(int) {}
[[gnu::weak]] void SendGameSettings(std::int32_t) {}
[[gnu::weak]] void PruneTeamTables() {}

// The first group that the pilot's team may fly.
[[gnu::weak]] bool RunFlightGroupScreen(int)
{
    const auto team = static_cast<std::size_t>(pilot.selection.team);
    lobby.flight_groups = {};
    const auto& groups = selection.mission.groups;
    for (std::size_t group = groups.size(); group-- > 0;)
        if (groups[group].player_group && groups[group].team == team)
            lobby.flight_groups[team][0] = static_cast<std::int32_t>(group);
    return PassOn(RunCraftSelectScreen, LeaveCraftSelectScreen);
}
[[gnu::weak]] void LeaveFlightGroupScreen() {}

// And its own craft.
[[gnu::weak]] bool RunCraftSelectScreen(int)
{
    lobby.players[0].craft_choice = -1;
    BuildLaunchSlots();
    return PassOn(RunWaitScreen);
}
[[gnu::weak]] void LeaveCraftSelectScreen() {}
