// Immediate-mode widgets: call one every frame and it draws itself, takes this frame's input and
// says what happened. Those that only draw are called Draw..., not Do... Each widget of a screen
// has an id of its own, from 0 to 255.
#pragma once

#include <array>
#include <string>
#include <string_view>

#include "frontend/ui/fonts.h"
#include "frontend/ui/rects.h"

struct ImageButton {
    ScreenRect rect;  // where it can be pressed
    // Bitmaps as large as the screen. A button that the backdrop shows already needs only `down`.
    std::string_view up = {}, down = {};
    std::string_view tooltip = {};
    std::string_view label = {};  // shown on the button while the player has the help on
    int id = 0;
    std::string_view sound = "buttonsound";
    int font = kFont;  // of the tooltip
};
bool DoImageButton(const ImageButton& button);
// Draws a button that is chosen already and cannot be pressed.
void DrawLitButton(const ImageButton& button);

// Shows a text beside the mouse while that is in the rectangle.
void ShowTooltip(const ScreenRect& rect, std::string_view text, int font = kFont);
// The same with a bitmap as large as the screen, which is always drawn.
void DrawImageWithTooltip(const ScreenRect& rect, std::string_view bitmap, std::string_view tooltip,
                          int font = kFont);

enum Click { kNotClicked, kLeftClicked, kRightClicked };
Click DoTextButton(const ScreenRect& rect, std::string_view text, int font, int id,
                   std::string_view sound = "buttonsound");

// Returns the new position, from 0 to end - 1.
int DoScrollBar(const ScreenRect& rect, int position, int end, int id);

// A field for up to capacity - 1 characters, all printable ones or those that `accepts` allows.
// Returns true when Tab or Enter was typed.
bool DoEditField(const ScreenRect& rect, std::string& text, std::size_t capacity, int id,
                 int font = kFont, bool (*accepts)(char) = nullptr);
// Chooses the field that typed characters go to.
void SetEditFocus(int id);

// Frames a row of a list while the mouse is in it. Returns true when it was clicked.
bool DoListRow(const ScreenRect& row);

// The lights beside the eight buttons at the left edge, from the top down.
enum MenuLight { kLightOff, kLightActive, kLightLit };
using MenuLights = std::array<int, 8>;  // each a MenuLight
void DrawMenuLights(const MenuLights& lights);

// The scroll bars that a screen has shown form a ring. The first one takes the keys, and Tab moves
// it to the end.
void RemoveFromFocusRing(int id);
void ClearFocusRing();
void SaveFocusRing();
void RestoreFocusRing();
