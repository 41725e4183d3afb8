// The widgets of the settings. Each draws itself into the rectangle, and writes the setting when
// the player changes it. Its texts, one for each value or end, follow `first_text`.
#pragma once

#include <cstdint>
#include <span>
#include <string_view>

#include "frontend/ui/rects.h"

// The two columns of a page, and a line of text in one of them.
inline constexpr int kLeftColumn = 88, kRightColumn = 356;
ScreenRect GetColumnLine(int column, int y);

// A dimmed widget looks disabled but works. A locked one takes no input.
struct WidgetState {
    bool dimmed = false, locked = false;
};
void DoOnOffSlot(std::uint8_t& setting, const ScreenRect& rect, int first_text,
                 WidgetState state = {});
void DoThreeWaySelector(std::uint8_t& setting, const ScreenRect& rect, int first_text,
                        bool locked = false);
enum class SliderSound { Click, None };
void DoSlider(std::uint8_t& setting, const ScreenRect& rect, int positions, int first_text,
              SliderSound sound = SliderSound::Click);

// Runs one slot with its text at the right. Returns true when it was clicked.
bool DoChoiceSlot(const ScreenRect& rect, std::string_view slot, int text, bool chosen,
                  WidgetState state = {});

// Runs an edit field for a text of the settings. Returns true when Tab or Enter was typed.
bool DoSettingField(const ScreenRect& rect, std::span<char> text, std::size_t capacity, int id);

void DrawLabel(const ScreenRect& rect, int text, FrontColor color = kWhite);
