// What the program was started with. A matchmaking program that starts this one gives an address to
// play at and a pilot's name. In all other arguments an option counts even inside a longer word.
#pragma once

#include <span>
#include <string>
#include <vector>

struct LaunchOptions {
    bool windowed = false, skip_intro = false, is_host = false, is_client = false;
    std::vector<std::string> arguments;  // all of them
};
extern LaunchOptions launch_options;

LaunchOptions ReadLaunchOptions(std::span<const std::string> arguments);

// Takes over "a=ADDRESS" and "n=NAME" from a matchmaking program. Call it once the settings are
// read. The pilot who played last stays; the named one is created only when nobody can be loaded.
void ApplyLaunchParams();
