// A battle may leave the choice of its next mission to the side that has lost the last one.
#include <string>

#include "base/text_table.h"
#include "frontend/game/game_screens.h"
#include "frontend/game/lobby_messages.h"
#include "frontend/game/mission_choice.h"
#include "frontend/game/selection.h"
#include "frontend/game/sequences.h"
#include "frontend/game/setup_choices.h"
#include "frontend/game/setup_parts.h"
#include "frontend/pilots/menu_bar.h"
#include "frontend/ui/dialogs.h"
#include "frontend/ui/fonts.h"
#include "frontend/ui/front_input.h"
#include "frontend/ui/screen_parts.h"
#include "frontend/ui/screens.h"
#include "profile/pilot_record.h"

namespace {

// Fetched once on arrival, then drawn in each frame.
std::string battle_title;

void Arrive()
{
    SetFrontMousePos({37, 445});
    battle_title = GetSequenceTitle();
    selection.description_line = 0;
    LoadSetupBackground("frontres\\soloteam.bmp");
    ComposeSetupBackdrop("gameoverlay");
    StartFadeIn();
}

// Called back by the mission list. If ChooseBattleMission accepts the mission, the new settings go
// to all players and this screen stays; otherwise the game setup takes over.
void ChooseMission(const MissionListEntry& mission)
{
    if (ChooseBattleMission(mission))
        SendGameSettings(kToAll);
    else
        SwitchScreen(RunGameSetupScreen, LeaveGameSetupScreen);
}

bool RunBattleMissionChoiceList(int frame)
{
    // The list is filled in its first frame only; later frames work on what was opened then.
    if (frame == 0) OpenMissionList(LoadBattleMemberList());
    RunMissionList(ChooseMission);
    return false;
}

void DrawBattlePlayerList(int frame)
{
    constexpr int kTextPlayers = 201, kPlayersInColumn = 4, kColumnWidth = 172, kRowPitch = 15;
    constexpr ScreenRect kFirst{88, 331, 258, 345};
    DrawTextInRect(15, GetFrontText(kTextPlayers), {88, 311, 430, 326}, TextAlign::Left);
    int row = 0;
    for (const LobbyPlayer& player : lobby.players) {
        // An id of 0 marks a free place. It is skipped without counting a row, so the players
        // stand without gaps.
        if (player.id == 0) continue;
        DrawPlayer(player,
                   MoveScreenRect(kFirst, row / kPlayersInColumn * kColumnWidth,
                                  row % kPlayersInColumn * kRowPitch),
                   frame);
        ++row;
    }
}

void DrawHelpLines()
{
    constexpr int kTextYouChoose = 813, kTextHow = 814;
    constexpr ScreenRect kLine{84, 400, 434, 414};
    DrawTextCentered(12, GetFrontText(kTextYouChoose), kLine, front_colors.highlight_green);
    DrawTextCentered(12, GetFrontText(kTextHow), MoveScreenRect(kLine, 0, 15),
                     front_colors.highlight_green);
}

void DoButtons()
{
    constexpr int kTextBack = 569, kTextBackToSetup = 260, kTextLeaveBattle = 681;
    constexpr int kTextGoOn = 212, kTextToGroups = 475;
    // The question appears only after the button was used, as && stops at a false left side. Both
    // must be true to leave the battle.
    if (DoLeaveButton(kTextBack, kTextBackToSetup) && ConfirmBox(kTextLeaveBattle)) {
        lobby.stopped = true;
        SwitchScreen(RunGameSetupScreen, LeaveGameSetupScreen);
    }
    if (DoNextButton(kTextGoOn, kTextToGroups))
        SwitchScreen(RunFlightGroupScreen, LeaveFlightGroupScreen);
    DoMissionListButton(RunBattleMissionChoiceList);
}

}  // namespace

bool RunBattleNextScreen(int frame)
{
    constexpr int kTextHeading = 812;
    // Must come before the drawing, which needs the title and the backdrop.
    if (frame == 0) Arrive();
    DrawCutText(12, battle_title, {158, 52, 491, 68}, TextAlign::Center);
    DrawTextCentered(15, GetFrontText(kTextHeading), {84, 90, 434, 108});
    DrawSelectedMission();
    DrawMissionInfo();
    DrawPilotLine(frame, pilot.career_faction, pilot.career_faction);
    DrawBattlePlayerList(frame);
    // A single player picks the mission directly with the buttons. With several players the choice
    // goes through a vote, and neither the help lines nor these buttons appear.
    if (IsSolo()) {
        DrawHelpLines();
        DoButtons();
    } else {
        DoBattleVote(frame);
    }
    return DrawMainMenuBar(MenuBar::Setup);
}

void LeaveBattleNextScreen()
{
    LeaveSetupScreen();
}
