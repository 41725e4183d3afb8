// The flight's screen: its size and depth, the view in the middle of it, and the two buffers that
// become its frames (draw_target.h).
#pragma once

#include <cstdint>
#include <optional>
#include <span>

#include "base/fixmath.h"
#include "platform/window.h"

struct DisplayMode {
    int width, height;
    int bytes_per_pixel;  // 1: entries of the game palette, 2: 5-6-5 colours
    friend bool operator==(const DisplayMode&, const DisplayMode&) = default;
};

struct FlightDisplay {
    DisplayMode mode{640, 480, 2};
    int view_width = 640, view_height = 480;
    bool hardware_3d = false;             // a 3-D device draws the scenes (render/hardware)
    std::uint8_t background_index = 251;  // the game palette's entry for the empty sky

    bool asked_hardware_3d = false;  // the player wanted a device
};
extern FlightDisplay flight_display;

// Tables of places have a row for each size of the view.
enum ViewSize : int { kNarrowView, kMiddleView, kWideView };
inline ViewSize GetViewSize()
{
    const int width = flight_display.view_width;
    return width <= 320 ? kNarrowView : width <= 480 ? kMiddleView : kWideView;
}

// Returns the size of the view as players tell it to each other.
PictureSize GetPictureSize();

// Chooses a mode. If the asked one is not offered, it takes a larger one of the same depth, or else
// one of the other depth. Returns nothing if no mode suits.
std::optional<DisplayMode> ChooseDisplayMode(const DisplayMode& asked,
                                             std::span<const DisplayMode> offered);

// Opens the display with the mode and the view of flight_display. The menus keep owning the window.
void OpenFlightDisplay(platform::Window& window);
void CloseFlightDisplay();
bool IsFlightDisplayOpen();

void PresentFrame();          // Shows the back buffer.
void PresentAgain();          // Shows the last frame again.
void CopyViewToBackBuffer();  // Makes the cockpit the ground of the next frame.
bool SaveFlightScreenshot();  // Saves the shown view as the next free "flightscreenN.bmp".
