/*
 * Draws straight into the pixels of the current target: lines, rectangles, copied blocks and the
 * marks of the radar. Lines and fills are cut to the clip window of the text state, blocks to the
 * whole target, and radar marks are tested pixel by pixel. WithTargetPixel then runs the drawing
 * code for the target's type of pixel. Right and bottom edges lie just outside a window. Blocks,
 * blips and rings store what is needed to undo them, so the target must keep its size and format
 * until then.
 */
#include "render/pixel_draw.h"

#include <algorithm>
#include <cstdlib>
#include <cstring>
#include <utility>

#include "render/flight_display.h"
#include "render/pixels.h"
#include "render/text_output.h"

namespace {

// Windows that do not meet give one whose edges are crossed: columns 0 to 10 and 20 to 30 give
// left 20 and right 10. Callers have to expect such an empty window.
PixelWindow Intersect(const PixelWindow& a, const PixelWindow& b)
{
    return {std::max(a.left, b.left), std::max(a.top, b.top), std::min(a.right, b.right),
            std::min(a.bottom, b.bottom)};
}

PixelWindow GetWholeTarget()
{
    return {0, 0, draw_target.width, draw_target.height};
}

// Does not cut the window to the target, so callers must pass one that lies within it or is empty.
void Fill(const PixelWindow& window)
{
    if (window.IsEmpty()) return;
    WithTargetPixel([&]<class Pixel>(Pixel) {
        const Pixel color = MakePixel<Pixel>(text_state.back_color);
        for (int y = window.top; y < window.bottom; ++y) {
            Pixel* const row = GetTargetRow<Pixel>(y);
            std::fill(row + window.left, row + window.right, color);
        }
    });
}

bool IsOnTarget(int x, int y)
{
    return x >= 0 && x < draw_target.width && y >= 0 && y < draw_target.height;
}

// Calls draw with the pixel at a place, unless that lies beside the target.
template <class Pixel, class Draw>
void AtPixel(int x, int y, Draw&& draw)
{
    if (IsOnTarget(x, y)) draw(GetTargetRow<Pixel>(y)[x]);
}

void PutPixel(int x, int y, int color)
{
    WithTargetPixel([&]<class Pixel>(Pixel) {
        AtPixel<Pixel>(x, y, [&](Pixel& pixel) { pixel = MakePixel<Pixel>(color); });
    });
}

}  // namespace

// The text state's window may reach beyond the target, so it is cut here. Drawing that stays
// within the result needs no further test for each pixel.
PixelWindow GetClipWindow()
{
    return Intersect(
        {text_state.clip_left, text_state.clip_top, text_state.clip_right, text_state.clip_bottom},
        GetWholeTarget());
}

void ClearScreen()
{
    // Goes row by row, so bytes between the end of one row and the start of the next are left
    // alone.
    for (int y = 0; y < draw_target.height; ++y)
        std::memset(draw_target.Row(y), 0,
                    static_cast<std::size_t>(draw_target.width * draw_target.bytes_per_pixel));
}

// ---- Lines

namespace {

// An int may not hold the difference of two ints, nor the products made when a line is cut: 100000
// * 100000 needs more than 32 bits.
struct LineEnd {
    std::int64_t x, y;
};

// Returns the end if it lies in the window, or else where the line from it to the other end enters.
// What it returns for a line that passes by may lie outside.
LineEnd MoveInside(LineEnd end, const LineEnd& other, const PixelWindow& window)
{
    const std::int64_t dx = other.x - end.x, dy = other.y - end.y;
    // Cuts at the top or bottom first and then at the sides, starting from the new end. From (0,
    // -10) to (20, 10), a window that starts at 0 moves the end to (0 + 10 * 20 / 20, 0) = (10,
    // 0). A level line above or below the window cannot be moved into it and stays outside, which
    // DrawLine then finds.
    const std::int64_t y = std::clamp<std::int64_t>(end.y, window.top, window.bottom - 1);
    if (y != end.y && dy != 0) end = {end.x + (y - end.y) * dx / dy, y};
    const std::int64_t x = std::clamp<std::int64_t>(end.x, window.left, window.right - 1);
    if (x != end.x && dx != 0) end = {x, end.y + (x - end.x) * dy / dx};
    return end;
}

bool IsInside(const LineEnd& end, const PixelWindow& window)
{
    return end.x >= window.left && end.x < window.right && end.y >= window.top &&
           end.y < window.bottom;
}

}  // namespace

