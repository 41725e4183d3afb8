/*
 * Seats the players in the teams of the selected mission, or passes itself over when there is
 * nothing to choose. OpenTeamScreen notes why it is opened; the first frame then takes up a stored
 * sequence, plays the cutscene, settles the teams and either moves on or shows the page. Later
 * frames follow the lobby's messages, draw the places and let the host drag, clear or assign. The
 * seating lives in `lobby.teams`, and `selection.teams_passed` remembers that there was no choice.
 * Among several players the move onward waits for the message with the final teams; a lone pilot
 * goes directly.
 */
#include "frontend/game/setup/team_screen.h"

#include <algorithm>
#include <string>
#include <utility>
#include <vector>

#include "base/bytes.h"
#include "base/text_table.h"
#include "frontend/game/briefing/flight_group_screen.h"
#include "frontend/game/lobby/chat_panel.h"
#include "frontend/game/lobby/lobby_flow.h"
#include "frontend/game/lobby/lobby_receiver.h"
#include "frontend/game/lobby/movie_sync.h"
#include "frontend/game/setup/player_drag.h"
#include "frontend/game/setup/sequences.h"
#include "frontend/game/setup/setup_parts.h"
#include "frontend/game/setup/team_tables.h"
#include "frontend/pilots/menu_bar.h"
#include "frontend/shared/lobby_send.h"
#include "frontend/shared/selection.h"
#include "frontend/ui/dialogs.h"
#include "frontend/ui/fonts.h"
#include "frontend/ui/front_input.h"
#include "frontend/ui/front_sound.h"
#include "frontend/ui/named_bitmaps.h"
#include "frontend/ui/screen_list.h"
#include "frontend/ui/screen_parts.h"
#include "frontend/ui/screens.h"
#include "frontend/ui/text_numbers.h"
#include "frontend/ui/widgets.h"
#include "profile/pilot_record.h"

