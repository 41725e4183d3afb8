/*
 * Does the arithmetic of rectangles, makes colours in the display's pixel format and paints
 * filled, blended and framed shapes. Drawing functions cut a copy of the shape to the clip
 * rectangle and then paint its rows without further checks. Colours are ready pixel values, so
 * those in front_colors hold only for the format and palette in force when MakeFrontColorSet ran.
 */
#include "frontend/ui/rects.h"

#include <algorithm>

#include "frontend/ui/draw_target.h"

FrontColorSet front_colors;

ScreenRect MoveScreenRect(const ScreenRect& rect, int dx, int dy)
{
    return {rect.left + dx, rect.top + dy, rect.right + dx, rect.bottom + dy};
}

// Too large an amount turns the rectangle inside out: 0 to 10 inset by 6 becomes 6 to 4. The fill
// and frame functions then draw nothing.
ScreenRect InsetScreenRect(const ScreenRect& rect, int dx, int dy)
{
    return {rect.left + dx, rect.top + dy, rect.right - dx, rect.bottom - dy};
}

bool IsPointInScreenRect(const ScreenRect& rect, ScreenPoint point)
{
    return point.x >= rect.left && point.x <= rect.right && point.y >= rect.top &&
           point.y <= rect.bottom;
}

namespace {

struct CutEnds {
    bool low, high;
};

// Cuts a stretch to a range. One that lies wholly outside becomes empty, beside the nearer limit.
CutEnds CutToRange(int& from, int& to, int low, int high)
{
    // Both ends are compared before either is moved. In the range 0 to 639, a stretch from 700 to
    // 720 becomes 640 to 639 with only high set, and one from -5 to 700 becomes 0 to 639 with both
    // set.
    const CutEnds cut{.low = from < low, .high = high < to};
    if (cut.low) {
        from = low;
        to = std::max(to, low - 1);
    }
    if (cut.high) {
        to = high;
        from = std::min(from, high + 1);
    }
    return cut;
}

// Needs right to be no less than left - 1. An empty rectangle from CutToRange has exactly that, so
// the pixel range starts where it ends; a wider gap would send for_each past its end.
template <class Pixel, class Paint>
void PaintRows(const ScreenRect& rect, Paint&& paint)
{
    for (int y = rect.top; y <= rect.bottom; ++y) {
        Pixel* row = GetDrawRow<Pixel>(y);
        std::for_each(row + rect.left, row + rect.right + 1, paint);
    }
}

void PaintSolid(const ScreenRect& rect, FrontColor color)
{
    WithPixelType([&]<class Pixel>(Pixel) {
        PaintRows<Pixel>(rect, [&](Pixel& pixel) { pixel = static_cast<Pixel>(color); });
    });
}

// Also keeps rectangles with swapped edges from PaintRows, which cannot take them.
bool HasArea(const ScreenRect& rect)
{
    return rect.left < rect.right && rect.top < rect.bottom;
}

FrontColor FindNearestPaletteEntry(int red, int green, int blue)
{
    // The start value is one more than the largest possible distance, so entry 1 is always taken
    // first. Between equally near entries the lower index wins.
    int best = 1, best_distance = 3 * 255 * 255 + 1;
    for (int i = 1; i < 256; ++i) {  // 0 is the transparent one
        const ImageColor& color = front.display.palette[i];
        const int r = color.red - red, g = color.green - green, b = color.blue - blue;
        const int distance = r * r + g * g + b * b;
        if (distance < best_distance) {
            best = i;
            best_distance = distance;
        }
    }
    return static_cast<FrontColor>(best);
}

}  // namespace

int ClipToDrawArea(ScreenRect& rect)
{
    const ScreenRect& clip = front.display.clip;
    const CutEnds x = CutToRange(rect.left, rect.right, clip.left, clip.right);
    const CutEnds y = CutToRange(rect.top, rect.bottom, clip.top, clip.bottom);
    return (x.low ? kCutLeft : 0) | (y.low ? kCutTop : 0) | (x.high ? kCutRight : 0) |
           (y.high ? kCutBottom : 0);
}

