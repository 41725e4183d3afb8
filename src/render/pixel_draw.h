// Plain 2-D drawing on the draw target. Everything is cut to the target, and to the text's clip
// window (text_output.h) where it says so.
#pragma once

#include <array>
#include <cstdint>
#include <span>
#include <vector>

#include "render/draw_target.h"

struct PixelWindow {
    int left, top, right, bottom;  // right and bottom lie outside
    bool IsEmpty() const { return left >= right || top >= bottom; }
};
// Returns the window with all four sides moved outward, or inward if `by` is negative.
inline PixelWindow Grow(const PixelWindow& window, int by)
{
    return {window.left - by, window.top - by, window.right + by, window.bottom + by};
}
PixelWindow GetClipWindow();  // Returns the text's clip window, cut to the target.

void ClearScreen();  // Sets the whole target to 0.

// Draws a line inside the clip window. It runs from its left end, and leaves the other end out.
void DrawLine(int x0, int y0, int x1, int y1, int color);

// These fill with the text's background colour, inside the clip window.
void FillClipWindow();
void FillRect(int left, int top, int right, int bottom, int frame_width = 0);  // 0: filled
void ClearTextLine();  // Fills one line from the cursor to the window's right edge.

// Keeps the pixels under a box while it is shown. WriteBlock puts them back where they were.
struct PixelBlock {
    PixelWindow place{};
    std::vector<std::uint8_t> pixels;
};
PixelBlock ReadBlock(int x, int y, int width, int height);
void WriteBlock(const PixelBlock& block);

// Copies a rectangle out of another buffer of the same depth. Pixels of the key colour stay as they
// are on the target; kNoColorKey copies all.
constexpr int kNoColorKey = -1;
void BlitKeyedRect(const DrawTarget& source, int key, int source_x, int source_y, int x, int y,
                   int width, int height);

// Marks on the radar. Points lie only on its ground, so that nothing around it changes, and are
// taken back before they move.
constexpr std::uint8_t kRadarGround = 44;
struct RadarBlip {
    std::uint16_t x, y;
    std::uint8_t color;
    std::uint8_t drawn = 0;  // bit 0 the point, bit 1 the one below it
};
void DrawRadarBlips(std::span<RadarBlip> points);
void EraseRadarBlips(std::span<const RadarBlip> points);

// The ring around the target's point.
struct RingMarker {
    int x = 0, y = 0;
    std::array<std::uint16_t, 12> under{};  // the pixels that the ring covers
};
void DrawRingMarker(RingMarker& ring, int x, int y);
void EraseRingMarker(const RingMarker& ring);
