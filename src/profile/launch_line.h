// The text by which the menus start a flight: seven fields between blanks, of which the sixth has
// no use, then option words.
#pragma once

#include <optional>
#include <string>
#include <string_view>

struct LaunchCommandLine {
    std::string mission;      // folder and file
    std::string launch_text;  // of the player's seat
    std::string pilot_name;
    bool host = false;
    std::string game_name;
    int player_count = 0;

    // Option words count after the seven fields and in the mission's path, but not in names.
    bool training_course = false;  // "traincourse"
    bool seats_by_number = false;  // "nopilot": seats go by their numbers, not by the menus' choice
    bool sound_effects = true;     // false with "nosfx"
    bool music = true;             // false with "nomusic"
    bool voices = true;            // false with "novoice"
    bool in_progress = false;      // "inprogress": join a flight
    bool new_net = false;          // "newnet"
    bool tick_counter = false;     // "tickcounter", but not "notickcounter"
};
// Returns nothing when there are fewer than seven fields. A field may hold blanks between two
// tildes.
std::optional<LaunchCommandLine> ReadLaunchLine(std::string_view line);
