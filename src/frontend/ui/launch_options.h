// What the program was started with. An option counts wherever its word stands, but for
// the address and the name that a lobby gives.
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

// Reads a lobby's start: "a=ADDRESS" and, with any other letter, a pilot's name. It runs once the
// settings are read, and makes the last pilot current if that one can be loaded, or else the named
// one.
void ParseLaunchParams();
