// The script of a scripted run, read into what is to be done when. Its language stands in
// scripted_player.h.
#pragma once

#include <functional>
#include <string_view>

#include "support/scripted_devices.h"
#include "support/scripted_player.h"

// What a script's actions act on.
struct Stage {
    ScriptedDevices& devices;
    std::function<void(const std::string& name)> take_picture;
    std::uint32_t now;  // milliseconds from the start
};

struct ScriptAction {
    std::uint32_t at;      // the next time
    std::uint32_t period;  // 0: once
    int line;              // of the script, to complain about; 0 for all but a line's first action
    std::function<void(Stage&)> run;
};

struct ScriptExpectation {
    int line;
    std::function<std::string(const ScriptedRun&)> check;  // what is wrong, or nothing
};

struct Script {
    std::string name;
    std::filesystem::path folder;                            // of the files that it uses
    std::vector<std::vector<std::string>> starts;            // the arguments of each
    std::vector<std::pair<std::string, std::string>> files;  // names: there, in the player's folder
    bool with_stick = false;
    std::vector<ScriptAction> actions;
    std::vector<ScriptExpectation> expectations;
    std::vector<std::string> expected_messages;
    int expected_exit = 0;
};

Script ReadScript(std::string_view text, const std::string& name,
                  const std::filesystem::path& folder);
