// Which pages are painted where, and when.
#include "cockpit/pages/pages.h"

#include <algorithm>
#include <array>
#include <vector>

#include "cockpit/messages/messages.h"
#include "cockpit/pages/page_painting.h"
#include "cockpit/panel.h"
#include "player/keys.h"
#include "player/views.h"
#include "render/flight_display.h"
#include "render/text_output.h"
#include "world/rollback/timed_inputs.h"
#include "world/world.h"

namespace {

// ---- The buffer

std::vector<std::uint8_t> page_pixels;

// Leaves the clip window on this box and the text background on this colour. Whoever writes text
// afterwards has to set both again, as FrameBox does.
void FillBox(const PixelWindow& box, int ground, int frame_width = 0)
{
    SetClipRect(box.left, box.top, box.right, box.bottom);
    SetTextBackColor(ground);
    FillRect(box.left, box.top, box.right, box.bottom, frame_width);
}

constexpr int kFrameRoom = 2;  // pixels that a frame lies outside of its box

// ---- The places

enum PageArea {
    kScoreArea,
    kGoalsArea,
    kDamageArea,
    kRosterArea,
    kMapArea,
    kPageAreas,  // with a place of their own
    // Equal to the count, so it is no valid column of the table in GetPageArea, which must return
    // before it gets there.
    kMessageArea = kPageAreas,
};
constexpr int kNotCopied = 0;

struct PageRule {
    bool (*paint)(PageVisit&);
    std::uint32_t (*outline)(int page);
    PageArea area;
    int element;                   // where the area is copied to, or kNotCopied
    PageArea map_area = kMapArea;  // the same on the map
    int map_element = kMapPageElement;
};
// The index is the page's number, so the order must match DisplayPage. The two roster pages share
// one place in flight. On the map the first moves to the map's area, while the second keeps the
// roster's.
constexpr PageRule kPages[] = {
    // by DisplayPage
    {DrawScoreboardPage, nullptr, kScoreArea, kScoreboardElement},
    {DrawGoalsPage, GetGoalsOutline, kGoalsArea, kGoalsElement},
    {DrawMessageLogPage, nullptr, kMessageArea, kNotCopied, kMessageArea, kNotCopied},
    {DrawDamagePage, nullptr, kDamageArea, kDamageElement, kDamageArea, kNotCopied},
    {DrawRosterPage, GetRosterOutline, kRosterArea, kRosterElement},
    {DrawRosterPage, GetRosterOutline, kRosterArea, kRosterElement, kRosterArea, kRosterElement},
    {DrawMapTextPage, nullptr, kMapArea, kNotCopied},
};
constexpr int kPaintedPages = std::size(kPages);

// Gives a place in the buffer, not on the screen. For the first view size the score area {2, 109,
// 112, 70} becomes left 2, top 109, right 114 and bottom 179.
PixelWindow GetPageArea(int page)
{
    constexpr struct {
        int x, y, width, height;
    } kAreas[][kPageAreas] = {
        // by ViewSize
        {{2, 109, 112, 70},
         {6, 53, 141, 53},
         {153, 103, 100, 80},
         {153, 53, 112, 47},
         {121, 186, 111, 52}},
        {{3, 164, 168, 105},
         {9, 80, 211, 80},
         {229, 154, 150, 120},
         {229, 80, 168, 70},
         {181, 279, 167, 78}},
        {{4, 219, 224, 140},
         {12, 107, 282, 107},
         {306, 206, 200, 160},
         {306, 107, 225, 94},
         {242, 373, 223, 104}},
    };
    const PageArea area = IsOnMap() ? kPages[page].map_area : kPages[page].area;
    if (area == kMessageArea) return GetMessageArea(kMessageLine);
    auto [x, y, width, height] = kAreas[GetViewSize()][area];
    // Here the position still comes from the table, but the size comes from the panel's element.
    if (area == kRosterArea && IsOnMap()) {
        const PanelElement& place = GetElement(InBank(kRosterElement));
        width = place.TextWidth();
        height = place.TextHeight();
    }
    return {x, y, x + width, y + height};
}

// ---- Painting

struct PaintedPage {
    int state = kPageClosed;  // of the page when it was painted last
    bool was_current = false;
    // painted_at is the tick of the last painting. looked_at also moves on when a look found
    // nothing new to paint.
    int painted_at = 0, looked_at = 0;  // ticks
    std::uint32_t outline = 0;
    int first_row = 0;
};
std::array<PaintedPage, kPaintedPages> painted;
int last_tick = 0;  // of the last frame

// The background colour is the one that CopyPagesToScene leaves out, so a cleared area disappears
// from the view. The log lies over the message area, whose messages have to be put back.
void ClearArea(int page)
{
    FillBox(GetPageArea(page), flight_display.background_index);
    if (page == kMessageLogPage) RepaintMessages(kMessageLine);
}

// If the current page closes, the previous one takes its place and another open page becomes the
// previous. The state is already closed when FindOtherOpenPage is called.
void ClosePage(int page)
{
    DisplayPages& pages = display_pages;
    ClearArea(page);
    pages.state[page] = painted[page].state = kPageClosed;
    if (pages.current == page) {
        pages.current = pages.previous;
        pages.previous = FindOtherOpenPage();
    } else if (pages.previous == page) {
        pages.previous = FindOtherOpenPage();
    }
}

// Hands out a key once per simulation tick, and only to the current page. Without the check, two
// frames within one tick would make Scroll move twice for one key press.
std::uint8_t GetPageKey(int page)
{
    const bool is_new = flight_clock.last_sim_tick != last_tick;  // else it has been taken
    if (!is_new || page != display_pages.current) return kNoKey;
    return GetCurrentInput(local_flight.player).key;
}

// Two checks save work. Unless something asks for the page, it is looked at about eight times a
// second at most. Then an unchanged outline puts the painting off until two seconds have passed
// since the last one.
void RefreshPage(int page)
{
    constexpr int kLookTicks = kTicksPerSecond / 8, kRefreshTicks = 2 * kTicksPerSecond;
    DisplayPages& pages = display_pages;
    // On the map only its own page comes to the front by itself.
    if (pages.current == kNoPage && (!IsOnMap() || page == kMapTextPage)) pages.current = page;

    PaintedPage& memo = painted[page];
    const std::uint8_t key = GetPageKey(page);
    // After ForgetPages the remembered state is closed, so each open page counts as opened here
    // and its list starts at the top again.
    const bool opened = memo.state != pages.state[page], is_current = page == pages.current;
    const int now = flight_clock.last_sim_tick;
    // A change of the current page counts too, because FrameBox chooses the frame and its colour
    // by it.
    const bool is_asked = opened || key != kNoKey || memo.was_current != is_current;
    if (!is_asked && now - memo.looked_at < kLookTicks) return;
    memo.looked_at = now;
    const auto get_outline = kPages[page].outline;
    const std::uint32_t outline = get_outline ? get_outline(page) : 0;
    if (!is_asked && get_outline && outline == memo.outline &&
        now - memo.painted_at < kRefreshTicks)
        return;

    // The memo is filled before the painter runs, because the visit refers to its first_row and
    // Scroll changes it there. Filling it afterwards would undo the scrolling.
    memo = {pages.state[page], is_current, now, now, outline, opened ? 0 : memo.first_row};
    ClearArea(page);
    // Each painter starts from a fresh text state with the label font, and takes its row height
    // from that font.
    text_state = {};
    SetTextFont(kLabelFont);
    PageVisit visit{page, GetPageArea(page), key, opened, memo.first_row};
    if (!kPages[page].paint(visit)) ClosePage(page);
}

}  // namespace

