// What nearly every screen shows: backdrop, pilot line, leave button, questions, scrolled
// descriptions, lists of missions.
#pragma once

#include <cstdint>
#include <initializer_list>
#include <span>
#include <string>
#include <string_view>

#include "frontend/ui/rects.h"
#include "frontend/ui/widgets.h"

enum class Layer { Keyed, Opaque, Translucent };  // colour 0 shows only when opaque
struct BackdropLayer {
    std::string_view bitmap;
    Layer kind = Layer::Keyed;
};
// Draws the layers on the cleared background, which every frame then starts with.
void ComposeBackdrop(std::initializer_list<BackdropLayer> layers);

// The field at the bottom right, for the version or the time that is left.
inline constexpr ScreenRect kCornerField{507, 452, 562, 464};
// Returns how players see a version like kGameVersion (net/session.h): 101 is "v. 2.0".
std::string GetVersionText(std::int32_t version);
void DrawVersionLine();

// Draws the current pilot's rank and name between two turning emblems, or nothing without a pilot.
// `left` and `right` are each a Faction (pilot_record.h) or kNoEmblem.
void DrawPilotBetweenEmblems(int frame, int left, int right);
inline constexpr int kNoEmblem = -1;

// One of the eight buttons at the left edge.
struct SideButton {
    int id, top;
    std::string_view up, down;
    int tooltip;  // a text's number
};
ScreenRect GetSideButtonRect(const SideButton& button);
inline constexpr ScreenPoint kOverFirstSideButton{32, 127};
// Runs a side button that chooses a page. Returns true when it was pressed. The current page's
// button cannot be pressed.
bool DoPageButton(const SideButton& button, bool current);
// Runs a side button that does something.
bool DoActionButton(const SideButton& button);
// These set the light beside a button. A page's light is on while the page is current, an action's
// while its button is pressed.
void SetPageLight(MenuLights& lights, const SideButton& button, bool current);
void SetActionLight(MenuLights& lights, const SideButton& button);

// Runs the two lowest side buttons, which choose a career. Returns the career to go on with.
int DoCareerButtons(int career);

// The texts are numbers of the help label and the tooltip; 0 is none.
bool DoLeaveButton(int label, int tooltip = 0);

// These show a message box with three texts, from this number on. Only the first can be cancelled;
// it returns true for OK.
bool AskToConfirm(int first_text);
void ShowNotice(int first_text);
// Shows any text: a long one in small print, and if need be in several boxes.
void ShowNotice(std::string_view text);

// Draws a description, with a scroll bar when it has too many lines. Returns the first line to show
// the next time.
int DoScrolledText(const ScreenRect& rect, std::string_view text, int first_line, int id);

// The list of missions that drops down over a set-up screen, and how many of its rows show at once.
inline constexpr int kShownMissions = 19;
struct MissionRow {
    std::string_view title;
    FrontColor color = kWhite;
    bool heading = false;  // of a section: starts further left and cannot be chosen
    bool locked = false;
    std::string_view award = {}, award_tooltip = {};
};
inline constexpr int kNoMission = -1, kOutsideList = -2;
inline constexpr int kMissionListBar = 8;  // the widget id of the list's scroll bar
// Returns the row that was clicked, kNoMission or kOutsideList. The scroll bar moves `first_row`.
int DoMissionList(std::span<const MissionRow> rows, int& first_row);
