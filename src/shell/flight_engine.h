// The flight engine as the menus start it: on their window and thread, with a launch line
// (launch_line.h). They let go of their sound before and take it again afterwards.
#pragma once

#include <string_view>

// Returns when the flight is over. Returns false when it could not start; everything is then as it
// was.
bool RunFlightEngine(std::string_view launch_line);
