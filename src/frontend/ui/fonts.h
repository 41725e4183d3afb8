// The menus' texts, in fonts of 10, 12, 15 and 20 pixels. A text is in Windows-1252; its bytes 1
// to 6 choose colours and take no room.
#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "frontend/ui/rects.h"

// A font is known by its size in pixels.
inline constexpr int kSmallFont = 10, kFont = 12, kLargeFont = 15;

enum TextColor : char {
    kTextCaller = 1,  // back to the colour that the text is drawn with
    kTextGreen,
    kTextRed,
    kTextYellow,
    kTextBlue,
    kTextLightBlue,
};

std::string InColor(TextColor color, std::string_view text);

bool LoadFrontFont(int size);
int MeasureText(std::string_view text, int size);

// With Left a text is also centred vertically, with Top horizontally.
enum class TextAlign { TopLeft, Left, Top, Center };

// These return the edges that were cut (ClipBits).
int DrawTextAt(int size, std::string_view text, int x, int y, FrontColor color = kWhite);
int DrawTextCentered(int size, std::string_view text, const ScreenRect& rect,
                     FrontColor color = kWhite);
int DrawTextInRect(int size, std::string_view text, const ScreenRect& rect, TextAlign align,
                   FrontColor color = kWhite);
// Draws a text that is cut where the rectangle ends.
void DrawCutText(int size, std::string_view text, const ScreenRect& rect, TextAlign align,
                 FrontColor color = kWhite);

// As the first line of DrawWrappedText, it counts the lines and draws none.
inline constexpr int kBeyondAllLines = 1 << 30;

// Breaks lines at blanks, '$' and line ends. Lines before first_line take no room. Returns the
// index of the last line. Words in kTextBlue can have a background of their own, because blue is
// hard to read on those that suit the other colours.
int DrawWrappedText(int size, std::string_view text, const ScreenRect& rect,
                    FrontColor color = kWhite, int line_gap = 4, int first_line = 0,
                    std::optional<FrontColor> ground_of_blue = {});