// ---- For the painters

PixelWindow PageVisit::GetInside() const
{
    return Grow(area, -kFrameRoom);
}

void PageVisit::Scroll(int rows, int visible, bool by_pages)
{
    constexpr int kPageStep = 4;  // near the ends only single steps go on
    // With 20 rows and 8 visible, last is 12. Page Down goes from 8 to 12 but does nothing from 9;
    // Page Up goes from 5 to 1 but does nothing from 4.
    const int last = std::max(rows - visible, 0);
    if (key == kUpKey)
        --first_row;
    else if (key == kDownKey)
        ++first_row;
    else if (by_pages && key == kPageUpKey && first_row > kPageStep)
        first_row -= kPageStep;
    else if (by_pages && key == kPageDownKey && first_row + kPageStep <= last)
        first_row += kPageStep;
    // This also catches a step beyond either end, and a list that has become shorter since the
    // last painting.
    first_row = std::clamp(first_row, 0, last);
}

void FrameBox(const PageVisit& page, const PixelWindow& inside, int ground)
{
    // Undoes what GetInside took off. An area starting at 121 has its inside at 123, and the frame
    // is back at 121.
    const PixelWindow box = Grow(inside, kFrameRoom);
    const bool is_current = page.page == display_pages.current;
    const bool in_full_cockpit = ground == kPanelGround;  // there every page has a frame
    FillBox(box, ground);
    if (is_current || in_full_cockpit) FillBox(box, is_current ? kHeadingText : kCautionText, 1);
    // FillBox has left the clip window on the outer box, and perhaps the frame's colour as text
    // background. Both are set again for the text that follows.
    SetClipRect(inside.left, inside.top, inside.right, inside.bottom);
    SetTextBackColor(ground);
}

