// A flight without the menus, for scripted runs and tests. The menus only open the window, and
// close it after the flight.
#pragma once

#include <span>
#include <string>

// Returns 0 when the mission was flown, 1 when it could not start.
int RunFlightProgram(const std::string& launch_line);

// The program, or a flight alone: "flight train\first.zun ~~ Pilot 1 Game 0 1 nopilot".
int RunProgramOrFlight(std::span<const std::string> arguments);
