// What settings and pilots ask of the menus, or of a test.
#pragma once

#include <string_view>

// A pilot's file is damaged or cannot be written; the text names it and says why.
void ReportPilotFault(std::string_view text);

// Fills in the missions that a new pilot finds selected, from the first entries of the mission
// lists, in `pilot` alone.
void SelectFirstMissions();
