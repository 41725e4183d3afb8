// What the painters of the display pages share. A painter paints its whole page; pages.cpp calls it
// when the page is opened, when a key is pressed for it, and several times a second. A page that
// has an outline is painted only every two seconds while that stays the same.
#pragma once

#include <cstdint>
#include <string_view>

#include "player/pages.h"
#include "render/pixel_draw.h"
#include "render/text_output.h"

// Codes of the text's colours, by what they mean on pages.
constexpr char kPlainText = kWhiteText, kHeadingText = kBlueText, kGoodText = kGreenText,
               kCautionText = kYellowText, kBadText = kRedText;

struct PageVisit {
    int page;
    PixelWindow area;  // the page's place in the buffer, cleared before the painter is called
    std::uint8_t key;  // pressed for this page; kNoKey: none
    bool just_opened;
    int& first_row;  // the first row shown of a list that is longer than the page

    PixelWindow GetInside() const;  // the area without the room for the page's frame

    // Moves first_row by the Up and Down keys, and holds it so that the page stays filled. With
    // `by_pages`, Page Up and Page Down move it by four rows.
    void Scroll(int rows, int visible, bool by_pages = false);
};

// Paints the ground and the frame of a box around `inside`. Then it sets the clip window to
// `inside` and the text's background to the ground. pages.cpp defines this function and the helpers
// below it.
void FrameBox(const PageVisit& page, const PixelWindow& inside, int ground);
void FrameBox(const PageVisit& page, const PixelWindow& inside);  // Uses GetPageGround.
int GetPageGround();                                              // Returns a palette entry.

// Returns how many rows of text fit into the box. The last one needs no gap below it.
int CountRows(const PixelWindow& box, int row_height);
// Takes as many words off the text as fit into this width, and at least one.
std::string_view TakeRow(std::string_view& text, int width);
bool IsOnMap();  // True while the local player is on the map.

// The painters stand in the sources named after their pages, the log's in messages/message_log.cpp.
// A painter returns false when it has nothing to show, and the page closes.
bool DrawScoreboardPage(PageVisit& page);
bool DrawGoalsPage(PageVisit& page);
bool DrawMessageLogPage(PageVisit& page);
bool DrawDamagePage(PageVisit& page);
bool DrawRosterPage(PageVisit& page);  // paints either roster
bool DrawMapTextPage(PageVisit& page);

// An outline is a number that changes when the page has other lines to show.
std::uint32_t GetGoalsOutline(int page);
std::uint32_t GetRosterOutline(int page);
