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
[[gnu::weak]] bool RunCreateGameScreen(int)
{
    return TurnBack("No line to other pilots has been laid yet.");
}
[[gnu::weak]] void SendGameSettings(std::int32_t) {}
[[gnu::weak]] void PruneTeamTables() {}

// Setting up.
[[gnu::weak]] bool RunGameSetupScreen(int)
{
    return TurnBack("The hangars are still being built. Your pilot is on the Register and waits.");
}
[[gnu::weak]] void LeaveGameSetupScreen() {}
[[gnu::weak]] bool RunTeamSetupScreen(int)
{
    return PassOn(RunFlightGroupScreen, LeaveFlightGroupScreen);
}
[[gnu::weak]] void LeaveTeamSetupScreen() {}
[[gnu::weak]] bool RunBattleNextScreen(int)
{
    return PassOn(RunFlightGroupScreen, LeaveFlightGroupScreen);
}
[[gnu::weak]] void LeaveBattleNextScreen() {}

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

// Flying.
[[gnu::weak]] void ResetLaunchSlots() {}
[[gnu::weak]] void BuildLaunchSlots() {}
[[gnu::weak]] void ClearLaunchResults() {}
[[gnu::weak]] void ClearLaunchChoices() {}
[[gnu::weak]] bool RunWaitScreen(int)
{
    return PassOn(RunLaunchScreen);
}
[[gnu::weak]] bool RunLaunchScreen(int)
{
    return PassOn(RunDebriefScreen, LeaveDebriefScreen);
}
[[gnu::weak]] bool RunDebriefScreen(int)
{
    StoreSequence();
    return PassOn(RunGameSetupScreen, LeaveGameSetupScreen);
}
[[gnu::weak]] void LeaveDebriefScreen() {}

// Sequences.
[[gnu::weak]] bool StartMissionSequence()
{
    return false;
}
[[gnu::weak]] bool PickNextSequenceMission()
{
    return false;
}
[[gnu::weak]] bool IsCampaignOfTovan()
{
    return true;
}
[[gnu::weak]] bool ExchangeBattleState()
{
    return false;
}
[[gnu::weak]] bool ExchangeCampaignState()
{
    return false;
}
[[gnu::weak]] void StoreSequence() {}
[[gnu::weak]] bool IsSequenceOver()
{
    return false;
}
[[gnu::weak]] std::array<int, 2> CountBattleWins(const BattleState&)
{
    return {};
}
[[gnu::weak]] BattleRecord* FindStoredBattle()
{
    return nullptr;
}
[[gnu::weak]] CampaignRecord* FindStoredCampaign()
{
    return nullptr;
}
[[gnu::weak]] bool RunNextMissionScreen(int)
{
    return PassOn(RunTeamSetupScreen, LeaveTeamSetupScreen);
}
[[gnu::weak]] void LeaveNextMissionScreen() {}
[[gnu::weak]] bool RunReplayMissionScreen(int)
{
    return PassOn(RunTeamSetupScreen, LeaveTeamSetupScreen);
}
[[gnu::weak]] void LeaveReplayMissionScreen() {}