void FrameBox(const PageVisit& page, const PixelWindow& inside)
{
    FrameBox(page, inside, GetPageGround());
}

// For a box 46 high, lines of 6 and rows of 8 this gives (46 + 2) / 8 = 6 rows; without the added
// gap it would be 5.
int CountRows(const PixelWindow& box, int row_height)
{
    return (box.bottom - box.top + row_height - text_state.font->line_height) / row_height;
}

// Cuts at blanks from the end until the row fits, and drops the blank at the cut. If "guns and
// warheads" is too wide but "guns and" fits, "warheads" stays in the text. A single word that is
// too wide is returned whole, so callers always get on.
std::string_view TakeRow(std::string_view& text, int width)
{
    std::size_t end = text.size();
    while (GetTextWidth(text.substr(0, end)) > width && end > 0) {
        const std::size_t blank = text.rfind(' ', end - 1);
        if (blank == text.npos) break;
        end = blank;
    }
    const std::string_view row = text.substr(0, end);
    text.remove_prefix(std::min(end + 1, text.size()));
    return row;
}

// Outside the cockpit the ground is the colour left out when copying, so the scene shows between
// the letters. FrameBox also compares the result with kPanelGround.
int GetPageGround()
{
    constexpr int kMapGround = 52;
    if (IsOnMap()) return kMapGround;
    return GetOwnPlayer().view_mode == PlayerView::Cockpit ? kPanelGround
                                                           : flight_display.background_index;
}

bool IsOnMap()
{
    return GetOwnPlayer().map_mode;
}

// ---- For the panel

DrawTarget GetPageTarget()
{
    // The target points into page_pixels without owning it, so one taken before ResetPages resizes
    // the buffer must not be used afterwards.
    const int width = flight_display.view_width, height = flight_display.view_height,
              size = flight_display.mode.bytes_per_pixel;
    return {page_pixels.data(), width, height, width * size, size};
}

void ResetPages()
{
    page_pixels.resize(static_cast<std::size_t>(flight_display.view_width) *
                       flight_display.view_height * flight_display.mode.bytes_per_pixel);
    const DrawTargetScope target(GetPageTarget());
    const TextStateScope text;
    FillBox({0, 0, flight_display.view_width, flight_display.view_height},
            flight_display.background_index);
    display_pages = {};
    ForgetPages();
}

void ForgetPages()
{
    painted = {};
}

// All closing comes before any painting, because pages share areas. In a single loop, closing the
// second roster page would wipe out the first, just painted in the same place.
void PaintOpenPages()
{
    const DrawTargetScope target(GetPageTarget());
    const TextStateScope text;
    for (int page = 0; page < kPaintedPages; ++page)
        if (display_pages.state[page] == kPageCloses) ClosePage(page);
    for (int page = 0; page < kPaintedPages; ++page)
        if (display_pages.state[page] != kPageClosed) RefreshPage(page);
    // Set after all pages are done, so that every GetPageKey call of this frame compares with the
    // tick of the frame before.
    last_tick = flight_clock.last_sim_tick;
}

// Asks the memo, not display_pages, so a page opened since the last painting does not count yet.
bool IsPageShown(int page)
{
    return painted[page].state != kPageClosed;
}

void CopyPagesToScene()
{
    for (int page = 0; page < kPaintedPages; ++page) {
        const int element = IsOnMap() ? kPages[page].map_element : kPages[page].element;
        if (!IsPageShown(page) || element == kNotCopied) continue;
        const PixelWindow area = GetPageArea(page);
        const PanelElement& place = GetElement(InBank(element));
        // Copies from the page's area in the buffer to the element's place on the panel. The size
        // comes from the area, the element gives only the position.
        BlitKeyedRect(GetPageTarget(), flight_display.background_index, area.left, area.top,
                      place.x, place.y, area.right - area.left, area.bottom - area.top);
    }
}
