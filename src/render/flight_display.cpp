/*
 * Keeps the pixels of a flight from drawing to showing. Drawing goes through targets that point
 * into the buffers here; PresentFrame copies the finished screen aside and hands that copy to the
 * window, and repeated frames and screenshots use the same copy. The sizes come from
 * flight_display, which must be set before OpenFlightDisplay and stay as it is until the display
 * is closed, since targets are computed from it anew at each request.
 */
#include "render/flight_display.h"

#include <algorithm>
#include <array>
#include <vector>

#include "base/bmp_file.h"
#include "base/palette.h"
#include "base/reports.h"
#include "platform/files.h"
#include "render/draw_target.h"
#include "render/hardware/hardware.h"
#include "render/pixel_draw.h"

FlightDisplay flight_display;
DrawTarget draw_target;

namespace {

// A null window means that the display is closed. The screen has the size of the mode, while the
// view's buffer has only the size of the view.
struct {
    platform::Window* window = nullptr;
    std::vector<std::uint8_t> screen, view;
    std::vector<std::uint8_t> shown;  // the last frame: the next one may be half drawn
    HicolorTable palette{};           // of 8-bit frames
} display;

DrawTarget MakeTarget(std::vector<std::uint8_t>& buffer, int width, int height)
{
    const int size = flight_display.mode.bytes_per_pixel;
    // Rows follow each other without gaps: 640 pixels of 2 bytes make a pitch of 1280. The target
    // points into the vector and is of no use once that is resized.
    return {buffer.data(), width, height, width * size, size};
}

DrawTarget GetScreen(std::vector<std::uint8_t>& buffer)
{
    return MakeTarget(buffer, flight_display.mode.width, flight_display.mode.height);
}

// The middle of a screen, where the view is shown.
DrawTarget GetShownView(std::vector<std::uint8_t>& buffer)
{
    DrawTarget target = GetScreen(buffer);
    const int width = flight_display.view_width, height = flight_display.view_height;
    // Must come before the width and height are replaced, as they are still the screen's here. A
    // view of 320 by 200 on 640 by 480 starts at (160, 140). The pitch stays the screen's, and the
    // view must not be larger than the mode, or the base would lie outside the buffer.
    target.base = target.At((target.width - width) / 2, (target.height - height) / 2);
    target.width = width;
    target.height = height;
    return target;
}

void MakeBuffer(std::vector<std::uint8_t>& buffer, int width, int height)
{
    buffer.assign(static_cast<std::size_t>(width * height * flight_display.mode.bytes_per_pixel),
                  0);
}

}  // namespace

PictureSize GetPictureSize()
{
    constexpr PictureSize kSizes[] = {k320Picture, k480Picture, k640Picture};
    // The table must keep the order of ViewSize, which is its index.
    return kSizes[GetViewSize()];
}

std::optional<DisplayMode> ChooseDisplayMode(const DisplayMode& asked,
                                             std::span<const DisplayMode> offered)
{
    constexpr std::pair<int, int> kSizes[] = {{320, 240}, {512, 384}, {640, 480}};
    const int other_depth = asked.bytes_per_pixel == 1 ? 2 : 1;
    // Depth matters more than size: if 320 by 240 is asked for in 16 bits, 640 by 480 in 16 bits
    // wins over 320 by 240 in 8. Only widths are compared, and the sizes rise, so the smallest
    // that is wide enough is taken.
    for (const int depth : {asked.bytes_per_pixel, other_depth})
        for (const auto& [width, height] : kSizes) {
            const DisplayMode mode{width, height, depth};
            if (width >= asked.width && std::ranges::find(offered, mode) != offered.end())
                return mode;
        }
    return {};
}

void OpenFlightDisplay(platform::Window& window)
{
    display.window = &window;
    MakeBuffer(display.screen, flight_display.mode.width, flight_display.mode.height);
    // Gives PresentAgain a frame of full size even before the first PresentFrame.
    display.shown = display.screen;
    MakeBuffer(display.view, flight_display.view_width, flight_display.view_height);
    window.SetCanvas(flight_display.mode.width, flight_display.mode.height);
    window.SetVSync(!platform::FindFile("flicker.txt"));  // this file switches it off
}

void CloseFlightDisplay()
{
    // The window lives on after the flight, and opening may have switched this off. Without an
    // open display there is no window to restore.
    if (display.window) display.window->SetVSync(true);
    // Stopping still draws the polygons that wait, so it has to precede the emptying of the
    // buffers.
    StopHardware3D();
    flight_display.hardware_3d = false;
    display.window = nullptr;
    display.screen = display.view = display.shown = {};
    // Leaves no pointer into the emptied buffers. A DrawTargetScope that is still alive here would
    // put its old target back when it ends.
    draw_target = {};
}

bool IsFlightDisplayOpen()
{
    return display.window != nullptr;
}

DrawTarget GetFlightTarget(FlightBuffer buffer)
{
    if (buffer == FlightBuffer::Back) return GetShownView(display.screen);
    return MakeTarget(display.view, flight_display.view_width, flight_display.view_height);
}

void PresentFrame()
{
    // A copy, not a swap: what lies around the view is not redrawn by CopyViewToBackBuffer and has
    // to stay in the screen.
    display.shown = display.screen;
    PresentAgain();
}

void PresentAgain()
{
    // An 8-bit frame takes the palette as it is at this call, so a changed palette recolours even
    // a repeated frame.
    const DrawTarget screen = GetScreen(display.shown);
    display.window->Present({screen.base, screen.width, screen.height, screen.pitch,
                             screen.bytes_per_pixel == 1 ? display.palette.data() : nullptr});
}

void CopyViewToBackBuffer()
{
    const FlightTargetScope target(FlightBuffer::Back);
    BlitKeyedRect(GetFlightTarget(FlightBuffer::View), kNoColorKey, 0, 0, 0, 0, draw_target.width,
                  draw_target.height);
}

void SetDisplayPalette(const Palette& palette)
{
    std::ranges::transform(palette, display.palette.begin(), MakeHicolor);
}

bool SaveFlightScreenshot()
{
    std::array<ImageColor, 256> palette;
    std::ranges::transform(game_palette, palette.begin(), [](PaletteColor color) {
        // A part of 63 becomes 252; anything above 63 would lose its high bits in the cast.
        const auto widen = [](int part) { return static_cast<std::uint8_t>(part << 2); };
        return ImageColor{widen(color.red), widen(color.green), widen(color.blue), 0};
    });
    const DrawTarget shown = GetShownView(display.shown);
    return SaveBmp(platform::FindFreeName("flightscreen", ".bmp"), shown.base, shown.width,
                   shown.height, shown.pitch,
                   shown.bytes_per_pixel == 1 ? PixelFormat::Indexed : PixelFormat::Rgb565,
                   palette);
}
