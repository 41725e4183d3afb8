// The box that stands in the picture while other machines are waited for, and what every such wait
// does.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "shell/engine_texts.h"

class NetworkWait {
public:
    // The name, which may be empty, follows the heading.
    NetworkWait(EngineText heading, std::string_view name, int color);
    ~NetworkWait();
    NetworkWait(const NetworkWait&) = delete;
    NetworkWait& operator=(const NetworkWait&) = delete;

    void ShowStatus(std::string_view text);
    // Shows the two texts in turn, half a second each.
    void Blink(EngineText text, EngineText other);
    // Shows how long it is until the wait is given up.
    void ShowTimeLeft(int ticks_of_silence);

private:
    int color_;
    std::string shown_;
};
constexpr int kStartColor = 48, kDelayColor = 52;

// Serves the window, and returns whether the player has closed it or pressed Escape. Other keys are
// lost.
bool PollGivingUp();

// Takes in what has come while the local clock stands still. Returns the ticks that passed.
int ReceiveOffTheClock();