void DrawLine(int x0, int y0, int x1, int y1, int color)
{
    const PixelWindow window = GetClipWindow();
    if (window.IsEmpty()) return;
    // The loop below steps x only to the right, so the left end must come first. A line also gets
    // the same pixels whichever end is given first.
    if (std::pair(x0, y0) > std::pair(x1, y1)) {
        std::swap(x0, x1);
        std::swap(y0, y1);
    }
    const LineEnd first{x0, y0}, second{x1, y1};
    const LineEnd from = MoveInside(first, second, window), to = MoveInside(second, first, window);
    if (!IsInside(from, window) || !IsInside(to, window)) return;
    // A line that lies beside the window, or only touches its side, would run backwards.
    if (to.x < from.x || (to.y - from.y) * (second.y - first.y) < 0) return;

    const int dx = static_cast<int>(to.x - from.x), dy = static_cast<int>(std::abs(to.y - from.y));
    // The error counts down by the shorter side, and when it falls below zero the line also steps
    // along that side. From (0, 0) to (4, 2) it starts at 2 and draws (0, 0), (1, 0), (2, 1) and
    // (3, 1). The pixel at the far end is not drawn, so a line whose ends are equal draws nothing.
    const int along = std::max(dx, dy), across = std::min(dx, dy), y_step = to.y < from.y ? -1 : 1;
    const bool steep = dy > dx;
    WithTargetPixel([&]<class Pixel>(Pixel) {
        const Pixel pixel = MakePixel<Pixel>(color);
        int x = static_cast<int>(from.x), y = static_cast<int>(from.y), error = along / 2;
        for (int pixels = along; pixels > 0; --pixels) {
            GetTargetRow<Pixel>(y)[x] = pixel;
            error -= across;
            if (steep || error < 0) y += y_step;
            if (!steep || error < 0) ++x;
            if (error < 0) error += along;
        }
    });
}

// ---- Rectangles

void FillClipWindow()
{
    Fill(GetClipWindow());
}

void FillRect(int left, int top, int right, int bottom, int frame_width)
{
    // The frame is measured from the rectangle after it is cut, so a side that lies outside the
    // window is drawn along the window's edge instead.
    const PixelWindow rect = Intersect({left, top, right, bottom}, GetClipWindow());
    if (frame_width == 0 || rect.IsEmpty()) return Fill(rect);
    // A frame may be wider than the rectangle. With 10 rows and a width of 12, the upper and lower
    // bars are each cut to all 10 rows, and the side bars, from row 12 to row -2, cover nothing.
    const int inner_left = rect.left + frame_width, inner_right = rect.right - frame_width;
    const int inner_top = rect.top + frame_width, inner_bottom = rect.bottom - frame_width;
    Fill({rect.left, rect.top, rect.right, std::min(inner_top, rect.bottom)});
    Fill({rect.left, std::max(inner_bottom, rect.top), rect.right, rect.bottom});
    Fill({rect.left, inner_top, std::min(inner_left, rect.right), inner_bottom});
    Fill({std::max(inner_right, rect.left), inner_top, rect.right, inner_bottom});
}

void ClearTextLine()
{
    // Clears from the cursor to the right edge of the clip window, one line of the font high. The
    // cursor stays where it is, and a font must be set.
    const int x = text_state.cursor_x, y = text_state.cursor_y;
    Fill(Intersect({x, y, text_state.clip_right, y + text_state.font->line_height},
                   GetClipWindow()));
}

// ---- Blocks

PixelBlock ReadBlock(int x, int y, int width, int height)
{
    // The block keeps the place as it was cut, not as it was asked for, so WriteBlock can put the
    // bytes back without cutting again.
    const PixelWindow place = Intersect({x, y, x + width, y + height}, GetWholeTarget());
    if (place.IsEmpty()) return {};
    PixelBlock block{place, {}};
    for (int line = place.top; line < place.bottom; ++line)
        block.pixels.insert(block.pixels.end(), draw_target.At(place.left, line),
                            draw_target.At(place.right, line));
    return block;
}

void WriteBlock(const PixelBlock& block)
{
    const PixelWindow& place = block.place;
    const std::uint8_t* from = block.pixels.data();
    for (int line = place.top; line < place.bottom; ++line) {
        // The length is in bytes and comes from the current target, so the target must have the
        // same bytes per pixel as when the block was read.
        const auto length = draw_target.At(place.right, line) - draw_target.At(place.left, line);
        std::copy_n(from, length, draw_target.At(place.left, line));
        from += length;
    }
}

