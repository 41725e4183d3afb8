// The screen on which a game is shaped: alone, or by its host while the others look on.
#include <string>

#include "base/bytes.h"
#include "base/text_table.h"
#include "frontend/game/briefing/launch_slots.h"
#include "frontend/game/lobby/chat_panel.h"
#include "frontend/game/lobby/lobby_flow.h"
#include "frontend/game/lobby/lobby_messages.h"
#include "frontend/game/lobby/lobby_player_list.h"
#include "frontend/game/lobby/lobby_receiver.h"
#include "frontend/game/setup/mission_choice.h"
#include "frontend/game/setup/mission_reader.h"
#include "frontend/game/setup/sequences.h"
#include "frontend/game/setup/setup_choices.h"
#include "frontend/game/setup/setup_parts.h"
#include "frontend/game/setup/team_screen.h"
#include "frontend/game/setup/team_tables.h"
#include "frontend/pilots/menu_bar.h"
#include "frontend/shared/lobby_send.h"
#include "frontend/shared/selection.h"
#include "frontend/ui/dialogs.h"
#include "frontend/ui/fonts.h"
#include "frontend/ui/front_input.h"
#include "frontend/ui/front_shell.h"
#include "frontend/ui/screen_list.h"
#include "frontend/ui/screen_parts.h"
#include "frontend/ui/text_numbers.h"
#include "frontend/ui/widgets.h"
#include "profile/pilot_record.h"
#include "profile/settings.h"

