// The box that stands in the picture while other machines are waited for, and what every such wait
// does.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>

class NetworkWait {
public:
    // Numbers are those of the engine's texts; often a player's name follows.
    NetworkWait(int heading, std::string_view name, int color);
    ~NetworkWait();
    NetworkWait(const NetworkWait&) = delete;
    NetworkWait& operator=(const NetworkWait&) = delete;

    void ShowStatus(std::string_view text);
    void Blink(int text, int other);          // the one and the other, half a second each
    void ShowTimeLeft(int ticks_of_silence);  // until the wait is given up

private:
    int color_;
    std::string shown_;
};
constexpr int kStartColor = 48, kDelayColor = 52;

bool IsWaitGivenUp();  // by Escape, or the window is closed

// Takes in what has come while the local clock stands still. Returns the ticks that passed.
int ReceiveOffTheClock();
