// Where a player looks for a game of others and asks its host for admission. On a network nearby
// there is a list of games; everywhere else the settings name the host.
#include <string>

#include "base/bytes.h"
#include "base/text_table.h"
#include "frontend/game/lobby/chat_panel.h"
#include "frontend/game/lobby/lobby_flow.h"
#include "frontend/game/lobby/lobby_receiver.h"
#include "frontend/game/lobby/session_list.h"
#include "frontend/game/setup/setup_parts.h"
#include "frontend/pilots/config_screen.h"
#include "frontend/pilots/menu_bar.h"
#include "frontend/pilots/record_pages.h"
#include "frontend/shared/lobby_send.h"
#include "frontend/shared/selection.h"
#include "frontend/ui/dialogs.h"
#include "frontend/ui/fonts.h"
#include "frontend/ui/front_input.h"
#include "frontend/ui/front_shell.h"
#include "frontend/ui/front_sound.h"
#include "frontend/ui/named_bitmaps.h"
#include "frontend/ui/screen_list.h"
#include "frontend/ui/screen_parts.h"
#include "frontend/ui/screens.h"
#include "frontend/ui/text_numbers.h"
#include "frontend/ui/widgets.h"
#include "profile/pilot_record.h"
#include "profile/settings.h"

namespace {

bool RunJoinWaitScreen(int frame);

void ShowBackdrop(std::string_view chat, std::string_view overlay)
{
    LoadSetupBackground("frontres\\joinback.bmp");
    ComposeBackdrop({{"background", Layer::Opaque},
                     {"frame"},
                     {"allactive"},
                     {chat, Layer::Translucent},
                     {overlay, Layer::Translucent}});
}

bool DoPilotAndMenuBar(int frame)
{
    DrawVersionLine();
    DrawPilotBetweenEmblems(frame, Faction::Tovan, Faction::Kelmarin);
    return DoMenuBar(MenuBar::Home);
}

// Needs an open session, because the request goes to that session's host. The version and password
// travel with it, and the host's answer is picked up by RunJoinWaitScreen. Both the list and the
// direct call end up here.
void AskToJoin()
{
    lobby.host = false;
    SendLobbyMessage(GetLobbyHostId(), LobbyMessage::Request, kGameVersion, settings.password);
    SwitchScreen(RunJoinWaitScreen, LeaveSetupScreen);
}

// ---- Refusals

// Returns the first text of the notice to the player, or 0 for a message that refuses nothing.
int FindRefusal(LobbyMessage message)
{
    enum { kTextFull = 543, kTextVersion = 546, kTextPassword = 549, kTextStarted = 552 };
    switch (message) {
        case LobbyMessage::GameFull:
            return kTextFull;
        case LobbyMessage::OtherVersion:
            return kTextVersion;
        case LobbyMessage::WrongPassword:
            return kTextPassword;
        // A game under way is refused with the same notice, whether it is still being prepared or
        // already flying.
        case LobbyMessage::AlreadyStarted:
        case LobbyMessage::InFlight:
            return kTextStarted;
        case LobbyMessage::HostLeaves:
            return kTextHostHasEnded;
        default:
            return 0;
    }
}

// ---- The list of games

FrontColor GetSessionColor(const SessionListEntry& row)
{
    // The first test that fits decides. A game of another version is grey whatever its places, and
    // one whose host has not been asked is white because its places are unknown. Only a full game
    // goes on to the last line, where red means in flight and yellow means not.
    if (row.version != kGameVersion) return front_colors.grey;
    if (row.free_places == SessionListEntry::kNotAsked) return kWhite;
    if (row.free_places > 0) return front_colors.green;
    return row.in_flight ? front_colors.red : front_colors.yellow;
}

// The version is added only where it differs from this one. A version of zero or less counts as
// unknown and is shown with question marks.
std::string GetSessionText(const SessionListEntry& row)
{
    if (row.version == kGameVersion) return row.found.name;
    return row.found.name + ' ' + (row.version > 0 ? GetVersionText(row.version) : "v. ???");
}

void DrawSession(const SessionListEntry& row, const ScreenRect& rect)
{
    constexpr int kPlacesX = 285, kTimeX = 374;
    const FrontColor color = GetSessionColor(row);
    if (row.found.instance == session_list.selected) FillScreenRect(rect, front_colors.navy);
    if (row.needs_password) DrawNamedBitmap("key", rect.left - 6, rect.top + 1);
    ScreenRect column = rect;
    // The name is cut at 280, five pixels before the column with the free places.
    column.right = kPlacesX - 5;
    DrawCutText(kFont, GetSessionText(row), column, TextAlign::Left, color);
    // Without an answer from the host there is neither a number of places nor a time to show.
    if (row.free_places == SessionListEntry::kNotAsked) return;
    column = {kPlacesX, rect.top, rect.right, rect.bottom};
    DrawTextInRect(kFont, std::to_string(row.free_places), column, TextAlign::Left, color);
    column.left = kTimeX;
    // Shows the age of the host's answer. Ticks are milliseconds, so an answer that came 65000
    // ticks ago is shown as 65 seconds.
    DrawTextInRect(kFont, FormatElapsedTime((GetFrontTicks() - row.answer_time) / 1000), column,
                   TextAlign::Left, color);
}

// Returns the instance of the game that was clicked, or 0.
std::uint32_t DoSessionRows(int frame)
{
    constexpr int kTextGames = 16, kBar = 5, kPitch = 15;
    constexpr std::size_t kRows = 6;
    static int first_row;
    const auto& rows = session_list.rows;
    // The position outlives the screen because it is static, so it goes back to the top on arrival
    // and whenever all rows fit without the bar.
    if (frame == 0 || rows.size() <= kRows) first_row = 0;
    DrawTextInRect(kFont, GetFrontText(kTextGames), {88, 94, 416, 109}, TextAlign::Left);
    if (rows.size() > kRows)
        first_row =
            DoScrollBar({421, 114, 430, 204}, first_row, static_cast<int>(rows.size()), kBar);
    std::uint32_t clicked = 0;
    ScreenRect rect{88, 114, 419, 128};
    // Draws at most six rows from the first visible one. With nine games and first_row at 2, these
    // are rows 2 to 7, with their tops at 114, 129 and so on down to 189.
    for (std::size_t i = static_cast<std::size_t>(first_row);
         i < rows.size() && i < static_cast<std::size_t>(first_row) + kRows; ++i) {
        DrawSession(rows[i], rect);
        if (DoListRow(rect)) clicked = rows[i].found.instance;
        rect = MoveScreenRect(rect, 0, kPitch);
    }
    if (clicked) PlayButtonSound("jewelsound");
    return clicked;
}

// A click on the selected game deselects it, and a click on another selects that one. Unless that
// game is full, the cursor then jumps to the large button, so that a second click can join.
void DoSessionList(int frame)
{
    const std::uint32_t clicked = DoSessionRows(frame);
    if (!clicked) return;
    if (clicked == session_list.selected) {
        DeselectSession();
        return;
    }
    SelectSession(clicked);
    // The row is looked up again, because the selection may not have succeeded and then there is
    // nothing to join.
    const SessionListEntry* row = FindSelectedSession();
    if (!row || row->free_places == 0) return;
    ClearClicks();  // this one must not press the button that joins
    SetFrontMousePos(kOverLargeButton);
}

// ---- The selected game

void DrawSessionPlayers()
{
    DrawTextInRect(kFont, GetFrontText(kTextPlayers), {88, 218, 430, 233}, TextAlign::Left);
    ForEachPlayerRow(238, [](const LobbyPlayer& player, const ScreenRect& row) {
        DrawCutText(kFont, GetPilotLine(player.rank, GetText(player.name), TextColor::Yellow), row,
                    TextAlign::Left);
    });
}

void DoSessionDetails()
{
    constexpr int kTextMission = 187;
    std::string heading = GetFrontText(kTextMission);
    // Until a mission is announced, only the bare heading is drawn. A mission that is announced
    // but not found in the list still gets its description area, just without a title.
    const bool announced = lobby.game.mission != LobbySessionInfo::kNoMission;
    const MissionListEntry* mission = announced ? FindSelectedMission() : nullptr;
    if (mission) heading += ' ' + InColor(TextColor::Yellow, mission->title);
    DrawCutText(kFont, heading, {88, 309, 430, 324}, TextAlign::Left);
    if (announced) DoDescription({88, 328, 430, 426});
}

// Takes one message from the host of the selected game. New settings refresh the details below the
// list. Any message that the host leaves or that the game moves on clears the selection, after
// which RunSessionList goes back to refreshing the list.
void FollowSelectedHost()
{
    const LobbyMessage message = PollLobbyMessage();
    switch (message) {
        case LobbyMessage::GameSettings:
            TakeSettingsOfSession();
            break;
        case LobbyMessage::HostLeaves:
        case LobbyMessage::GameStarts:
        case LobbyMessage::NextTournamentMission:
        case LobbyMessage::NextBattleMission:
        case LobbyMessage::BattleMissionAgain:
        case LobbyMessage::FlyAgain:
        case LobbyMessage::GameEnds:
            DeselectSession();
            break;
        default:
            break;
    }
}

// Runs the button that asks the hosts of all listed games.
void DoSearchButton()
{
    constexpr int kTextSearch = 734;
    constexpr SideButton kSearch{11, 114, "join1u", "join1d", kTextSearch};
    MenuLights lights{};
    SetActionLight(lights, kSearch);
    DrawMenuLights(lights);
    if (DoActionButton(kSearch)) RescanSessions();
}

void DoListButtons()
{
    constexpr int kTextJoin = 18;
    if (DoLeaveButton(kTextBack, kTextHome)) {
        DeselectSession();
        GoHome();
        return;
    }
    const SessionListEntry* row = FindSelectedSession();
    const bool may_join =
        row && row->free_places != 0 && !row->in_flight && row->version == kGameVersion;
    // The button is not even run while joining is impossible, so it cannot be pressed for a game
    // that is full, flying or of another version.
    if (!may_join || !DoNextButton(kTextJoin, kTextJoin)) return;
    // The name is kept in the pilot's selection because later notices, such as that of
    // TellNoLongerInGame, take it from there.
    SetText(pilot.selection.game_name, row->found.name);
    AskToJoin();
}

bool RunSessionList(int frame)
{
    constexpr ScreenPoint kOverFirstGame{415, 121};
    if (frame == 0) {
        SetFrontMousePos(kOverFirstGame);
        // ReturnToJoinScreen sets comes_back, so a player who returns from a game finds the old
        // list. Anyone else starts with an empty one.
        if (!lobby.comes_back) ForgetSessions();
        DeselectSession();
        selection.connection_open = false;  // other connections have no list
        selection.under_way = false;
        ShowBackdrop("chatbox", "joinoverlay");
        StartFadeIn();
    }
    // Either the selected host is listened to or the list is refreshed, never both in one frame.
    if (FindSelectedSession())
        FollowSelectedHost();
    else
        RefreshSessionList();
    // The selection is looked up afresh here and again before the chat, because the host's message
    // or a click in the list may have changed it in this same frame.
    if (const SessionListEntry* selected = FindSelectedSession()) DrawTopLine(selected->found.name);
    DoSessionList(frame);
    DrawSessionPlayers();
    DoSessionDetails();
    if (FindSelectedSession()) DoChatPanel(frame);
    DoSearchButton();
    DoListButtons();
    return DoPilotAndMenuBar(frame);
}

// ---- Straight to the host whom the settings name

// Asks for an address that is missing. Returns false when the screen is left for it, or for good.
bool EnsureAddress()
{
    enum { kTextNoAddress = 693, kTextNoNumber = 696 };
    const bool modem = settings.networktype == kModem;
    // A serial cable has no address to ask for. The other connections that get here need a
    // telephone number or an IP address that is not empty.
    if (settings.networktype == kSerialCable || !GetChosenAddress().empty()) return true;
    if (AskToConfirm(modem ? kTextNoNumber : kTextNoAddress)) {
        // Switching to the join screen makes it start again at frame 0. RunJoinScreen then reads
        // the connection type anew and, if there is still no list, checks the address once more.
        SwitchScreen(RunJoinScreen, LeaveJoinScreen);  // the player may choose the list instead
        QueuePopup(RunConfigScreen);
    } else {
        GoHome();
    }
    return false;
}

void CallHost()
{
    // Any earlier session is closed and the lobby cleared before the new one opens, so that no
    // players or flags of another game remain. The opening is used as it comes, as a guest without
    // a game name, because the address alone finds the host.
    CloseLobbySessionNoHandshake();
    lobby = {};
    if (OpenLobbySession(MakeSessionOpening())) {
        SendLobbyMessage(GetLobbyHostId(), LobbyMessage::ChatQuestion);
        AskToJoin();
    } else {
        GoHome();
    }
}

// The text has to be on the screen before the call, during which no frame is drawn.
bool RunJoinDirectScreen(int frame)
{
    constexpr int kTextConnecting = 645, kTextCallingHost = 740, kCallFrame = 5;
    if (frame == 0) ShowBackdrop("", "");
    DrawTextCentered(kLargeFont, GetFrontText(kTextConnecting), kWholeScreen);
    DrawConnectionLines(settings.networktype == kTcpIp ? kTextCallingHost : kTextOpeningLine);
    // Frames 0 to 4 have already drawn the text when frame 5 makes the call. CallHost leaves the
    // screen whether the call succeeds or fails.
    if (frame == kCallFrame) CallHost();
    return false;
}

// ---- Waiting for the host's word

// Runs the settings with the cursor in the password. They put it elsewhere in their first frame.
bool RunPasswordScreen(int frame)
{
    if (frame == 1) SetEditFocus(kPasswordField);
    return RunConfigScreen(frame);
}

// Ends the wait after a refusal, a cancel or a timeout. The last two pass None, for which
// FindRefusal returns 0, so no notice appears. ReturnToJoinScreen leads to the list on a nearby
// network and to the home screen otherwise.
void EndWaiting(LobbyMessage answer)
{
    CloseLobbySessionNoHandshake();
    if (const int refusal = FindRefusal(answer)) ShowNotice(refusal);
    ReturnToJoinScreen();
    // Queued after the switch, so that the settings belong to the new screen. Only a wrong
    // password is something the player can correct there.
    if (answer == LobbyMessage::WrongPassword) QueuePopup(RunPasswordScreen);
}

bool RunJoinWaitScreen(int frame)
{
    constexpr int kTextWaiting = 20, kLongestWait = 20 * kFramesPerSecond;
    if (frame == 0) {
        ShowBackdrop("chatbox", "");
        StartFadeIn();
    }
    DrawTextCentered(kLargeFont, GetFrontText(kTextWaiting), {84, 107, 434, 433});
    const LobbyMessage message = PollLobbyMessage();
    // The message alone is not enough: the session must also list this player as admitted before
    // the set-up screen may open.
    if (message == LobbyMessage::Admitted && IsAdmitted(GetLobbyLocalId())) {
        SwitchScreen(RunGameSetupScreen, LeaveGameSetupScreen);
        return false;
    }
    if (FindRefusal(message)) {
        EndWaiting(message);
        return false;
    }
    // The limit is counted in frames, 20 times the frames of one second, which makes twenty
    // seconds at full speed. The test for equality relies on the frame number rising by one each
    // time.
    if (DoLeaveButton(kTextCancel, kTextCancel) || frame == kLongestWait) {
        EndWaiting(LobbyMessage::None);
        return false;
    }
    return DoPilotAndMenuBar(frame);
}

}  // namespace

bool RunJoinScreen(int frame)
{
    if (settings.networktype == kIpx) return RunSessionList(frame);  // games on a network nearby
    // The address is checked only on arrival. When the check fails, the screen has already been
    // switched, so nothing more may be drawn or called.
    if (frame == 0 && !EnsureAddress()) return false;
    return RunJoinDirectScreen(frame);
}

void LeaveJoinScreen()
{
    StopSearching();
    LeaveSetupScreen();
}
