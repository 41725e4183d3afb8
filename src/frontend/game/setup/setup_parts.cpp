/*
 * Supplies the screens between menu and flight with a common backdrop, texts, large button and
 * rows of players. A screen loads its picture under a fixed name, has the layers composed over it,
 * and on leaving gives up the background, the mouse capture and the countdown. The other functions
 * draw or run one part per call and take what they show from the selection, the pilot and the
 * lobby. The texts for players build on one another, from the name of the rank up to the coloured
 * line. A player id of 0 marks a free place in the lobby and is passed over.
 */
#include "frontend/game/setup/setup_parts.h"

#include <algorithm>

#include "base/bytes.h"
#include "base/text_table.h"
#include "frontend/game/lobby/lobby_flow.h"
#include "frontend/game/setup/mission_reader.h"
#include "frontend/game/setup/team_tables.h"
#include "frontend/shared/selection.h"
#include "frontend/ui/fonts.h"
#include "frontend/ui/front_display.h"
#include "frontend/ui/front_input.h"
#include "frontend/ui/named_bitmaps.h"
#include "frontend/ui/screen_parts.h"
#include "frontend/ui/screens.h"
#include "frontend/ui/widgets.h"
#include "profile/pilot_record.h"

BackdropLayer GetChatLayer()
{
    return {IsSolo() ? "" : "chatbox", Layer::Translucent};
}

void LoadSetupBackground(std::string_view file)
{
    // The name is the same for every screen, so the picture before must go before the new one
    // takes it.
    FreeNamedBitmap("background");
    LoadNamedBitmap(file, "background");
}

void ComposeSetupBackdrop(std::string_view overlay, const std::function<void()>& draw_over)
{
    ComposeBackdrop({{"background", Layer::Opaque},
                     {"frame"},
                     {"allactive"},
                     GetChatLayer(),
                     {overlay, Layer::Translucent}});
    // An empty function must not be called, as std::function would throw.
    if (!draw_over) return;
    BeginBackgroundDrawing();
    draw_over();
    EndBackgroundDrawing();
    // In the first frame ComposeBackdrop has already copied the background to the canvas, but
    // without what `draw_over` added. The copy is made again so that this is not missing.
    if (GetFrameCounter() == 0) CopyBackgroundToCanvas();  // as ComposeBackdrop does
}

void LeaveSetupScreen()
{
    ReleaseScreenBackground();
    ReleaseMouseCapture();
    countdown = {};
}

void DrawTopLine(std::string_view text, FrontColor color)
{
    DrawCutText(kFont, text, {158, 52, 491, 68}, TextAlign::Center, color);
}

void DrawMissionTitle()
{
    // Without a selected mission nothing is drawn.
    if (const MissionListEntry* mission = FindSelectedMission())
        DrawTopLine(GetShownTitle(*mission), front_colors.yellow);
}

void DrawPanelHeading(std::string_view text)
{
    DrawTextCentered(kLargeFont, text, {84, 90, 434, 108});
}

void DoDescription(const ScreenRect& rect)
{
    constexpr int kScrollBar = 9;
    // The new line has to be stored, since it is the starting point for the next frame. A screen
    // that shows another text sets it back to 0 first.
    selection.description_line =
        DoScrolledText(rect, selection.description, selection.description_line, kScrollBar);
}

void DrawHelpLine(int line, int text, FrontColor color)
{
    constexpr int kPitch = 15;
    DrawTextCentered(kFont, GetFrontText(text),
                     MoveScreenRect({84, 400, 434, 414}, 0, kPitch * line), color);
}

void DrawConnectionLines(int text)
{
    for (const ScreenRect& rect : {ScreenRect{84, 415, 605, 429}, ScreenRect{84, 90, 605, 106}})
        DrawTextCentered(kFont, GetFrontText(text), rect, front_colors.red);
}