FrontColor MakeFrontColor(int red, int green, int blue)
{
    if (front.display.format == PixelFormat::Indexed)
        return FindNearestPaletteEntry(red, green, blue);
    const auto [red_shift, green_mask] = GetColorLayout();
    // Green has six bits if its mask is 63, otherwise five. In 5-6-5, with red shifted by 11, the
    // colour 196, 252, 252 becomes 24, 63 and 31, together 0xC7FF.
    const int green_part = green >> (green_mask == 63 ? 2 : 3);
    return static_cast<FrontColor>(red >> 3 << red_shift | green_part << 5 | blue >> 3);
}

FrontColor GetFadedColor(FrontColor color)
{
    const FrontFade& fade = front.fade;
    if (fade.frames_left == 0 || front.display.format == PixelFormat::Indexed) return color;
    // The share grows as the frames run out: with 12 of 16 left, the colour has 4/16 of its
    // strength. Palette indices cannot be scaled, hence the exit above.
    const FrontColor faded = ScaleColor(color, fade.frames - fade.frames_left, fade.frames);
    constexpr FrontColor kNearlyBlack = 1;  // a fade never begins in full black
    return std::max(faded, kNearlyBlack);
}

void MakeFrontColorSet()
{
    front_colors.green = front_colors.highlight_green = MakeFrontColor(0, 255, 0);
    front_colors.navy = MakeFrontColor(0, 0, 128);
    front_colors.dim_green = MakeFrontColor(64, 128, 64);
    front_colors.red = MakeFrontColor(255, 0, 0);
    front_colors.blue = MakeFrontColor(0, 0, 255);
    front_colors.yellow = MakeFrontColor(255, 255, 0);
    front_colors.grey = MakeFrontColor(96, 96, 96);
    front_colors.pale_cyan = MakeFrontColor(196, 252, 252);
    front_colors.teal = MakeFrontColor(48, 111, 123);
    constexpr int kPulse[] = {128, 149, 170, 192, 213, 234, 255, 234, 213, 192, 170, 149};
    std::ranges::transform(kPulse, front_colors.pulse.begin(),
                           [](int value) { return MakeFrontColor(value, value, 0); });
}

FrontColor GetPulse(int frame)
{
    const auto& pulse = front_colors.pulse;
    // Each shade lasts two frames, so a beat takes 24. Frame 50 gives 25 % 12 = 1, the second
    // shade. The unsigned cast keeps the index in range even for a negative frame.
    return pulse[static_cast<std::size_t>(frame) / 2 % pulse.size()];
}

void FillScreenRect(const ScreenRect& rect, FrontColor color)
{
    // Tests the rectangle as given, not as cut: one from 639 to 700 still paints column 639 of the
    // screen.
    if (!HasArea(rect)) return;
    ScreenRect visible = rect;
    ClipToDrawArea(visible);
    PaintSolid(visible, color);
}

void BlendFillRect(const ScreenRect& rect, FrontColor color)
{
    if (!HasArea(rect)) return;
    ScreenRect visible = rect;
    ClipToDrawArea(visible);
    // Mixes with what is already on the canvas, so a second call on the same place makes the
    // colour stronger.
    WithPixelType([&]<class Pixel>(Pixel) {
        PaintRows<Pixel>(
            visible, [&](Pixel& pixel) { pixel = BlendPixels(pixel, static_cast<Pixel>(color)); });
    });
}

void FrameScreenRect(const ScreenRect& rect, FrontColor color)
{
    if (!HasArea(rect)) return;
    // The sides are cut one by one, so a frame that reaches out of the clip rectangle loses those
    // sides instead of getting new ones at its edge.
    DrawHLine(rect.left, rect.right, rect.top, color);
    DrawHLine(rect.left, rect.right, rect.bottom, color);
    DrawVLine(rect.left, rect.top, rect.bottom, color);
    DrawVLine(rect.right, rect.top, rect.bottom, color);
}

void DrawHLine(int x0, int x1, int y, FrontColor color)
{
    // The ends are put in order because PaintRows cannot take swapped ones.
    ScreenRect line{std::min(x0, x1), y, std::max(x0, x1), y};
    ClipToDrawArea(line);
    PaintSolid(line, color);
}

void DrawVLine(int x, int y0, int y1, FrontColor color)
{
    ScreenRect line{x, std::min(y0, y1), x, std::max(y0, y1)};
    ClipToDrawArea(line);
    PaintSolid(line, color);
}