namespace {

constexpr int kTextStart = 705;

// Outlives the frame: Arrive resets it, and DoSetupButtons gets it by reference to change it.
bool options_shown;         // instead of the players
std::uint32_t last_repeat;  // when the list of players was sent

// Clears what an earlier game left in the selection and the lobby, then builds the choices up
// again. The order matters: the selection is recalled before its mission is loaded, the choices
// are opened after that, and the settings are sent once everything is in place.
void Arrive()
{
    SetFrontMousePos(kOverLargeButton);
    CompactPlayerTable();
    RecallSelection();
    LoadSelectedMission();
    selection.connection_open = selection.quick_fly = selection.under_way = false;
    lobby.started = false;
    lobby.teams = {};
    lobby.flight_groups = kNoGroups;
    lobby.battle = {};
    lobby.frames_until_start = 0;
    // Counts from the arrival, so the first repeat of the players' list comes after a full pause.
    last_repeat = GetFrontTicks();
    options_shown = false;
    // Going on with a stored game is the default on each arrival; the options page shows the row
    // only if there is one.
    settings.continue_stored = 1;
    ResetLaunchSlots();
    lobby.ready = {};
    // A lone player becomes the host of a lobby with one member, so that all code asking for
    // `lobby.host` or counting players works for him too.
    if (IsSolo()) {
        lobby.host = true;
        EnterAlone(kSoloPlayerId);
    }
    OpenGameChoices();
    SendGameSettings(kToAll);
    StartFadeIn();
}

void DrawHeadings()
{
    constexpr int kTextType = 193, kTextTypes = 194;
    DrawPanelHeading(
        GetFrontText(kTextType) + ' ' +
        InColor(TextColor::Yellow, GetFrontText(kTextTypes + pilot.selection.game_type)));
    DrawSelectedMission();
}

void DrawPilot(int frame)
{
    const std::int32_t career = pilot.career_faction;
    // Both emblems stand for a game that is not tied to the career: any with several players, and
    // a melee even when flown alone.
    if (!IsSolo() || IsMelee(pilot.selection.game_type))
        DrawPilotBetweenEmblems(frame, Faction::Tovan, Faction::Kelmarin);
    else
        DrawPilotBetweenEmblems(frame, career, kNoEmblem);
}

// ---- On to the flight

void StartGame(bool quick_fly)
{
    // A sequence is started by StartMissionSequence, and a failure there keeps the pilot on this
    // screen. A single mission is held back by its fault instead, which is shown as a notice.
    if (IsSequence(pilot.selection.game_type)) {
        // Set before the sequence starts, so that a new seed from the clock is in place by then.
        settings.random_seed = static_cast<std::int32_t>(GetFrontTicks());
        if (!StartMissionSequence()) return;
    } else if (!selection.fault.empty()) {
        ShowNotice(selection.fault);
        return;
    }
    // Must be stored before the team screen opens, because that screen passes itself over for a
    // lone pilot on a quick flight.
    selection.quick_fly = quick_fly;
    OpenTeamScreen(Arrival::Anew);
}

void DoStartButtons()
{
    constexpr int kTextQuickFly = 659;
    const bool quick_fly = DoImageButton({.rect = {85, 447, 176, 471},
                                          .up = "quickflyup",
                                          .down = "quickflydown",
                                          .tooltip = GetFrontText(kTextQuickFly),
                                          .label = GetFrontText(kTextQuickFly),
                                          .id = 8});
    // A press on quick fly skips the large button for this frame, so `quick_fly` tells for certain
    // which of the two was used.
    if (quick_fly || DoNextButton(kTextStart, kTextStart)) StartGame(quick_fly);
}

// ---- Among several players

// Repeats the list of players for whoever has come to look at the game or has missed something.
void RepeatPlayers()
{
    constexpr std::uint32_t kPause = 5000;
    // The unsigned difference stays right when the counter wraps: from 4294966296 to 100 it is
    // 1100. Once the host's word to go on has been given, nothing is repeated.
    if (lobby.said_go_on || GetFrontTicks() - last_repeat <= kPause) return;
    last_repeat = GetFrontTicks();
    SendPlayerList(kToAll);
    SendLinkCounters();
}

// Brings a guest's own selection into line with the host's, so that the rest of the screen can
// read the pilot's selection on every machine.
void TakeHostsChoice()
{
    if (lobby.host) return;
    // Compared before the values are taken over; afterwards they would always be equal.
    const bool is_new = pilot.selection.game_type != lobby.game.type ||
                        GetSelectedMissionId() != lobby.game.mission;
    pilot.selection.game_type = lobby.game.type;
    SetSelectedMissionId(lobby.game.mission);
    // Settings may arrive again with the same type and mission, and then the mission is not loaded
    // anew.
    if (is_new) {
        LoadSelectedMission();
        OpenGameChoices();
    }
    MatchOptionsToGame();
}

void StartWithHost()
{
    // The host has prepared the sequence in StartForAll already. A guest must catch up from the
    // message, and leaves the game if that fails.
    if (!lobby.host && !FollowGameStart(lobby.start)) {
        LeaveGame();
        return;
    }
    lobby.started = true;
    OpenTeamScreen(Arrival::Anew);
}

// Returns true when the screen is left.
bool Follow(LobbyMessage message)
{
    // BackToSetup is not passed on to FollowHost, because this is the screen it leads to.
    // GameStarts counts as leaving even if the guest could not follow, since LeaveGame ends the
    // screen too.
    if (message == LobbyMessage::GameSettings) TakeHostsChoice();
    if (message == LobbyMessage::GameStarts) StartWithHost();
    return message == LobbyMessage::GameStarts ||
           (message != LobbyMessage::BackToSetup && FollowHost(message));
}

// Tells the host when the mission has too few places.
bool CheckRoomForAll()
{
    enum { kTextAlone = 637, kTextOnly = 532, kTextRoom = 533 };
    const MissionListEntry* mission = FindSelectedMission();
    // Without a selected mission there are 0 places, so the check fails and the short notice for a
    // lone player's mission appears.
    const int most = mission ? GetMostPlayers(*mission) : 0;
    if (CountPlayers() <= most) return true;
    if (most <= 1) {
        ShowNotice(kTextAlone);
        return false;
    }
    std::string text = GetFrontText(kTextOnly);
    // A text without "%d" is shown as it is. Otherwise the two characters give way to the number,
    // such as 4.
    if (const std::size_t number = text.find("%d"); number != std::string::npos)
        text.replace(number, 2, std::to_string(most));
    ShowMessageBox(text, GetFrontText(kTextRoom));
    return false;
}

// The same field of the message carries the wins needed in a battle, and the number of members in
// a tournament or campaign.
std::int32_t GetSequenceValue()
{
    if (IsMemberOf(GameType::Tournament)) return pilot.tournament.member_count;
    if (IsMemberOf(GameType::Battle)) return pilot.battle.wins_needed;
    return pilot.campaign.member_count;
}

// Every machine changes the screen when the message arrives, the host's too.
void StartForAll()
{
    constexpr int kPause = 10 * kFramesPerSecond;
    // Set ahead of the checks, so the button also stays away for ten seconds when the start is
    // refused below.
    lobby.frames_until_start = kPause;  // a second press must not start the game twice
    if (!CheckRoomForAll()) return;
    // The settings go ahead of the start, so that guests have the final choice before they are
    // told to begin.
    SendGameSettings(kToAll);
    if (IsSequence(pilot.selection.game_type)) {
        if (!StartMissionSequence()) return;
        OfferStoredSequence();
    } else if (!selection.fault.empty()) {
        ShowNotice(selection.fault);
        return;
    }
    SendGoOn(kToAll, LobbyMessage::GameStarts,
             GameStart{GetSelectedMissionId(), pilot.selection.game_type,
                       pilot.selection.sequence_flag, GetSequenceValue()});
    lobby.started = true;
}

void DoHostButtons()
{
    // The question is asked only when others are in the game; a host without guests leaves at
    // once.
    if (DoLeaveButton(kTextBack, kTextHome) &&
        (!selection.under_way || AskToConfirm(kTextAskEndForAll))) {
        // The goodbye has to precede the clearing of the lobby, which it is meant for.
        SayGoodbye();
        lobby = {};
        GoHome();
        return;
    }
    // While the count runs the button is not even drawn; each frame takes one off.
    if (lobby.frames_until_start > 0)
        --lobby.frames_until_start;
    else if (DoNextButton(kTextStart, kTextStart))
        StartForAll();
}

void DoGuestButtons()
{
    constexpr int kTextLeave = 259;
    if (DoLeaveButton(kTextBack, kTextLeave) && AskToConfirm(kTextAskLeaveGame)) LeaveGame();
}

}  // namespace

