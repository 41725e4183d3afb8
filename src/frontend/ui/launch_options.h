// What the program was started with. An option counts wherever its word stands, except inside the
// address and the pilot's name that a lobby gives.
#pragma once

#include <span>
#include <string>
#include <vector>

struct LaunchOptions {
    bool windowed = false, skip_intro = false, is_host = false, is_client = false;
    std::vector<std::string> arguments;
};
extern LaunchOptions launch_options;

LaunchOptions ReadLaunchOptions(std::span<const std::string> arguments);

// Applies a lobby's start: "a=ADDRESS" and, with any other letter, a pilot's name. Call it once the
// settings are read. It loads the last pilot if that works, and else creates the named one.
void ParseLaunchParams();
