/*
 * Runs the screen on which a team sees its briefing and its leader hands out flight groups, alone
 * or with a lobby. The first frame prepares the lobby's tables, the briefing and the backdrop, or
 * passes straight on to the craft screen. After that each frame draws one of two views, then
 * handles the buttons and finally the drag. A small team has the map and the assignment list
 * together, while a large one switches between them. Assignments go through the functions of the
 * flight group table, which tell the other players, and the lists read that table again in every
 * frame.
 */
#include "frontend/game/briefing/flight_group_screen.h"

#include <algorithm>
#include <string>

#include "base/bytes.h"
#include "base/text_table.h"
#include "frontend/game/briefing/briefing_map.h"
#include "frontend/game/briefing/flight_group_choice.h"
#include "frontend/game/briefing/flight_group_lobby.h"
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
#include "frontend/ui/list_files.h"
#include "frontend/ui/named_bitmaps.h"
#include "frontend/ui/screen_list.h"
#include "frontend/ui/screen_parts.h"
#include "frontend/ui/screens.h"
#include "frontend/ui/text_numbers.h"
#include "frontend/ui/widgets.h"
#include "profile/pilot_record.h"

namespace {

constexpr int kRowPitch = 17;
// A team with more groups than this is a large one. It is also the length of a column in the list
// below the map and the limit of unassigned players shown.
constexpr std::size_t kRowsBelowMap = 4;
constexpr ScreenRect kMap{84, 96, 443, 335};
constexpr const char* kMapIcons = "frontres\\mapicons.lst";
constexpr int kTextGroups = 627;
constexpr PlayerDrag kDrag{
    .widget = 3, .begins = LobbyMessage::PilotDragged, .ends = LobbyMessage::PilotDropped};

enum View { kMapView, kAssignmentView } view;
// Set before the switch to this screen and read in its first frame, where it decides whether
// earlier choices are kept.
Arrival arrival;

bool IsLargeTeam()
{
    return GetTeamGroups(GetOwnTeam()).size() > kRowsBelowMap;
}

// Others see the same lists, but their clicks on players do nothing.
bool MayAssign()
{
    return IsSolo() || GetLeader(pilot.selection.team) == GetOwnPlayerId();
}

// With a single group there is nothing to decide, so the help line is left out and a player in the
// slot can't be picked up.
bool HasChoice()
{
    return GetTeamGroups(GetOwnTeam()).size() > 1;
}

// ---- The list of flight groups and their pilots

struct Columns {
    ScreenRect group, player, unassigned;
};

// A large team's list starts higher, which leaves room for four more rows above the same bottom:
// row 7 starts at 284 + 7 * 17 = 403, as row 3 of a small team does at 352 + 3 * 17. Both end
// above the help line at 422.
Columns GetRow(std::size_t row)
{
    constexpr int kTop = 352, kTopOfLargeTeam = 284;
    const int top = (IsLargeTeam() ? kTopOfLargeTeam : kTop) + static_cast<int>(row) * kRowPitch;
    return {{88, top, 229, top + 16}, {235, top, 332, top + 16}, {339, top, 443, top + 16}};
}

void DrawSlots()
{
    const std::size_t rows = GetTeamGroups(GetOwnTeam()).size();
    for (std::size_t row = 0; row < rows; ++row) {
        const ScreenRect& slot = GetRow(row).player;
        DrawNamedBitmapTranslucent("fgslotoverlay", slot.left - 5, slot.top);
    }
}

// Slots and the caption's background are part of the composed backdrop and are not drawn with each
// frame, so a change of view must go through here. On the map a large team gets no slots, because
// its list there can't be edited.
void ShowView(View shown)
{
    view = shown;
    if (view == kMapView)
        ComposeSetupBackdrop("mapoverlay", [] {
            BlendFillRect(GetCaptionRect(kMap), front_colors.blue);
            if (!IsLargeTeam()) DrawSlots();
        });
    else
        ComposeSetupBackdrop("mapassignoverlay", DrawSlots);
}

void DrawHeadings()
{
    constexpr int kTextTheirPlayers = 628, kTextUnassigned = 685;
    const auto draw = [](int text, const ScreenRect& column) {
        // Headings hang above the first row and so move with it: for a small team they span 335 to
        // 349, right below the map.
        const ScreenRect heading{column.left, column.top - 17, column.right, column.top - 3};
        DrawTextInRect(kFont, GetFrontText(text), heading, TextAlign::Left);
    };
    const Columns columns = GetRow(0);
    draw(kTextGroups, columns.group);
    draw(kTextTheirPlayers, columns.player);
    draw(kTextUnassigned, columns.unassigned);
}

void DrawHelp()
{
    constexpr int kTextLeader = 629, kTextOthers = 630;
    constexpr ScreenRect kLine{88, 422, 443, 436};
    const bool leads = MayAssign();
    DrawTextInRect(kFont, GetFrontText(leads ? kTextLeader : kTextOthers), kLine, TextAlign::Left,
                   leads ? front_colors.highlight_green : front_colors.red);
}

// The group is released first, and everybody told, so a player who is dropped outside a slot ends
// up unassigned.
void PickUp(std::size_t place)
{
    if (HasFlightGroup(GetOwnTeam(), place)) ChooseFlightGroup(place, kNoGroup);
    PickUpPlayer(kDrag, lobby.teams[GetOwnTeam()][place]);
}

// `row` advances for players who are shown, so the column has no gaps. When more than four wait,
// the rest move up as others are placed. The player being dragged is left out until the drag ends.
void DoUnassignedPlayers(int frame)
{
    const auto& team = lobby.teams[GetOwnTeam()];
    std::size_t row = 0;
    for (std::size_t place = 0; place < team.size() && row < kRowsBelowMap; ++place) {
        const LobbyPlayer* player = FindPlayer(team[place]);
        if (!player || HasFlightGroup(GetOwnTeam(), place) || player->id == lobby.dragged_player)
            continue;
        // DoPlayerLine comes first in the condition because it also draws the line, which those
        // who may not assign must see too.
        if (DoPlayerLine(*player, GetRow(row++).unassigned, frame) && MayAssign()) PickUp(place);
    }
}

// The short names cover codes up to 16, which is text 609 + 16 = 625; the next text, 626, is
// already the one for a missing remark. Code 17 and above therefore use the general craft names.
std::string GetShortCraftName(int craft_code)
{
    constexpr int kTextShortNames = 609, kLastShortName = 16;
    return GetFrontText((craft_code <= kLastShortName ? kTextShortNames : kTextCraftNames) +
                        craft_code);
}

// The remark comes from the group's first order. `iff` picks the colour directly and must be from
// 0 to 5.
std::string GetGroupLine(std::size_t row, const FlightGroupRecord& group)
{
    constexpr int kTextNoRemark = 626;
    constexpr TextColor::Code kSides[] = {TextColor::Green,  TextColor::Red, TextColor::Blue,
                                          TextColor::Yellow, TextColor::Red, TextColor::LightBlue};
    const std::string_view remark = GetText(group.orders[0].remark);
    const std::string name =
        GetShortCraftName(group.craft_code) + ' ' + std::string(GetText(group.name));
    return std::to_string(row + 1) + ". " + InColor(kSides[group.iff], name + ": ") +
           InColor(TextColor::Plain, remark.empty() ? GetFrontText(kTextNoRemark) : remark);
}

const LobbyPlayer* FindGroupPlayer(std::size_t group)
{
    const auto place = FindGroupPlace(GetOwnTeam(), group);
    return place ? FindPlayer(lobby.teams[GetOwnTeam()][*place]) : nullptr;
}

// Both places are looked up before EndDrag, while `dragged_player` still names the player being
// dropped. An occupant loses the group before the new player gets it, so two places never hold it
// at once, even between the two messages. The occupant then shows up among the unassigned.
void DropOn(std::size_t group)
{
    const auto occupant = FindGroupPlace(GetOwnTeam(), group);
    const auto& team = lobby.teams[GetOwnTeam()];
    const auto place = std::ranges::find(team, lobby.dragged_player);
    EndDrag(kDrag);
    if (place == team.end()) return;  // the player has left meanwhile
    if (occupant) ChooseFlightGroup(*occupant, kNoGroup);
    ChooseFlightGroup(static_cast<std::size_t>(place - team.begin()),
                      static_cast<std::int32_t>(group));
    PlayButtonSound("slotsound");
}

void DoFlightGroupSlotList(int frame)
{
    DrawHeadings();
    if (HasChoice()) DrawHelp();
    DoUnassignedPlayers(frame);
    const auto groups = GetTeamGroups(GetOwnTeam());
    for (std::size_t row = 0; row < groups.size(); ++row) {
        const Columns columns = GetRow(row);
        DrawCutText(kFont, GetGroupLine(row, selection.mission.groups[groups[row]]), columns.group,
                    TextAlign::Left);
        // The drop is handled before the player is looked up, so the slot shows its new player in
        // this same frame.
        if (IsDroppedOn(kDrag, columns.player)) DropOn(groups[row]);
        const LobbyPlayer* player = FindGroupPlayer(groups[row]);
        // Drawing again comes before the permission checks. A player was found for this group, so
        // FindGroupPlace has a value to dereference.
        if (player && DoPlayerLine(*player, columns.player, frame) && MayAssign() && HasChoice())
            PickUp(*FindGroupPlace(GetOwnTeam(), groups[row]));
    }
}

// Draws what a large team sees below the map.
void DrawTeamFlightGroupList(int frame)
{
    constexpr int kTextFree = 801;
    constexpr ScreenRect kFirst{88, 352, 264, 368};
    constexpr int kColumnWidth = 179, kNumberWidth = 15;
    DrawTextCentered(kFont, GetFrontText(kTextGroups), {88, 335, 443, 349});
    if (MayAssign())
        DrawTextCentered(kFont, GetFrontText(kTextYouLead), {88, 422, 443, 436},
                         front_colors.highlight_green);
    const auto groups = GetTeamGroups(GetOwnTeam());
    for (std::size_t row = 0; row < groups.size(); ++row) {
        // Fills the left column with four rows, then the right one. Row 5 gives 5 / 4 = 1 and 5 %
        // 4 = 1, so it moves 179 to the right and one row down.
        ScreenRect rect = MoveScreenRect(kFirst, row / kRowsBelowMap ? kColumnWidth : 0,
                                         static_cast<int>(row % kRowsBelowMap) * kRowPitch);
        DrawTextInRect(kFont, std::to_string(row + 1) + '.', rect, TextAlign::Left);
        rect.left += kNumberWidth;
        if (const LobbyPlayer* player = FindGroupPlayer(groups[row]))
            DrawPlayer(*player, rect, frame);
        else
            DrawTextInRect(kFont, GetFrontText(kTextFree), rect, TextAlign::Left);
    }
}

// ---- The two views

void DoMapView(int frame)
{
    constexpr int kTextBriefing = 207;
    StepBriefingMap();
    DrawBriefingMap(kMap);
    const auto& team = selection.mission.teams[GetOwnTeam()];
    DrawTextAt(kFont,
               GetFrontText(kTextBriefing) + ' ' +
                   InColor(TextColor::Yellow, team ? GetText(team->name) : ""),
               86, 92);
    if (IsLargeTeam())
        DrawTeamFlightGroupList(frame);
    else
        DoFlightGroupSlotList(frame);
}

void DoMissionSummary()
{
    DrawTextInRect(kLargeFont, GetFrontText(kTextAboutMission), {88, 90, 430, 107},
                   TextAlign::Left);
    DoDescription({88, 108, 430, 252});
}

// ---- Buttons

void DoBriefingButtons(MenuLights& lights)
{
    constexpr int kTextPlay = 561, kTextSkip = 209, kTextPause = 208, kTextRestart = 210;
    constexpr SideButton kPlay{11, 114, "map1u", "map1d", kTextPlay},
        kSkip{11, 114, "map1d", "map1u", kTextSkip},  // in place of kPlay while it plays
        kPause{12, 142, "map2u", "map2d", kTextPause},
        kRestart{14, 198, "map4u", "map4d", kTextRestart};
    SetPageLight(lights, kPlay, briefing.playing);
    SetPageLight(lights, kPause, !briefing.playing);
    SetActionLight(lights, kRestart);

    if (DoActionButton(kRestart)) RestartBriefing();
    if (DoPageButton(kPause, !briefing.playing)) {
        briefing.playing = false;
    } else if (briefing.playing) {
        if (DoActionButton(kSkip)) SkipToNextBriefingStop();
    } else if (DoActionButton(kPlay)) {
        briefing.playing = true;
    }
}

void DoAssignmentButtons(const SideButton& assign, const SideButton& clear)
{
    if (DoActionButton(clear)) ClearFlightGroupChoices();
    if (DoActionButton(assign)) ChooseFlightGroupsRandomly();
}

void DoViewButtons(MenuLights& lights)
{
    constexpr int kTextToMap = 800, kTextToAssignment = 799;
    constexpr SideButton kToMap{16, 306, "play1u", "play1d", kTextToMap},
        kToAssignment{17, 334, "play2u", "play2d", kTextToAssignment};
    SetPageLight(lights, kToMap, view == kMapView);
    SetPageLight(lights, kToAssignment, view == kAssignmentView);
    if (DoPageButton(kToAssignment, view == kAssignmentView)) {
        // The summary is shown from its first line again, however far it was scrolled before.
        selection.description_line = 0;
        ShowView(kAssignmentView);
    }
    if (DoPageButton(kToMap, view == kMapView)) {
        SetFrontMousePos(kOverLargeButton);
        ShowView(kMapView);
    }
}

// A small team's two assignment buttons stand where a large team has its view buttons, at 306 and
// 334. A large team therefore gets them higher up, in the assignment view, where the briefing's
// buttons are absent. Lights are collected along the way and drawn once at the end.
void DoSideButtons()
{
    constexpr SideButton kAssign{16, 306, "assignu", "assignd", kTextAssignAtRandom},
        kClear{17, 334, "clearu", "cleard", kTextClearPlaces},
        kLargeTeamAssign{11, 226, "assign2u", "assign2d", kTextAssignAtRandom},
        kLargeTeamClear{12, 254, "clear2u", "clear2d", kTextClearPlaces};
    MenuLights lights{};
    if (view == kMapView) {
        DoBriefingButtons(lights);
    } else if (MayAssign()) {
        SetActionLight(lights, kLargeTeamAssign);
        SetActionLight(lights, kLargeTeamClear);
        DoAssignmentButtons(kLargeTeamAssign, kLargeTeamClear);
    }
    if (IsLargeTeam()) {
        DoViewButtons(lights);
    } else if (MayAssign()) {
        // Without a choice the lights stay off, but the buttons are still run.
        if (HasChoice()) {
            SetActionLight(lights, kAssign);
            SetActionLight(lights, kClear);
        }
        DoAssignmentButtons(kAssign, kClear);
    }
    DrawMenuLights(lights);
}

// The questions come after the press, and a refusal leaves the player on this screen.
// `teams_passed` changes the button's hint, not where it leads.
void DoBackButton()
{
    if (!DoLeaveButton(kTextBack, selection.teams_passed ? kTextToSetup : kTextToTeams)) return;
    if (IsMemberOf(GameType::Tournament) && !AskToConfirm(kTextAskLeaveTournament)) return;
    if (IsMemberOf(GameType::Battle) && !AskToConfirm(kTextAskLeaveBattle)) return;
    OpenTeamScreen(Arrival::Back);
}

// Used when playing solo, so it switches screens directly, without a message. The button appears
// once AreOwnTeamFlightGroupsChosen is true.
void DoGoOnButton()
{
    if (AreOwnTeamFlightGroupsChosen() && DoNextButton(kTextGoOn, kTextToCraft))
        SwitchScreen(RunCraftSelectScreen, LeaveCraftSelectScreen);
}

// Returns false when the screen is passed over.
bool Arrive()
{
    constexpr ScreenPoint kOverMapButton{33, 319};
    if (IsSolo()) selection.under_way = true;
    selection.description_line = 0;
    lobby.dragged_player = 0;
    lobby.dragged_players.clear();
    lobby.arrived.clear();
    if (HasChoice()) lobby.chat_tab = ChatTabMode::Team;
    // Coming back from another screen keeps the groups chosen before; a new start clears them for
    // all teams.
    if (arrival == Arrival::Anew || arrival == Arrival::NextInCampaign)
        lobby.flight_groups = kNoGroups;
    // Departed players must go first, or they would be given groups that present players need.
    // Assigning comes before the early exit below, so the craft screen finds the groups filled in
    // even when this screen is passed over.
    DropDepartedTeamMembers();
    AssignFlightGroups();
    if (selection.quick_fly || IsEachForHimself()) {
        SwitchScreen(RunCraftSelectScreen, LeaveCraftSelectScreen);
        return false;
    }

    constexpr const char* kBackgrounds[] = {"frontres\\playerr.bmp", "frontres\\playeri.bmp"};
    const int faction = FindTeamFaction(pilot.selection.team);
    // The array is indexed just when the team has an emblem, and the faction must then be 0 or 1.
    LoadSetupBackground(faction == kNoEmblem ? "frontres\\player.bmp" : kBackgrounds[faction]);
    LoadBitmapList(kMapIcons);
    StartBriefingMap();
    // A large team starts in the assignment view with the pointer over the button to the map,
    // whose corner is at 16, 306.
    SetFrontMousePos(IsLargeTeam() ? kOverMapButton : kOverLargeButton);
    ShowView(IsLargeTeam() ? kAssignmentView : kMapView);
    StartFadeIn();
    return true;
}

}  // namespace

