// Plays the program by a script, without a screen. ./check runs every script of tests/flights/ with
// it, ./play one of them where there is no display.
#include <exception>
#include <filesystem>
#include <iostream>

#include "support/flight_program.h"
#include "support/scripted_player.h"

int main(int count, char** values)
{
    if (count != 3) {
        std::cerr << "scripted_run SCRIPT FOLDER\n"
                     "Plays the program by a script (tests/support/scripted_player.h says how one\n"
                     "is written). Its pictures and its sound go to FOLDER/NAME, NAME being the\n"
                     "script's.\n";
        return 2;
    }
    const std::filesystem::path script = values[1];
    const std::filesystem::path output = values[2] / script.stem();
    try {
        const ScriptedRun run = PlayScript(script, output, RunProgramOrFlight);
        std::cout << script.filename().string() << ": " << run.milliseconds / 1000.0
                  << " s played, " << run.pictures.size() << " pictures and the sound in "
                  << output.string() << '\n';
        for (const std::string& fault : run.faults) std::cerr << fault << '\n';
        return run.faults.empty() ? 0 : 1;
    } catch (const std::exception& error) {
        std::cerr << error.what() << '\n';
        return 1;
    }
}
