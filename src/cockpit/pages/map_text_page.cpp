// What the map's keys do. In the widest view there is room for the other keys of a flight as well.
#include <algorithm>
#include <array>
#include <string_view>

#include "cockpit/flight_texts.h"
#include "cockpit/pages/page_painting.h"
#include "player/keys.h"
#include "render/flight_display.h"
#include "render/text_output.h"
#include "world/world.h"

namespace {

// ---- The map's own keys, in two columns

constexpr int kNone = -1;
struct Cell {
    int key, meaning = kNone;  // entries of the texts; some cells are one text
};
// DrawMapKeys counts through kLeft and uses the same index in kRight, so both columns must keep
// the same length.
constexpr std::array<Cell, 7> kLeft = {{{0}, {1, 2}, {3, 4}, {5}, {6}, {7}, {8}}};
constexpr std::array<Cell, 7> kRight = {{{9}, {10, 11}, {12, 13}, {14}, {15}, {16}, {17}}};

// Writes from the current text position, which the caller sets first. The meaning follows where
// the key's text has ended.
void DrawCell(const Cell& cell)
{
    SetTextColor(kPlainText);
    DrawString(GetFlightText(TextSection::MapPage, cell.key));
    SetTextColor(kBadText);
    if (cell.meaning != kNone) DrawString(GetFlightText(TextSection::MapPage, cell.meaning));
}

void DrawMapKeys(const PixelWindow& box, int row_height)
{
    constexpr int kLongest = 8, kGap = 5, kNarrowest = 16;
    // The right column starts behind entry 8, the last cell of kLeft, plus a gap. If that text is
    // 60 pixels wide, the column lies 65 pixels from the left edge.
    const int column =
        box.left + GetTextWidth(GetFlightText(TextSection::MapPage, kLongest)) + kGap;
    int y = box.top;
    for (std::size_t line = 0; line < kLeft.size(); ++line, y += row_height) {
        SetTextPos(box.left, y);
        DrawCell(kLeft[line]);
        // In the narrow view each right cell follows its own left cell, but starts at least 16
        // pixels in. With box.left at 11 and the cursor at 20 it starts at 27, not at 21.
        const int behind = std::max(text_state.cursor_x + 1, box.left + kNarrowest);
        SetTextPos(GetViewSize() == kNarrowView ? behind : column, y);
        DrawCell(kRight[line]);
    }
}

// ---- All other keys

struct HelpPage {
    std::uint8_t key;  // shows this page
    // A page with fewer than eight entries leaves the rest as empty views.
    std::array<std::string_view, 8> lines;
};
constexpr std::string_view kHelpTitle = "Keys of the flight";
constexpr HelpPage kHelpPages[] = {
    {kHomeKey,
     {"Home: this list", "Insert: guns and warheads", "Delete: power", "Page Up: targets",
      "Page Down: orders and the radio", "End: views", "K G L D F: pages over the cockpit",
      "Left and Right: the next page"}},
    {kInsertKey,
     {"W: next weapon", "X: one gun, pairs or all", "B: beam", "C: countermeasure",
      "V: cruise and combat trim", "N: boost", "H: jump", "J: another craft of your group"}},
    {kDeleteKey,
     {"F8 F9 F10: charge beam, guns, shields", "S: shields front, even or rear",
      "; and ': power to guns, to shields", "( ) store settings, 9 0 recall them",
      "Enter: as fast as the target"}},
    {kPageUpKey,
     {"T Y: next, last", "F1 F2: friends", "F3 F4: enemies", "R: nearest enemy",
      "E: who attacks you", "A: who attacks your target", "I: warhead, O: goal",
      ", and <: parts of a large craft"}},
    {kPageDownKey,
     {"Shift+A: attack my target", "Shift+I: leave it alone", "Shift+C: help me",
      "Shift+E: attack at will", "Shift+W: wait, Shift+G: go on", "Shift+H: go home",
      "Shift+R: report", "Tab: a line to other players"}},
    {kEndKey,
     {"Keypad: look about", "Keypad 0: look higher", ". reduced cockpit", "Z: about the target",
      "/ from outside", "* steer that camera", "M: map", "Q: leave the mission"}},
};

// Kept between calls, because a key comes with a single painting while the page is painted again
// without one. It points into the constant table, so it stays valid.
const HelpPage* shown_help = nullptr;  // none: the map's keys
int shown_map_mode = 0;

void DrawHelp(const HelpPage& help, const PixelWindow& box, int row_height)
{
    SetTextColor(kCautionText);
    SetTextPos(box.left, box.top);
    DrawString(kHelpTitle);
    int y = box.top;
    for (const std::string_view line : help.lines) {
        // The step comes before the drawing, so the title keeps the first row. With a top of 100
        // and rows of 8, the lines stand at 108, 116 and so on.
        SetTextPos(box.left, y += row_height);
        DrawString(line);
    }
}

}  // namespace

bool DrawMapTextPage(PageVisit& page)
{
    const int map_mode = GetOwnPlayer().map_mode;
    // This reset comes before the key is looked up, so that a key arriving with the opening or
    // with a new map mode can still choose its page.
    if (page.just_opened || map_mode != shown_map_mode) shown_help = nullptr;
    shown_map_mode = map_mode;
    const auto wanted = std::ranges::find(kHelpPages, page.key, &HelpPage::key);
    // A key that is not in the table, kNoKey among them, leaves the chosen page as it is.
    if (wanted != std::end(kHelpPages) && GetViewSize() == kWideView) shown_help = wanted;

    const PixelWindow box = page.GetInside();
    const int row_height = text_state.font->line_height + 2;
    FrameBox(page, box);
    if (shown_help)
        DrawHelp(*shown_help, box, row_height);
    else
        DrawMapKeys(box, row_height);
    // The page has something to show in either case, so it never asks to be closed.
    return true;
}