// In combat the team alone decides. In training the team is ignored and the player's own flight
// group counts, if there is one and its `iff` is not above Kelmarin. All else, including combat
// without a team, ends at kNoEmblem.
int FindTeamFaction(int team)
{
    const std::int32_t type = pilot.selection.game_type;
    if (type == GameType::Combat && team != kNoTeam)
        return team == kKelmarinTeam ? Faction::Kelmarin : Faction::Tovan;
    const FlightGroupRecord* group = FindPlayerGroup(selection.mission);
    const bool has_faction = type == GameType::Training && group && group->iff <= Faction::Kelmarin;
    return has_faction ? group->iff : kNoEmblem;
}

void DrawPilotOfTeam(int frame, int team)
{
    // Without a faction of its own the team gets one emblem of each side; otherwise the same
    // emblem stands on both sides.
    const int faction = FindTeamFaction(team);
    if (faction == kNoEmblem)
        DrawPilotBetweenEmblems(frame, Faction::Tovan, Faction::Kelmarin);
    else
        DrawPilotBetweenEmblems(frame, faction, faction);
}

// The next and the fly button share this place and the id 7, so a screen can run only one of them
// at a time.
bool DoLargeButton(std::string_view up, std::string_view down, int label, int tooltip)
{
    return DoImageButton({.rect = {8, 405, 71, 470},
                          .up = up,
                          .down = down,
                          .tooltip = GetFrontText(tooltip),
                          .label = GetFrontText(label),
                          .id = 7,
                          .sound = "flysound"});
}

bool DoNextButton(int label, int tooltip)
{
    return DoLargeButton("nextup", "nextdown", label, tooltip);
}

bool DoFlyButton(int label, int tooltip)
{
    return DoLargeButton("flyup", "flydown", label, tooltip);
}

std::string GetRankName(int rank)
{
    constexpr int kTextRanks = 154;
    // The names follow one another in the table: rank 3 is text 157. The rank is not checked
    // against the last name.
    return GetFrontText(kTextRanks + rank);
}

std::string GetPilotLine(int rank, std::string_view name, TextColor::Code name_color)
{
    return InColor(TextColor::LightBlue, GetRankName(rank)) + ' ' + InColor(name_color, name);
}

std::string GetPlayerLine(const LobbyPlayer& player)
{
    return GetPilotLine(player.rank, GetText(player.name));
}

std::string GetPlainPlayerLine(const LobbyPlayer& player)
{
    return GetRankName(player.rank) + ' ' + std::string(GetText(player.name));
}

FrontColor GetPlayerColor(const LobbyPlayer& player, int frame)
{
    return player.id == GetOwnPlayerId() ? GetPulse(frame) : front_colors.yellow;
}

void DrawPlayer(const LobbyPlayer& player, const ScreenRect& rect, int frame)
{
    DrawCutText(kFont, GetPlayerLine(player), rect, TextAlign::Left, GetPlayerColor(player, frame));
}

// Fills columns of four. The sixth player has `row` 5, so 5 / 4 = 1 column and 5 % 4 = 1 row: the
// place moves 172 to the right and 15 down.
void ForEachPlayerRow(
    int top, const std::function<void(const LobbyPlayer& player, const ScreenRect& row)>& draw)
{
    constexpr int kPlayersInColumn = 4, kColumnWidth = 172, kRowPitch = 15;
    const ScreenRect first{88, top, 258, top + 14};
    int row = 0;
    for (const LobbyPlayer& player : lobby.players) {
        // Free places do not advance `row`, so the list shows no gaps.
        if (player.id == 0) continue;
        draw(player, MoveScreenRect(first, row / kPlayersInColumn * kColumnWidth,
                                    row % kPlayersInColumn * kRowPitch));
        ++row;
    }
}

// The pointer leads into `lobby.players`, so changes through it change the lobby, and it must not
// be kept once the table is rearranged.
LobbyPlayer* FindPlayer(std::int32_t id)
{
    const auto player = std::ranges::find(lobby.players, id, &LobbyPlayer::id);
    // Free places have id 0 as well; without the first test a search for 0 would return one of
    // them as a player.
    return id != 0 && player != lobby.players.end() ? &*player : nullptr;
}
