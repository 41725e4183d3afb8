// A battle may leave the choice of its next mission to the side that has lost the last one.
#include <algorithm>
#include <string>

#include "base/text_table.h"
#include "frontend/game/briefing/flight_group_screen.h"
#include "frontend/game/lobby/chat_panel.h"
#include "frontend/game/lobby/lobby_flow.h"
#include "frontend/game/lobby/lobby_messages.h"
#include "frontend/game/lobby/lobby_receiver.h"
#include "frontend/game/setup/mission_choice.h"
#include "frontend/game/setup/sequences.h"
#include "frontend/game/setup/setup_choices.h"
#include "frontend/game/setup/setup_parts.h"
#include "frontend/game/setup/team_tables.h"
#include "frontend/pilots/menu_bar.h"
#include "frontend/shared/lobby_send.h"
#include "frontend/shared/selection.h"
#include "frontend/ui/dialogs.h"
#include "frontend/ui/fonts.h"
#include "frontend/ui/front_input.h"
#include "frontend/ui/front_shell.h"
#include "frontend/ui/reports.h"
#include "frontend/ui/screen_list.h"
#include "frontend/ui/screen_parts.h"
#include "frontend/ui/screens.h"
#include "frontend/ui/text_numbers.h"
#include "profile/pilot_record.h"

