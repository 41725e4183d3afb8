// What the simulation reported in a test, one line each, newest last: "message 133 for 0: 5
// 'Hackle'", "sound 21 3 0", "reaction 1 15 4", "command 0". The numbers are the report's arguments
// in their order. The answers are fixed: nothing is shown.
#pragma once

#include <string>
#include <vector>

extern std::vector<std::string> simulation_reports;
bool WasReported(const std::string& beginning);
bool WasShown(int message);  // to the first player