void BlitKeyedRect(const DrawTarget& source, int key, int source_x, int source_y, int x, int y,
                   int width, int height)
{
    // These lead from a place on the target to the one on the source, so the source's edges can be
    // cut in the target's coordinates. With source_x 5 and x 20, dx is -15: column 20 reads column
    // 5, and the source starts at column 15.
    const int dx = source_x - x, dy = source_y - y;
    const PixelWindow given{-dx, -dy, source.width - dx, source.height - dy};
    const PixelWindow part =
        Intersect({x, y, x + width, y + height}, Intersect(given, GetWholeTarget()));
    if (part.IsEmpty()) return;
    WithTargetPixel([&]<class Pixel>(Pixel) {
        const Pixel skipped = MakePixel<Pixel>(key);
        for (int row = part.top; row < part.bottom; ++row) {
            // The rows are read as the target's type of pixel, so the source must have the same
            // format. With dx added, one column number serves both rows.
            const auto* from = reinterpret_cast<const Pixel*>(source.Row(row + dy)) + dx;
            Pixel* const to = GetTargetRow<Pixel>(row);
            if (key == kNoColorKey)
                std::copy(from + part.left, from + part.right, to + part.left);
            else
                for (int column = part.left; column < part.right; ++column)
                    to[column] = from[column] == skipped ? to[column] : from[column];
        }
    });
}

// ---- Radar

namespace {

struct RingPoint {
    std::int8_t dx, dy;
};
// The order of the points matters: what was under a ring is stored and put back in this order. A
// ring marker needs room for as many pixels as the larger ring has.
constexpr RingPoint kSmallRing[] = {{-1, 1}, {-2, 1}, {-2, 0}, {-2, -1}, {-1, -1},
                                    {1, -1}, {2, -1}, {2, 0},  {2, 1},   {1, 1}};
constexpr RingPoint kLargeRing[] = {{-1, 2}, {-2, 2}, {-2, 1}, {-2, 0}, {-2, -1}, {-1, -1},
                                    {1, -1}, {2, -1}, {2, 0},  {2, 1},  {2, 2},   {1, 2}};

// In 8 bits wide views have larger marks.
std::span<const RingPoint> GetRing()
{
    const bool large = draw_target.bytes_per_pixel == 1 && GetViewSize() != kNarrowView;
    return large ? std::span<const RingPoint>(kLargeRing) : kSmallRing;
}
bool ArePointsDoubled()
{
    return draw_target.bytes_per_pixel == 1 && GetViewSize() == kWideView;
}

}  // namespace

// Colours only pixels that show the bare ground, so a blip does not cover other marks. Bit 0 of
// drawn stands for the blip's own pixel and bit 1 for the one below it. If two blips share a
// pixel, the first takes it and the second notes nothing there.
void DrawRadarBlips(std::span<RadarBlip> points)
{
    WithTargetPixel([&]<class Pixel>(Pixel) {
        const Pixel ground = MakePixel<Pixel>(kRadarGround);
        const int height = ArePointsDoubled() ? 2 : 1;
        for (RadarBlip& point : points) {
            point.drawn = 0;
            for (int i = 0; i < height; ++i)
                AtPixel<Pixel>(point.x, point.y + i, [&](Pixel& pixel) {
                    if (pixel != ground) return;
                    pixel = MakePixel<Pixel>(point.color);
                    point.drawn |= 1 << i;
                });
        }
    });
}

// Goes by the stored bits and not by the present view, so only pixels that a blip really coloured
// become ground again.
void EraseRadarBlips(std::span<const RadarBlip> points)
{
    for (const RadarBlip& point : points)
        for (int i = 0; i < 2; ++i)
            if (point.drawn >> i & 1) PutPixel(point.x, point.y + i, kRadarGround);
}

// Stores only the pixels that lie on the target, closely packed. EraseRingMarker skips the same
// places and so stays in step, as long as the view and the target are unchanged. Rings that
// overlap must be erased in reverse order, since a later one has stored pixels of an earlier one.
void DrawRingMarker(RingMarker& ring, int x, int y)
{
    constexpr int kRingColor = 206;
    ring.x = x;
    ring.y = y;
    WithTargetPixel([&]<class Pixel>(Pixel) {
        std::uint16_t* under = ring.under.data();
        for (const auto [dx, dy] : GetRing())
            AtPixel<Pixel>(x + dx, y + dy, [&](Pixel& pixel) {
                *under++ = pixel;
                pixel = MakePixel<Pixel>(kRingColor);
            });
    });
}

void EraseRingMarker(const RingMarker& ring)
{
    WithTargetPixel([&]<class Pixel>(Pixel) {
        const std::uint16_t* under = ring.under.data();
        for (const auto [dx, dy] : GetRing())
            AtPixel<Pixel>(ring.x + dx, ring.y + dy,
                           [&](Pixel& pixel) { pixel = static_cast<Pixel>(*under++); });
    });
}
