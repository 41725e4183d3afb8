// The front end (the menus) from start to end: one window, one thread, kFramesPerSecond frames a
// second. Each frame calls the frame function of the top screen level (screens.h).
#pragma once

#include <cstdint>
#include <functional>
#include <span>
#include <string>

#include "frontend/ui/screens.h"

inline constexpr int kFramesPerSecond = 24;

// Returns the program's exit status. The pilot is saved whichever way it ends.
int RunFrontEnd(std::span<const std::string> arguments);

struct FirstScreen {
    ScreenFrameFn frame;
    ScreenLeaveFn leave = {};
    std::function<void()> init = {};  // runs once the display is set up
};
// Runs the front end from any first screen, with 8 or 16 bits a pixel.
int RunFrontShell(const FirstScreen& first, int bits_per_pixel = 16);

// Ends the front end as if the window were closed: nested loops return, the frames under way
// finish, then everything is saved.
void CloseFrontEnd();
bool IsFrontEndClosing();

// Returns the time in milliseconds.
std::uint32_t GetFrontTicks();

// Returns 15 random bits. All machines of a game draw the same numbers from the same seed.
int FrontRand();
void SeedFrontRand(std::uint32_t seed);
