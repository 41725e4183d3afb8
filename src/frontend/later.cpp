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

}  // namespace

// Games with others.
[[gnu::weak]] bool RunJoinScreen(int)
{
    return TurnBack("No line to other pilots has been laid yet.");
}
[[gnu::weak]] void LeaveJoinScreen() {}
[[gnu::weak]] std::int32_t PollLobbyMessage()
{
    return 0;
}
[[gnu::weak]] void DoChatPanel(int) {}
[[gnu::weak]] void DrawLobbyPlayerList(int) {}
[[gnu::weak]] void DoBattleVote(int) {}
[[gnu::weak]] void DoFlightGroupLobby(int) {}
[[gnu::weak]] void DoCraftLobby(int) {}
[[gnu::weak]] void SendCraftChoice() {}
[[gnu::weak]] void SendGameSettings(std::int32_t) {}
[[gnu::weak]] void PruneTeamTables() {}
