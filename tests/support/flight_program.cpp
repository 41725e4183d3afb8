/*
 * Flies one mission through the front shell, with a callback in place of the menus that borrows
 * the window for the flight and then takes it back.
 */
#include "support/flight_program.h"

#include "frontend/ui/front_display.h"
#include "frontend/ui/front_shell.h"
#include "program.h"
#include "shell/flight_engine.h"

int RunFlightProgram(const std::string& launch_line)
{
    // Set by the callback and read after the shell has ended, since the callback returns true even
    // when the flight could not start.
    bool flown = false;
    const auto fly = [&](int) {
        LendWindowToFlight();
        flown = RunFlightEngine(launch_line);
        TakeWindowBack();
        return true;
    };
    RunFrontShell({fly});
    return flown ? 0 : 1;
}

int RunProgramOrFlight(std::span<const std::string> arguments)
{
    if (arguments.empty() || arguments.front() != "flight") return RunProgram(arguments);
    std::string launch_line;
    for (const std::string& word : arguments.subspan(1))
        launch_line += (launch_line.empty() ? "" : " ") + word;
    return RunFlightProgram(launch_line);
}