namespace {

constexpr int kLineHeight = 15;

// ShowPage must be used to change it, since the backdrop differs between the pages.
enum Page { kTeamPage, kDescriptionPage } page;
// Kept here because the screen's function receives only a frame number; Arrive reads it in frame
// 0.
Arrival arrival;

// ---- The lines of the teams: each has one for its name, and one for each place

constexpr int kNameLine = -1;
// `place` is an index into the team's row of `lobby.teams`, except for kNameLine, which stands for
// the heading.
struct TeamLine {
    std::size_t team;
    int place;
    ScreenRect rect;
};

// The backdrop and the places both take their rectangles from here, so the drawn slots and the
// targets for dropping always match.
std::vector<TeamLine> GetTeamLines()
{
    constexpr ScreenRect kFirst{90, 207, 256, 221};
    constexpr int kColumnWidth = 172;
    constexpr std::size_t kTeamsInColumn = 4, kMostInOneColumn = 6;
    const auto teams = static_cast<std::size_t>(selection.teams);
    std::vector<TeamLine> lines;
    ScreenRect rect = kFirst;
    for (std::size_t team = 0; team < teams; ++team) {
        // Up to six teams stay in one column. With seven, teams 0 to 3 stand at the left and 4 to
        // 6 start again at the top, at 90 + 172 = 262.
        if (teams > kMostInOneColumn && team == kTeamsInColumn)
            rect = MoveScreenRect(kFirst, kColumnWidth, 0);
        // Starts at -1 for the name, so a team with 2 places yields three lines: -1, 0 and 1.
        for (int place = kNameLine; place < selection.team_places[team]; ++place) {
            lines.push_back({team, place, rect});
            rect = MoveScreenRect(rect, 0, kLineHeight);
        }
    }
    return lines;
}

void ShowPage(Page shown)
{
    // Stored first, because the function given to the backdrop reads `page`.
    page = shown;
    ComposeSetupBackdrop("teamoverlay", [] {
        if (page != kTeamPage) return;
        for (const auto& [team, place, rect] : GetTeamLines())
            if (place != kNameLine)
                DrawNamedBitmapTranslucent(place == 0 ? "captoverlay" : "slotoverlay",
                                           rect.left - 2, rect.top);
    });
}

// ---- Dragging a player to a place

constexpr PlayerDrag kDrag{
    .widget = 2, .begins = LobbyMessage::PlayerDragged, .ends = LobbyMessage::PlayerDropped};

void DoPlayer(const LobbyPlayer& player, const ScreenRect& rect, int frame)
{
    // The line is run first, as that also draws it for guests; only a host's press goes further.
    if (!DoPlayerLine(player, rect, frame) || !lobby.host) return;
    // From here until the drop the player belongs to no team: the others are told, and then the
    // place is freed on this machine. An empty place can thus be filled by someone else in the
    // meantime.
    PickUpPlayer(kDrag, player.id);
    SendLobbyMessage(kToAll, LobbyMessage::PlayerTakenOut, player.id, kOutOfTeams);
    RemoveFromTeams(player.id);
}

void DoUnassignedPlayers(int frame)
{
    constexpr int kTextWithoutTeam = 474, kPlayersInColumn = 4, kColumnWidth = 171;
    constexpr ScreenRect kFirst{88, 134, 258, 148};
    DrawTextInRect(kLargeFont, GetFrontText(kTextWithoutTeam), {88, 114, 430, 128},
                   TextAlign::Left);
    int row = 0;
    for (const LobbyPlayer& player : lobby.players) {
        // The dragged player has no team either and would show up in this list, though he is being
        // carried by the mouse.
        if (player.id == 0 || player.id == lobby.dragged_player || FindTeam(player.id) != kNoTeam)
            continue;
        DoPlayer(player,
                 MoveScreenRect(kFirst, row / kPlayersInColumn * kColumnWidth,
                                row % kPlayersInColumn * kLineHeight),
                 frame);
        // Counts only those shown, so the list closes up when someone gets a team.
        ++row;
    }
}

// A stored battle adds the wins of the side so far, and plain combat shows the name alone.
// Elsewhere the number comes first, counted from 1: team 0 is shown as 1.
std::string GetTeamHeading(std::size_t team)
{
    constexpr int kTextWins = 776;
    const auto& record = selection.mission.teams[team];
    // A team without a record gets an empty name.
    const std::string name(record ? GetText(record->name) : "");
    if (const auto& battle = lobby.battle; IsMemberOf(GameType::Battle) && battle.stored)
        return name + " - " + InColor(TextColor::Yellow, GetFrontText(kTextWins)) + ": " +
               std::to_string(team == kKelmarinTeam ? battle.kelmarin_wins : battle.tovan_wins);
    if (pilot.selection.game_type == GameType::Combat) return name;
    return GetFrontText(kTextTeam) + ' ' + std::to_string(team + 1) + ": " + name;
}

// The player may have left during the drag.
void DropHere(const TeamLine& line)
{
    if (FindPlayer(lobby.dragged_player)) {
        PlaceInTeam(lobby.dragged_player, static_cast<int>(line.team),
                    static_cast<std::size_t>(line.place));
        PlayButtonSound("slotsound");
    }
    // Ends the drag even if the player is gone, or it would go on with nobody to drop.
    EndDrag(kDrag);
}

// Drawing and dropping go line by line over the same list that the backdrop was made from.
void DoTeamSlots(int frame)
{
    for (const TeamLine& line : GetTeamLines()) {
        if (line.place == kNameLine) {
            DrawTextInRect(kFont, GetTeamHeading(line.team), line.rect, TextAlign::Left);
            continue;
        }
        // Handled before the place is read, so that a player dropped here appears in the same
        // frame.
        if (IsDroppedOn(kDrag, line.rect)) DropHere(line);
        const auto place = static_cast<std::size_t>(line.place);
        // A free place holds no player's id, and FindPlayer returns null for it.
        if (const LobbyPlayer* player = FindPlayer(lobby.teams[line.team][place]))
            DoPlayer(*player, line.rect, frame);
    }
}

// ---- What there is to choose

enum class Teams { Open, Settled, NothingToReturnTo };

// A lone pilot flies combat missions for the side of the current career, without a choice.
bool FliesForCareer()
{
    return IsSolo() && selection.teams > 1 && pilot.selection.game_type == GameType::Combat;
}

// There is no choice for a lone player with one team, a pilot bound to the career's side, a game
// of each for himself, a training with one team that has room for the whole lobby, or a quick
// flight alone. A lone pilot facing two training teams does have one, unless he flies quickly.
bool IsChoiceNeeded()
{
    const bool one_team = selection.teams == 1, one_player = CountPlayers() == 1;
    const int most_places = *std::ranges::max_element(selection.team_places);
    const bool all_together = pilot.selection.game_type == GameType::Training && one_team &&
                              most_places == static_cast<int>(kLobbyPlayers);
    const bool decided = (one_team && one_player) || FliesForCareer() || IsEachForHimself() ||
                         all_together || (IsSolo() && selection.quick_fly);
    return !decided;
}

// A player who comes back finds the teams as they were, or goes further back if there was no
// choice.
Teams SettleTeams()
{
    const bool returns = arrival == Arrival::Back;
    // Reads the note from the last visit and clears it in one step; the new answer is written
    // further down.
    const bool had_choice = !std::exchange(selection.teams_passed, false);
    // Without this a lone pilot going back would have the teams settled at once and be sent
    // forward again.
    if (returns && IsSolo() && !had_choice) return Teams::NothingToReturnTo;
    if (returns) {
        // The seating is kept on a return, but players may have left since and must not hold
        // places.
        DropDepartedTeamMembers();
    } else {
        lobby.teams = {};
        // The career's side gets the lone pilot in its first place; in other games the players are
        // spread over the teams in turn.
        if (FliesForCareer())
            PlaceInTeam(kSoloPlayerId,
                        pilot.career_faction == Faction::Kelmarin ? kKelmarinTeam : kTovanTeam, 0);
        else
            AssignTeamsInTurn();
    }
    // A player without a team counts as team 0 here, so the stored number can be used as an index.
    pilot.selection.team = std::max(FindTeam(GetOwnPlayerId()), 0);
    selection.teams_passed = !IsChoiceNeeded();
    return selection.teams_passed ? Teams::Settled : Teams::Open;
}

// A stored battle or campaign goes on where it was left.
void TakeUpSequence()
{
    // A battle that is not continued starts with an empty score, so that no wins of an earlier one
    // remain.
    if (IsMemberOf(GameType::Battle) && !ContinueStoredBattle()) lobby.battle = {};
    if (IsMemberOf(GameType::Campaign)) ContinueStoredCampaign();
}

// Returns false when the screen is passed over.
bool Arrive()
{
    lobby.chat_tab = ChatTabMode::All;
    // Only a fresh arrival takes up a sequence. Doing so on a return would set it up a second
    // time.
    if (arrival == Arrival::Anew) TakeUpSequence();
    if (IsSequence(pilot.selection.game_type)) {  // its next mission cannot be flown
        BreakOffSequence();
        return false;
    }
    const bool new_mission = arrival == Arrival::Anew || arrival == Arrival::NextInCampaign;
    // Going back or replaying does not show the film again. If playing it reports failure, the
    // game is left.
    if (new_mission && !PlayMissionCutscene(kBeforeMission)) {
        LeaveGame();
        return false;
    }
    // Within a campaign the seating carries over, so the flight groups come next. The note tells a
    // later return that no choice was made here.
    if (arrival == Arrival::NextInCampaign || arrival == Arrival::CampaignReplay) {
        selection.teams_passed = true;
        OpenFlightGroupScreen(arrival);
        return false;
    }
    // Clears any drag left from an earlier visit before players are drawn.
    lobby.dragged_player = 0;
    lobby.dragged_players.clear();
    selection.description_line = 0;
    // Settled before the picture is loaded, so a screen that is passed over never appears.
    const Teams teams = SettleTeams();
    if (teams == Teams::NothingToReturnTo)
        SwitchScreen(RunGameSetupScreen, LeaveGameSetupScreen);
    else if (teams == Teams::Settled)
        GoToFlightGroups();
    // Another screen has been chosen by now, and the caller must stop.
    if (teams != Teams::Open) return false;

    SetFrontMousePos(kOverLargeButton);
    LoadSetupBackground("frontres\\soloteam.bmp");
    ShowPage(kTeamPage);
    StartFadeIn();
    return true;
}

// ---- Texts and buttons

void DrawHelp()
{
    // The three texts follow one another: 467, 468 and 469.
    enum { kTextHowToDrag = 467, kTextYouChoose, kTextHostChooses };
    if (lobby.host) {
        if (!IsSolo()) DrawHelpLine(0, kTextYouChoose, front_colors.highlight_green);
        DrawHelpLine(1, kTextHowToDrag, front_colors.highlight_green);
        return;
    }
    // A guest who leads the team is told so; the other line tells every guest that the host
    // decides.
    const int team = FindTeam(GetOwnPlayerId());
    if (team != kNoTeam && GetLeader(team) == GetOwnPlayerId())
        DrawHelpLine(0, kTextYouLead, front_colors.red);
    DrawHelpLine(1, kTextHostChooses, front_colors.red);
}

void DoTeamSetupButtons()
{
    constexpr int kTextShowTeams = 797, kTextShowDescription = 798;
    constexpr SideButton kTeams{11, 114, "team1u", "team1d", kTextShowTeams},
        kDescription{12, 142, "team2u", "team2d", kTextShowDescription},
        kAssign{17, 306, "assignu", "assignd", kTextAssignAtRandom},
        kClear{16, 334, "clearu", "cleard", kTextClearPlaces};
    // Only a battle has a second page. In other games `page` stays at the teams, which Arrive has
    // set.
    const bool battle = IsMemberOf(GameType::Battle), may_assign = lobby.host && page == kTeamPage;
    MenuLights lights{};
    if (battle) {
        SetPageLight(lights, kTeams, page == kTeamPage);
        SetPageLight(lights, kDescription, page == kDescriptionPage);
    }
    if (may_assign) {
        SetActionLight(lights, kAssign);
        SetActionLight(lights, kClear);
    }
    DrawMenuLights(lights);

    // `may_assign` keeps guests, and a host on the description page, from changing the places.
    if (may_assign && DoActionButton(kClear)) ClearTeams();
    if (may_assign && DoActionButton(kAssign)) AssignTeamsRandomly();
    if (!battle) return;
    if (DoPageButton(kDescription, page == kDescriptionPage)) ShowPage(kDescriptionPage);
    if (DoPageButton(kTeams, page == kTeamPage)) ShowPage(kTeamPage);
}

void DoBackButton()
{
    if (!lobby.host) {
        DoLobbyLeaveButton();
        return;
    }
    if (!DoLeaveButton(kTextBack, kTextToSetup)) return;
    // Leaving a campaign needs a confirmation; other games go back at once.
    if (IsMemberOf(GameType::Campaign) && !AskToConfirm(kTextAskLeaveCampaign)) return;
    if (IsSolo())
        SwitchScreen(RunGameSetupScreen, LeaveGameSetupScreen);
    else
        SendGoOn(kToAll, LobbyMessage::BackToSetup);
}

void DoGoOnButton()
{
    // The conditions are tested in this order so that the button is drawn only for a host whose
    // teams are complete.
    if (!lobby.host || !AreTeamsComplete() || !DoNextButton(kTextGoOn, kTextToGroups)) return;
    if (!IsSolo()) {
        // Sends the seating and stays; Follow changes the screen when TeamsFinal arrives.
        SendTeamTable();
        return;
    }
    // No message comes when flying alone, so the team is stored here as Follow does for several
    // players.
    pilot.selection.team = FindTeam(kSoloPlayerId);
    GoToFlightGroups();
}

// Returns true when the screen is left.
bool Follow(LobbyMessage message)
{
    if (message != LobbyMessage::TeamsFinal) return FollowHost(message);
    // Stored before the next screen opens, since the team may have changed since SettleTeams.
    pilot.selection.team = std::max(FindTeam(GetOwnPlayerId()), 0);
    GoToFlightGroups();
    return true;
}

void DoSequenceDescriptionPage()
{
    DrawTextInRect(kLargeFont, GetFrontText(kTextAboutMission), {88, 207, 430, 224},
                   TextAlign::Left);
    DoDescription({88, 225, 430, 433});
}

}  // namespace

