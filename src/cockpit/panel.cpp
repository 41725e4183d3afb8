/*
 * Draws the elements of the panel as pictures, bars and numbers, and skips those that already show
 * the wanted state. The element functions first ask ChangeShown, which compares the new state with
 * `panel.shown` and stores it; only after a change do they look up the element's place and draw.
 * An entry must therefore be reset when its element is painted over, or the old state would still
 * count as visible. Drawing a number also leaves the clip window, text colour and text position
 * changed.
 */
#include "cockpit/panel.h"

#include "cockpit/instruments/own_craft.h"
#include "player/views.h"
#include "render/pixel_draw.h"
#include "render/run_draw.h"
#include "render/text_output.h"

Panel panel;

bool IsCockpitView(int view)
{
    return view == PlayerView::Cockpit || view == PlayerView::ReducedCockpit;
}

bool ChangeShown(int element, int state)
{
    int& shown = panel.shown[static_cast<std::size_t>(element)];
    if (shown == state) return false;
    shown = state;
    return true;
}

void SetElementImage(int element, int state)
{
    if (!ChangeShown(element, state)) return;
    const PanelElement& place = GetElement(element);
    DrawRleSprite(GetPanelImage(place.FirstPicture() + state), place.x, place.y,
                  place.SeeThroughColor());
}

void SetElementColor(int element, int color, bool is_flat)
{
    if (!ChangeShown(element, color)) return;
    const PanelElement& place = GetElement(element);
    DrawRleSpriteRecoloured(GetPanelImage(place.FirstPicture()), place.x, place.y,
                            place.SeeThroughColor(), color, is_flat ? 0 : place.LowestColor());
}

void DrawElementBar(int element, int lit, int count, int spacing)
{
    if (!ChangeShown(element, lit)) return;
    const PanelElement& place = GetElement(element);
    // Redraws all segments, so that those which have just gone out are covered by the unlit
    // picture. With 2 of 5 lit, i = 0 and 1 take the second picture, and 2 to 4 the first.
    for (int i = 0; i < count; ++i)
        DrawRleSprite(GetPanelImage(place.FirstPicture() + (i < lit)), place.x,
                      place.y - i * spacing, kSegmentKey);
}

void SetPanelFont()
{
    SetTextFont(panel.bank == kFullBank ? kReadingFont : kLabelFont);
}

void ClipToView()
{
    SetClipRect(0, 0, flight_display.view_width, flight_display.view_height);
}

void SetLineBox(const PanelElement& element, int width, int more_rows)
{
    SetClipRect(element.x, element.y, element.x + width,
                element.y + text_state.font->line_height + more_rows);
}

namespace {

// Low percentages are yellow or red as a warning. Speed and throttle are green while the guns'
// energy drives the engines.
int ChooseNumberColor(int element, int value)
{
    // Takes the bank off the number, so that one test serves the element in each bank.
    const int number = element % kElementBank;
    const bool is_percentage = number == kTargetSystemsElement || number == kTargetShieldsElement ||
                               number == kTargetHullElement || number == kDetailShieldsElement ||
                               number == kDetailHullElement;
    // The lower limit comes first, since a value of 20 is also below 50: 20 gives red, 21 to 50
    // yellow.
    if (is_percentage && value <= kAlarmingPercent) return kRedText;
    if (is_percentage && value <= kLowPercent) return kYellowText;
    if ((number == kSpeedElement || number == kThrottleElement) && HasLocalCraft() &&
        GetOwnCraft().craft.IsBoosted())
        return kGreenText;
    return GetElement(element).TextColor();
}

}  // namespace

void DrawElementNumber(int element, int value, int least_digits)
{
    constexpr int kGaps = 2;  // between three digits
    if (!ChangeShown(element, value)) return;
    const PanelElement& place = GetElement(element);
    SetLineBox(place, place.Digits() * text_state.font->char_width + kGaps);
    // Erases the last number, which may have had more digits.
    FillClipWindow();
    SetTextColor(ChooseNumberColor(element, value));
    SetTextPos(place.x, place.y);
    DrawNumber32(value, place.Digits(), least_digits);
}
