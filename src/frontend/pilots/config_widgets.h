// The three ways to change a setting. Each draws itself into the rectangle, writes the setting when
// the player changes it, and has a text for each value or end, numbered from the first.
#pragma once

#include <cstdint>
#include <span>
#include <string_view>

#include "frontend/ui/rects.h"

// The two columns of a page, and a line of text in one of them.
inline constexpr int kLeftColumn = 88, kRightColumn = 356;
ScreenRect GetColumnLine(int column, int y);

// A dimmed widget only looks disabled. A locked one takes no input.
struct WidgetState {
    bool dimmed = false, locked = false;
};
void DrawOnOffSlot(std::uint8_t& setting, const ScreenRect& rect, int first_text,
                   WidgetState state = {});
void DrawThreeWaySelector(std::uint8_t& setting, const ScreenRect& rect, int first_text,
                          bool locked = false);
enum class SliderSound { Click, None };
void DrawSlider(std::uint8_t& setting, const ScreenRect& rect, int positions, int first_text,
                SliderSound sound = SliderSound::Click);

// Draws one slot with its text at the right. Returns true when it was clicked.
bool DrawChoiceSlot(const ScreenRect& rect, std::string_view slot, int text, bool chosen,
                    WidgetState state = {});

// Runs an edit field for a text of the settings. Returns true when Tab or Enter was typed.
bool DoSettingField(const ScreenRect& rect, std::span<char> text, std::size_t capacity, int id);

void DrawLabel(const ScreenRect& rect, int text, FrontColor color = kWhite);
