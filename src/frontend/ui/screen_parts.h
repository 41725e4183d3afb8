// What nearly every screen shows: backdrop, pilot line, leave button, questions with texts from the
// text table, scrolled descriptions, lists of missions.
#pragma once

#include <initializer_list>
#include <span>
#include <string_view>

#include "frontend/ui/rects.h"

enum class Layer { Keyed, Opaque, Translucent };
struct BackdropLayer {
    std::string_view bitmap;
    Layer kind = Layer::Keyed;
};
// Draws the layers on the cleared background, which every frame then starts with.
void ComposeBackdrop(std::initializer_list<BackdropLayer> layers);

void DrawVersionLine();

// Rank and name of the current pilot between two turning emblems, each of a Faction
// (pilot_record.h) or none. Nothing without a pilot.
inline constexpr int kNoEmblem = -1;
void DrawPilotLine(int frame, int left, int right);

// One of the eight buttons at the left edge.
struct SideButton {
    int id, top;
    std::string_view up, down;
    int tooltip;  // a text's number
};
ScreenRect GetSideButtonRect(const SideButton& button);
// One that chooses a page. True when it was pressed; the current one cannot be.
bool DoSideButton(const SideButton& button, bool current);
// One that does something, and its light (widgets.h), which is lit meanwhile.
bool DoActionButton(const SideButton& button);
int GetActionLight(const SideButton& button);

// The two lowest of them choose a career. Returns the one to go on with.
int DoCareerButtons(int career);

// The texts are numbers of the help label and the tooltip; 0 is none.
bool DoLeaveButton(int label, int tooltip = 0);

// Three texts in a row from this number on, with OK and Cancel or with OK alone.
bool ConfirmBox(int first_text);
void NoticeBox(int first_text);
void NoticeBox(std::string_view text);  // a long text in small print

// A description that gets a scroll bar when it has too many lines. Returns the first line to show
// the next time.
int DrawScrolledText(const ScreenRect& rect, std::string_view text, int first_line, int id);

// The list that drops down over a set-up screen, 19 rows at a time.
struct MissionRow {
    std::string_view title;
    FrontColor color = kWhite;
    bool heading = false;  // of a section: starts further left and cannot be chosen
    bool locked = false;
    std::string_view award = {}, award_tooltip = {};
};
inline constexpr int kNoMission = -1, kOutsideList = -2;
inline constexpr int kMissionListBar = 8;  // the widget id of the list's scroll bar
// The row that was clicked, or one of the two above. Moves first_row with its scroll bar.
int DrawMissionPopup(std::span<const MissionRow> rows, int& first_row);
