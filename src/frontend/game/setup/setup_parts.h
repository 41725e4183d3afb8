// What the screens between the menu and the flight share (screen_parts.h has what all screens do).
#pragma once

#include <cstdint>
#include <functional>
#include <string>
#include <string_view>

#include "frontend/shared/lobby.h"
#include "frontend/ui/fonts.h"

struct BackdropLayer;
// Returns the chat's box. A lone player has none: a layer without a name draws nothing.
BackdropLayer GetChatLayer();
// Loads the screen's picture under the name "background".
void LoadSetupBackground(std::string_view file);
// Composes the picture, the frame, the chat's box among several players, a translucent overlay, and
// what `draw_over` puts on them.
void ComposeSetupBackdrop(std::string_view overlay, const std::function<void()>& draw_over = {});
// Frees the background and resets focus, mouse capture and countdown. The selection stays.
void LeaveSetupScreen();

// Draws a line at the top of the screen, such as the name of the game.
void DrawTopLine(std::string_view text, FrontColor color = kWhite);
// Draws the selected mission's title there.
void DrawMissionTitle();
// These draw parts of the large panel: its heading, the selected mission's description, and one of
// the two lines of help at its foot, 0 or 1, by the number of its text.
void DrawPanelHeading(std::string_view text);
void DoDescription(const ScreenRect& rect);
void DrawHelpLine(int line, int text, FrontColor color);
// Says in red, at the top and at the bottom, that a connection is being made.
void DrawConnectionLines(int text);

// Returns the faction that a team of the selected mission flies for, or kNoEmblem for neither.
int FindTeamFaction(int team);
void DrawPilotOfTeam(int frame, int team);

// These run the large button at the bottom left. The labels and tooltips are numbers of texts.
bool DoLargeButton(std::string_view up, std::string_view down, int label, int tooltip);
bool DoNextButton(int label, int tooltip);
bool DoFlyButton(int label, int tooltip);
inline constexpr ScreenPoint kOverLargeButton{37, 445};

// ---- Players

// Returns the rank's short name, for lists.
std::string GetRankName(int rank);
// Returns rank and name, each in its colour.
std::string GetPilotLine(int rank, std::string_view name,
                         TextColor::Code name_color = TextColor::Plain);
std::string GetPlayerLine(const LobbyPlayer& player);
std::string GetPlainPlayerLine(const LobbyPlayer& player);  // in one colour
// The colour pulses for the player at this machine.
FrontColor GetPlayerColor(const LobbyPlayer& player, int frame);
void DrawPlayer(const LobbyPlayer& player, const ScreenRect& rect, int frame);
// Calls `draw` for each player with that player's row in a list of two columns.
void ForEachPlayerRow(
    int top, const std::function<void(const LobbyPlayer& player, const ScreenRect& row)>& draw);
// Returns null for an id that is not in the lobby.
LobbyPlayer* FindPlayer(std::int32_t id);
