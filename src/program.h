// The whole program behind main, so that scripted runs can play it too.
#pragma once

#include <span>
#include <string>

// Returns the exit status.
int RunProgram(std::span<const std::string> arguments);
