/*
 * Draws the widgets of the settings pages and handles their input in the same call, with no state
 * kept between frames: the setting itself is the only memory. Each widget remembers the value it
 * began the frame with, or draws before it reads the mouse, so a change shows in the next frame.
 * Changes made by a click go through one function that plays the sound and ignores a value that is
 * already set.
 */
#include "frontend/pilots/config_widgets.h"

#include <string>

#include "base/bytes.h"
#include "base/text_table.h"
#include "frontend/ui/fonts.h"
#include "frontend/ui/front_input.h"
#include "frontend/ui/front_sound.h"
#include "frontend/ui/named_bitmaps.h"
#include "frontend/ui/widgets.h"

namespace {

// The early return also keeps a slider quiet while it is held still, since that calls this in
// every frame.
void ChangeSetting(std::uint8_t& setting, int value)
{
    if (setting == value) return;
    // Plays before the change, so that switching the sounds off is still heard.
    PlayButtonSound("configsound");
    setting = static_cast<std::uint8_t>(value);
}

int GetWidth(std::string_view bitmap)
{
    return GetNamedBitmapSize(bitmap).width;
}

constexpr int kNoText = 0;

// Draws a text under the left end of a bar, one that ends at `right`, and perhaps one between them.
void DrawCaptions(const ScreenRect& bar, int right, int left_text, int middle_text, int right_text)
{
    constexpr int kDrop = 15;
    const ScreenRect row = MoveScreenRect(bar, 0, kDrop);
    // The rectangle starts and ends at x, so it gives only the place where the text begins.
    const auto draw = [&](int text, int x) {
        DrawTextInRect(kFont, GetFrontText(text), {x, row.top, x, row.bottom}, TextAlign::Left,
                       front_colors.yellow);
    };
    const auto measure = [](int text) { return MeasureText(GetFrontText(text), kFont); };
    draw(left_text, row.left);
    // Centres the text between the two ends: with a row from 88 to 332 and a text 40 wide, it
    // begins at (88 + 332 - 40) / 2 = 190.
    if (middle_text != kNoText) draw(middle_text, (row.left + right - measure(middle_text)) / 2);
    draw(right_text, right - measure(right_text));
}

}  // namespace

ScreenRect GetColumnLine(int column, int y)
{
    return {column, y, column + 244, y + 14};
}

void DrawLabel(const ScreenRect& rect, int text, FrontColor color)
{
    DrawTextInRect(kFont, GetFrontText(text), rect, TextAlign::Left, color);
}

bool DoChoiceSlot(const ScreenRect& rect, std::string_view slot, int text, bool chosen,
                  WidgetState state)
{
    // The click area has the width of "offslot" for either slot bitmap, and leaves out the text
    // beside it.
    const ScreenRect place{rect.left, rect.top, rect.left + GetWidth("offslot"), rect.bottom};
    DrawNamedBitmapTranslucent(slot, place.left, place.top);
    if (chosen && state.dimmed) DrawNamedBitmapTranslucent("3conbtn", place.left, place.top);
    if (chosen && !state.dimmed) DrawNamedBitmap("3conbtn", place.left, place.top);
    DrawLabel({place.right + 5, rect.top, place.right + 105, rect.bottom}, text,
              front_colors.yellow);
    // A locked slot has been drawn like any other by now; only its click is dropped.
    return !state.locked && WasClickedIn(place);
}

void DoOnOffSlot(std::uint8_t& setting, const ScreenRect& rect, int first_text, WidgetState state)
{
    constexpr int kDistance = 130;
    const std::uint8_t shown = setting;  // in the whole frame, also after a change
    for (const int value : {0, 1})
        if (DoChoiceSlot(MoveScreenRect(rect, kDistance * value, 0), value ? "onslot" : "offslot",
                         first_text + value, shown == value, state))
            ChangeSetting(setting, value);
}

void DoThreeWaySelector(std::uint8_t& setting, const ScreenRect& rect, int first_text, bool locked)
{
    const int width = GetWidth("3conbar"), knob = GetWidth("3conbtn") + 1;
    // The left edges of the three knob places. With a bar 100 wide and a knob of 20 they are left,
    // left + 41 and left + 81.
    const int places[] = {rect.left, rect.left + 1 + (width - knob) / 2,
                          rect.left + width - knob + 1};
    DrawNamedBitmapTranslucent("3conbar", rect.left, rect.top);
    // Must not follow a change in the loop. When a click on the first place turned 2 into 0, no
    // later place would match and the knob would be missing for a frame.
    const std::uint8_t shown = setting;
    for (int value = 0; value < 3; ++value) {
        const int x = places[value];
        if (shown == value)
            DrawNamedBitmap("3conbtn", x, rect.top);
        else if (!locked && WasClickedIn({x, rect.top, x + knob - 1, rect.bottom}))
            ChangeSetting(setting, value);
    }
    DrawCaptions(rect, rect.left + width, first_text, first_text + 1, first_text + 2);
}

void DoSlider(std::uint8_t& setting, const ScreenRect& rect, int positions, int first_text,
              SliderSound sound)
{
    constexpr int kBarTop = 5, kHandleShift = 2;
    DrawNamedBitmapTranslucent("conbar", rect.left, rect.top + kBarTop);
    DrawCaptions(rect, rect.right, first_text, kNoText, first_text + 1);

    const ScreenRect track = MoveScreenRect(rect, kHandleShift, 0);
    const int length = track.right - track.left + 1;
    const int half_handle = (GetWidth("conhandle") + 2) / 2;
    // Spreads the values over the track, so `positions` must be at least 2. For 8 positions on a
    // track 245 long, the value 3 puts the middle of the handle at 3 * 245 / 7 = 105.
    DrawNamedBitmap("conhandle", track.left - half_handle + setting * length / (positions - 1),
                    track.top);

    // Acts as long as the button is down, so the handle follows the mouse, but only inside the
    // track.
    if (!IsButtonDown() || !IsMouseIn(track)) return;
    // The reverse of the handle's place, rounded to the nearest position by adding half the
    // length. On the same track, 105 gives (735 + 122) / 245 = 3, and 87 gives 731 / 245 = 2.
    const int position =
        ((GetFrontMousePos().x - track.left) * (positions - 1) + length / 2) / length;
    if (sound == SliderSound::Click)
        ChangeSetting(setting, position);
    else
        setting = static_cast<std::uint8_t>(position);
}

// Edits a copy and writes it back in every frame, so the setting changes with each key and does
// not wait for Tab or Enter.
bool DoSettingField(const ScreenRect& rect, std::span<char> text, std::size_t capacity, int id)
{
    BlendFillRect(rect, front_colors.dim_green);
    std::string typed(GetText(text));
    const bool committed = DoEditField(rect, typed, capacity, id);
    SetText(text, typed);
    return committed;
}
