// A player in a simulation test: taps keys, holds buttons and steers.
#pragma once

#include <string_view>

#include "world/rollback/timed_inputs.h"

bool IsThere(int row);  // a craft or a mine that is not yet destroyed

class Pilot {
public:
    explicit Pilot(int player = 0, int frame_ticks = 29)
        : player_(player), frame_ticks_(frame_ticks)
    {
    }

    void Fly(double seconds);      // stick and buttons stay as they are
    void Press(std::uint8_t key);  // for one frame
    void Type(std::string_view keys);
    void Hold(int buttons) { input_.buttons = static_cast<std::uint8_t>(buttons); }
    void Steer(int x, int y);
    // Keeps the sight on a row, or on a component of it, until the time is over or it is gone.
    void FlyToward(int row, double seconds, int component = -1);

private:
    void FlyFrame(std::uint8_t key);

    int player_, frame_ticks_;
    FlightInput input_;
};