void OpenTeamScreen(Arrival reason)
{
    // Must be set before the switch, as the first frame reads it.
    arrival = reason;
    SwitchScreen(RunTeamSetupScreen, LeaveTeamSetupScreen);
}

bool RunTeamSetupScreen(int frame)
{
    constexpr int kTextTeams = 465, kTextSides = 466;
    // Arrive has already chosen the next screen when it returns false.
    if (frame == 0 && !Arrive()) return false;
    if (!IsSolo()) {
        if (Follow(PollLobbyMessage())) return false;
        DoChatPanel(frame);
    }
    DrawMissionTitle();
    const bool combat = pilot.selection.game_type == GameType::Combat;
    DrawPanelHeading(GetFrontText(combat ? kTextSides : kTextTeams));
    // Runs on both pages, so the host can still pick up a player without a team while the
    // description is shown.
    DoUnassignedPlayers(frame);
    if (page == kTeamPage) {
        DrawHelp();
        DoTeamSlots(frame);
    } else {
        DoSequenceDescriptionPage();
    }
    DrawPilotOfTeam(frame, FindTeam(GetOwnPlayerId()));
    DoBackButton();
    DoGoOnButton();
    DoTeamSetupButtons();
    if (DoMenuBar(MenuBar::Setup)) return true;
    // Comes last, so that the places have had their turn at a drop and the carried player is drawn
    // over the rest.
    DoDrag(kDrag, frame);
    return false;
}

void LeaveTeamSetupScreen()
{
    LeaveSetupScreen();
}