// The reason must be stored before the switch, since Arrive reads it in the first frame.
void OpenFlightGroupScreen(Arrival reason)
{
    arrival = reason;
    SwitchScreen(RunFlightGroupScreen, LeaveFlightGroupScreen);
}

// Returns true just when the menu bar asks for it; a switch to another screen returns false like
// an ordinary frame. Arrive must run before anything is drawn, as it sets the view and loads what
// the drawing uses. The drag comes last, after the slots have tested for a drop and the rest of
// the screen is drawn.
bool RunFlightGroupScreen(int frame)
{
    if (frame == 0 && !Arrive()) return false;
    DrawMissionTitle();
    if (view == kMapView) {
        DoMapView(frame);
    } else {
        DoMissionSummary();
        DoFlightGroupSlotList(frame);
    }
    DrawPilotOfTeam(frame, pilot.selection.team);
    if (IsSolo()) {
        DoBackButton();
        DoGoOnButton();
    } else if (DoFlightGroupLobby(frame)) {
        return false;
    }
    DoSideButtons();
    if (DoMenuBar(MenuBar::Setup)) return true;
    DoDrag(kDrag, frame);
    return false;
}

// Undoes what Arrive set up. The briefing holds a pointer into the selected mission, so it is
// stopped before another screen can change that mission.
void LeaveFlightGroupScreen()
{
    StopBriefingMap();
    UnloadBitmapList(kMapIcons);
    LeaveSetupScreen();
}
