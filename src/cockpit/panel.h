// The panel of the local player's view, as it is drawn now. Instruments draw into its elements, and
// an element only when what it shows has changed.
//
// Elements are counted through three banks, one for the full cockpit and whatever has no panel of
// its own, one for the reduced cockpit and one for the map. Most instruments look the same in all
// of them and draw into the current one: InBank turns their number into that of the element.
#pragma once

#include <array>

#include "cockpit/cockpit_data.h"
#include "cockpit/panel_numbers.h"
#include "render/flight_display.h"

constexpr int kNothingShown = -2;  // No element ever has this state, so it forces a redraw.

// Holds the state that each element was last drawn in: a picture's number, a value or a row.
using ElementStateCache = std::array<int, kPanelElements>;

struct Panel {
    int view = -1;         // the view that it was painted for; -1: none yet
    bool is_stale = true;  // It must be painted again.
    bool is_new = false;   // It was just painted, so the labels must be drawn too.
    int bank = kFullBank;
    ElementStateCache shown{};
};
extern Panel panel;

bool IsCockpitView(int view);  // True for the full and for the reduced cockpit.

inline int InBank(int element)
{
    return panel.bank + element;
}
inline const PanelElement& GetElement(int element)  // The number counts through all banks.
{
    return cockpit.elements[static_cast<std::size_t>(element)];
}
// A cockpit that lacks an element has it at (0, 0).
inline bool IsPlaced(const PanelElement& element)
{
    return element.x != 0 || element.y != 0;
}

// Notes an element's new state. Returns true if the state has changed and must be drawn.
bool ChangeShown(int element, int state);

// Draws the element's picture for a state, counted from its first picture.
void SetElementImage(int element, int state);
// Draws the element's only picture with its colours counted from `color` upwards, or all of it in
// `color` if it is flat.
void SetElementColor(int element, int color, bool is_flat);
// Draws a number right-aligned with at least `least_digits`, in the current font and background.
void DrawElementNumber(int element, int value, int least_digits);
// Draws `count` segments, each `spacing` pixels above the last. The lowest `lit` of them are lit.
void DrawElementBar(int element, int lit, int count, int spacing);

// Chooses a distance in pixels by the size of the view.
inline int ByViewWidth(int narrow, int middle, int wide)
{
    return std::array{narrow, middle, wide}[GetViewSize()];
}

// Sets the reading font in the full cockpit, and that of labels elsewhere.
void SetPanelFont();
void ClipToView();  // Lets texts and rectangles reach all of the view.
// Sets the clip window to a line of text that begins at the element. Both sizes are in pixels.
void SetLineBox(const PanelElement& element, int width, int more_rows = 0);
