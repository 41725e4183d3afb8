// What the screens between the menu and the flight share (screen_parts.h has what all screens do).
#pragma once

#include <cstdint>
#include <functional>
#include <string>
#include <string_view>

#include "frontend/shared/lobby.h"
#include "frontend/ui/fonts.h"

// The screen's picture becomes "background".
void LoadSetupBackground(std::string_view file);
// The picture, the frame, among several players the box of their chat, a translucent overlay, and
// what draw_over puts on them.
void ComposeSetupBackdrop(std::string_view overlay, const std::function<void()>& draw_over = {});
// Every set-up screen leaves by it: background, focus, mouse and countdown. The selection stays.
void LeaveSetupScreen();

void DrawMissionTitle();  // of the selected mission, at the top

// The faction that a team of the selected mission flies for; kNoEmblem: none of the two.
int FindTeamFaction(int team);
void DrawPilotOfTeam(int frame, int team);

// Cut where the rectangle ends.
void DrawCutText(int font, std::string_view text, const ScreenRect& rect, TextAlign align,
                 FrontColor color = kWhite);

// The large button at the left bottom. The texts are numbers of the help label and the tooltip.
bool DoNextButton(int label, int tooltip);
bool DoFlyButton(int label, int tooltip);

// ---- Players

std::string GetRankName(int rank);  // the short one, for lists
// Rank and name, each in its colour.
std::string GetPilotLine(int rank, std::string_view name, TextColor name_color = kTextCaller);
std::string GetPlayerLine(const LobbyPlayer& player);
std::string GetPlainPlayerLine(const LobbyPlayer& player);  // in one colour
// Pulsing for the player at this machine.
FrontColor GetPlayerColor(const LobbyPlayer& player, int frame);
void DrawPlayer(const LobbyPlayer& player, const ScreenRect& rect, int frame);
// Where each of them stands in the list of players, in two columns.
void ForEachPlayerRow(
    int top, const std::function<void(const LobbyPlayer& player, const ScreenRect& row)>& draw);
LobbyPlayer* FindPlayer(std::int32_t id);  // null when the player is not in the lobby
