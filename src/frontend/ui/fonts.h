// The menus' texts, in fonts of 10, 12 and 15 pixels. A text is in Windows-1252; its bytes 1 to 6
// are colour codes and take no room.
#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "frontend/ui/rects.h"

// A font is known by its size in pixels.
inline constexpr int kSmallFont = 10, kFont = 12, kLargeFont = 15;

// A code within a text, for what follows it.
struct TextColor {
    enum Code : char {
        Plain = 1,  // the colour that the drawing function was called with
        Green,
        Red,
        Yellow,
        Blue,
        LightBlue,
    };
};

std::string InColor(TextColor::Code color, std::string_view text);

bool LoadFrontFont(int size);
int MeasureText(std::string_view text, int size);

// Where a text lies in its rectangle. Left and Top are the middles of those edges.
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

// Breaks lines at blanks, '$' and line ends. A text that is scrolled begins with first_line at the
// top. Returns the index of the last line. Words in TextColor::Blue can have a background of their
// own, because blue is hard to read where the other colours are not.
int DrawWrappedText(int size, std::string_view text, const ScreenRect& rect,
                    FrontColor color = kWhite, int line_gap = 4, int first_line = 0,
                    std::optional<FrontColor> behind_blue = {});
int CountWrappedLines(int size, std::string_view text, const ScreenRect& rect);
