// The panel of the local player's view, as it is drawn now. Instruments draw into its elements, and
// an element only when what it shows has changed.
//
// Elements are counted through three banks, one for the full cockpit and whatever has no panel of
// its own, one for the reduced cockpit and one for the map. Most instruments look the same in all
// of them and draw into the current one: InBank turns their number into that of the element.
#pragma once

#include <array>

#include "cockpit/cockpit_data.h"
#include "cockpit/pages/pages.h"
#include "cockpit/panel_numbers.h"

enum PanelBank : int { kFullBank = 0, kReducedBank = kElementBank, kMapBank = 2 * kElementBank };

constexpr int kNothingShown = -2;  // no instrument shows this

// What each element shows: a picture, a number, a row.
using ElementStateCache = std::array<int, kPanelElements>;

struct Panel {
    int view = -1;         // that the panel was painted for; -1: none yet
    bool is_stale = true;  // paint it again
    bool is_new = false;   // just painted: what never changes is to be drawn, too
    int bank = kFullBank;
    ElementStateCache shown{};
};
extern Panel panel;

inline int InBank(int element)
{
    return panel.bank + element;
}
inline const PanelElement& GetElement(int element)  // of all banks
{
    return cockpit.elements[static_cast<std::size_t>(element)];
}
inline bool IsPlaced(const PanelElement& element)  // else this cockpit doesn't have it
{
    return element.x != 0 || element.y != 0;
}

// True when the element shows something else, and is to be drawn now.
bool ChangeShown(int element, int state);

// The picture after its first one by that state.
void SetElementImage(int element, int state);
// Its one picture, in the colours from one on; shade: see DrawRleSpriteRecoloured.
void SetElementImagePart(int element, int color, int shade);
// Right-aligned, at least `shown` figures, on the current font and text background.
void DrawElementNumber(int element, int value, int shown);
// So many segments, each `spacing` above the last one; the lowest ones are lit.
void DrawElementBar(int lit, int element, int count, int spacing);

// Distances on the panel that are no places of elements.
inline int ByViewWidth(int narrow, int middle, int wide)
{
    return std::array{narrow, middle, wide}[GetViewSize()];
}

void SetPanelFont();  // large in the full cockpit, small in the others
// The clip window of a text line that begins at an element.
void SetLineBox(const PanelElement& element, int width, int more_rows = 0);