namespace {

// The numbers run on from 813 to 818, so an entry put in between would shift the texts after it.
enum {
    kTextYouChoose = 813,
    kTextHow,
    kTextYourSideWon,
    kTextWait,
    kTextLosersChoose,
    kTextYourLeader,
};

std::string battle_title;

void Arrive()
{
    SetFrontMousePos(kOverLargeButton);
    battle_title = GetSequenceTitle();
    selection.description_line = 0;
    LoadSetupBackground("frontres\\soloteam.bmp");
    ComposeSetupBackdrop("gameoverlay");
    StartFadeIn();
}

void ChooseMission(const MissionListEntry& mission)
{
    // The new choice is announced to the others; in solo play there is no session and nothing is
    // sent. If the mission cannot be chosen, the whole battle is broken off.
    if (ChooseBattleMission(mission))
        SendGameSettings(kToAll);
    else
        BreakOffSequence();
}

bool RunBattleMissionChoiceList(int frame)
{
    if (frame == 0) OpenMissionList(LoadBattleMemberList());
    // The list itself polls no messages, DoBattleVote does, so it closes without a choice when the
    // lobby needs attention. It is opened on frame 0 before this test, so there is something to
    // close.
    if (IsLobbyInterruptQueued()) {
        CloseMissionList();
        return false;
    }
    RunMissionList(ChooseMission);
    return false;
}

void DrawBattlePlayerList(int frame)
{
    DrawTextInRect(kLargeFont, GetFrontText(kTextPlayers), {88, 311, 430, 326}, TextAlign::Left);
    ForEachPlayerRow(331, [frame](const LobbyPlayer& player, const ScreenRect& row) {
        DrawPlayer(player, row, frame);
    });
}

void DrawHelp()
{
    DrawHelpLine(0, kTextYouChoose, front_colors.highlight_green);
    DrawHelpLine(1, kTextHow, front_colors.highlight_green);
}

void DoSoloButtons()
{
    if (DoLeaveButton(kTextBack, kTextToSetup) && AskToConfirm(kTextAskLeaveBattle))
        SwitchScreen(RunGameSetupScreen, LeaveGameSetupScreen);
    if (DoNextButton(kTextGoOn, kTextToGroups)) OpenFlightGroupScreen(Arrival::Anew);
    DoMissionListButton(RunBattleMissionChoiceList);
}

// ---- Among several players

std::uint32_t vote_ended;  // when the countdown was over; 0 before that

bool IsLeader()
{
    return GetLeader(pilot.selection.team) == GetOwnPlayerId();
}

void GoOnWith(std::int32_t mission)
{
    const auto members = LoadBattleMemberList();
    const auto chosen = std::ranges::find(members, mission, &MissionListEntry::id);
    // The id comes from a message and may be missing from this machine's list. That shows a notice
    // and ends the battle here, as does a listed mission that cannot be chosen.
    if (chosen == members.end()) ShowNotice(GetFrontText(kTextNoSuchMission));
    if (chosen == members.end() || !ChooseBattleMission(*chosen))
        BreakOffSequence();
    else
        OpenFlightGroupScreen(Arrival::Anew);
}

// The leader's proposal counts when the time is over; without a leader the host's does.
void EndVote(bool may_choose)
{
    // The host waits this much longer after its countdown, which gives a leader's MissionWanted
    // time to arrive. If the countdown ends at 50,000, MissionChosen goes out in the first frame
    // at 53,000 or later.
    constexpr std::uint32_t kPatience = 3000;
    if (countdown.Run(LobbyMessage::VoteTime)) {
        vote_ended = GetFrontTicks();
        if (may_choose)
            SendGoOn(GetLobbyHostId(), LobbyMessage::MissionWanted, GetSelectedMissionId());
    }
    if (!lobby.host || !vote_ended || GetFrontTicks() - vote_ended < kPatience) return;
    // Back to 0, so that the choice is sent once and not again in each following frame.
    vote_ended = 0;
    SendGoOn(kToAll, LobbyMessage::MissionChosen, GetSelectedMissionId());
}

// False when only computer pilots have lost, or the losers have left.
bool HasLosingPlayer()
{
    return (GetLeader(kKelmarinTeam) && MayChooseMission(kKelmarinTeam)) ||
           (GetLeader(kTovanTeam) && MayChooseMission(kTovanTeam));
}

void DrawVoteHelp(bool may_choose)
{
    // A side that may not choose is taken to have won. The losers' leader reads kTextLosersChoose
    // and kTextHow in green, the other losers kTextLosersChoose and kTextYourLeader in red, the
    // winners their two lines in red.
    const bool won = !MayChooseMission(pilot.selection.team);
    const FrontColor color = may_choose ? front_colors.highlight_green : front_colors.red;
    DrawHelpLine(0, won ? kTextYourSideWon : kTextLosersChoose, color);
    DrawHelpLine(1, won ? kTextWait : may_choose ? kTextHow : kTextYourLeader, color);
}

void DoBattleVote(int frame)
{
    constexpr int kTimeToChoose = 120'000;
    // Both outlive the screen, so the state of an earlier vote has to be reset on arrival.
    if (frame == 0) {
        vote_ended = 0;
        countdown.Start(kTimeToChoose);
    }
    const LobbyMessage message = PollLobbyMessage();
    // The host's decision ends the vote on this machine, so nothing more of the vote is run or
    // drawn in this frame.
    if (message == LobbyMessage::MissionChosen) {
        GoOnWith(lobby.chosen_mission);
        return;
    }
    if (FollowHost(message)) return;
    if (message == LobbyMessage::VoteTime) countdown.Shorten(lobby.time_left);
    // With nobody to make the choice the countdown is cut to nothing, and the host's own selection
    // goes out after the wait in EndVote.
    if (!HasLosingPlayer()) countdown.Shorten(0);

    // Worked out anew each frame, since the leader can change when players leave.
    const bool may_choose = IsLeader() && MayChooseMission(pilot.selection.team);
    EndVote(may_choose);
    DoChatPanel(frame);
    DrawVoteHelp(may_choose);
    DoLobbyLeaveButton();
    if (!may_choose) return;
    // This only proposes the mission to the host; the flight group screen opens when MissionChosen
    // comes back.
    if (DoNextButton(kTextGoOn, kTextToGroups))
        SendGoOn(GetLobbyHostId(), LobbyMessage::MissionWanted, GetSelectedMissionId());
    DoMissionListButton(RunBattleMissionChoiceList);
}

}  // namespace

bool RunBattleNextScreen(int frame)
{
    constexpr int kTextHeading = 812;
    if (frame == 0) Arrive();
    DrawTopLine(battle_title);
    DrawPanelHeading(GetFrontText(kTextHeading));
    DrawSelectedMission();
    DoMissionInfo();
    // Alone, both sides show the pilot's own faction; among several players the two factions face
    // each other.
    if (IsSolo())
        DrawPilotBetweenEmblems(frame, pilot.career_faction, pilot.career_faction);
    else
        DrawPilotBetweenEmblems(frame, Faction::Tovan, Faction::Kelmarin);
    DrawBattlePlayerList(frame);
    if (IsSolo()) {
        DrawHelp();
        DoSoloButtons();
    } else {
        DoBattleVote(frame);
    }
    return DoMenuBar(MenuBar::Setup);
}

void LeaveBattleNextScreen()
{
    LeaveSetupScreen();
}
