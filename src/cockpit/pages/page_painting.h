// What the painters of the display pages share. A painter paints its whole page; pages.cpp calls it
// when the page is opened, when a key is pressed for it, and several times a second. A page that
// has an outline is painted only every two seconds while that stays the same.
#pragma once

#include <cstdint>
#include <string_view>

#include "player/pages.h"
#include "render/pixel_draw.h"

// Codes of the text's colours, by what they mean on pages.
constexpr char kPlainText = 'C', kHeadingText = 'F', kGoodText = 'R', kCautionText = 'N',
               kBadText = 'J';

struct PageVisit {
    int page;
    PixelWindow area;  // its place in the buffer; see-through when the painter comes
    std::uint8_t key;  // pressed for this page; kNoKey: none
    bool just_opened;
    int& first_row;  // of a list that is longer than the page

    // Keys move the list, and it never leaves room that it could fill. Some pages also know the
    // keys for four rows at once.
    void Scroll(int rows, int visible, bool by_pages = false);
};

// The ground and the frame of a box, two pixels outside of what will stand in it. The clip window
// is the inside then, and text has the same ground.
void FrameBox(const PageVisit& page, const PixelWindow& inside, int ground);
void FrameBox(const PageVisit& page, const PixelWindow& inside);  // on the ground of pages
int GetPageGround();                                              // an entry of the palette

// How many rows fit: below the last one there need be no room.
int CountRows(const PixelWindow& box, int row_height);
// Takes as many words off the text as fit into this width, and at least one.
std::string_view TakeRow(std::string_view& text, int width);
PixelWindow Grow(const PixelWindow& box, int by);  // on all four sides; less than 0: shrinks
bool IsOnMap();                                    // the local player looks at it

void ResetPages();  // at the start of a flight: all closed

// The painters. False: there is nothing to show, and the page closes.
bool DrawScoreboardDisplay(PageVisit& page);
bool DrawGoalsPage(PageVisit& page);
bool DrawMessageLog(PageVisit& page);
bool DrawDamageDisplay(PageVisit& page);
bool DrawFlightGroupRoster(PageVisit& page);  // both
bool DrawMapViewTextPage(PageVisit& page);

// Outlines: a number that changes when the page has other lines to show.
std::uint32_t GetGoalsOutline(int page);
std::uint32_t GetRosterOutline(int page);
