// Rectangles, lines and colours of the menus. What is drawn is cut to the clip rectangle
// (SetDrawClip).
#pragma once

#include <array>
#include <cstdint>

struct ScreenPoint {
    int x, y;
    friend bool operator==(const ScreenPoint&, const ScreenPoint&) = default;
};

struct ScreenRect {
    int left, top, right, bottom;  // right and bottom belong to it
    friend bool operator==(const ScreenRect&, const ScreenRect&) = default;
};

inline constexpr int kScreenWidth = 640, kScreenHeight = 480;
inline constexpr ScreenRect kWholeScreen{0, 0, kScreenWidth - 1, kScreenHeight - 1};

ScreenRect MoveScreenRect(const ScreenRect& rect, int dx, int dy);
// Negative amounts make the rectangle grow.
ScreenRect InsetScreenRect(const ScreenRect& rect, int dx, int dy);
bool IsPointInScreenRect(const ScreenRect& rect, ScreenPoint point);

enum ClipBits { kCutLeft = 1, kCutTop = 2, kCutRight = 4, kCutBottom = 8 };
// Cuts a rectangle to the clip rectangle and returns the ClipBits. One that lies wholly outside
// comes back empty: with its right edge left of its left one, or its bottom above its top.
int ClipToDrawArea(ScreenRect& rect);

// A pixel as the canvas holds it: 5-6-5, unless the display is set up otherwise (front_shell.h).
using FrontColor = std::uint16_t;
inline constexpr FrontColor kWhite = 0xFFFF, kBlack = 0;

FrontColor MakeFrontColor(int red, int green, int blue);  // 0 to 255 each
// Returns the colour in which this frame shows texts of that colour, during a fade-in.
FrontColor GetFadedColor(FrontColor color);

// The colours that all screens use.
struct FrontColorSet {
    FrontColor green, highlight_green, navy, dim_green, red, blue, yellow, grey, pale_cyan, teal;
    std::array<FrontColor, 12> pulse;  // a yellow that comes and goes; see GetPulse
};
extern FrontColorSet front_colors;
FrontColor GetPulse(int frame);

// These draw nothing when the rectangle is only one pixel wide or high.
void FillScreenRect(const ScreenRect& rect, FrontColor color);
void BlendFillRect(const ScreenRect& rect, FrontColor color);  // half and half
void FrameScreenRect(const ScreenRect& rect, FrontColor color);

void DrawHLine(int x0, int x1, int y, FrontColor color);  // both ends included, in either order
void DrawVLine(int x, int y0, int y1, FrontColor color);