// Arrives in frame 0, follows at most one lobby message, then draws and runs the parts. The
// buttons depend on the role: lone pilot, host or guest.
bool RunGameSetupScreen(int frame)
{
    if (frame == 0) Arrive();
    if (!IsSolo()) {
        selection.under_way = CountPlayers() > 1;
        RepeatPlayers();
        // If the message leads elsewhere, nothing more of this screen may run in this frame.
        if (Follow(PollLobbyMessage())) return false;
        DrawTopLine(GetText(pilot.selection.game_name));
        DoChatPanel(frame);
    }
    DrawHeadings();
    DoMissionInfo();
    DrawVersionLine();
    DrawPilot(frame);
    // A lone player has no list to switch to, so the options are always shown.
    if (IsSolo() || options_shown)
        DoGameOptionsPage();
    else
        DoLobbyPlayerList(frame);
    if (IsSolo())
        DoStartButtons();
    else if (lobby.host)
        DoHostButtons();
    else
        DoGuestButtons();
    // Only a host may open the list of missions; a guest's mission comes from TakeHostsChoice.
    if (lobby.host) DoMissionListButton(RunMissionChoiceList);
    DoSetupButtons(options_shown);
    return DoMenuBar(MenuBar::Setup);
}

void LeaveGameSetupScreen()
{
    LeaveSetupScreen();
}
