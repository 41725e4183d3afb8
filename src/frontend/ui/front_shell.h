// The front end from start to end: one window, one thread, 24 frames a second. Each frame calls
// the frame function of the top screen level (screens.h).
#pragma once

#include <cstdint>
#include <span>
#include <string>

// Returns the program's exit status. The pilot is saved whichever way it ends.
int RunFrontEnd(std::span<const std::string> arguments);

// Ends the front end as if the window were closed: nested loops return, the frames under way
// finish, then everything is saved.
void CloseFrontEnd();
bool IsFrontEndClosing();

std::uint32_t GetFrontTicks();  // milliseconds; times every delay of the front end

// What the program was started with.
struct LaunchOptions {
    bool windowed, skip_intro, is_host, is_client;
    std::string command_line;
};
extern LaunchOptions launch_options;

// A lobby's start: "a=ADDRESS" and any other letter with a pilot's name. Called once the settings
// are read; chooses or creates that pilot.
void ParseLaunchParams(std::span<const std::string> arguments);
