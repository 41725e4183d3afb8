// Where 2-D drawing of the flight goes: the flight's picture, or a panel's own buffer. All colours
// are indexes of the game palette; on a 16-bit target they become 5-6-5 pixels by the palette as it
// is now. There is one current target. A DrawTargetScope chooses it for a while; the drawing
// functions take it as it is, and never write outside of it.
#pragma once

#include <cstddef>
#include <cstdint>

struct DrawTarget {
    std::uint8_t* base = nullptr;  // pixel (0, 0)
    int width = 0, height = 0;
    int pitch = 0;  // bytes
    int bytes_per_pixel = 1;

    std::uint8_t* Row(int y) const { return base + static_cast<std::ptrdiff_t>(y) * pitch; }
    std::uint8_t* At(int x, int y) const { return Row(y) + x * bytes_per_pixel; }
};
extern DrawTarget draw_target;

class DrawTargetScope {
public:
    explicit DrawTargetScope(const DrawTarget& target) : saved_(draw_target)
    {
        draw_target = target;
    }
    ~DrawTargetScope() { draw_target = saved_; }
    DrawTargetScope(const DrawTargetScope&) = delete;
    DrawTargetScope& operator=(const DrawTargetScope&) = delete;

private:
    DrawTarget saved_;
};

// flight_display.cpp: A flight has two pictures, both of the view's size. The scene and the
// messages go into the back buffer, which is shown; the cockpit goes into the view, which then
// becomes the ground of the next back buffer.
enum class FlightBuffer { Back, View };
DrawTarget GetFlightTarget(FlightBuffer buffer);

class FlightTargetScope : public DrawTargetScope {
public:
    explicit FlightTargetScope(FlightBuffer buffer) : DrawTargetScope(GetFlightTarget(buffer)) {}
};
