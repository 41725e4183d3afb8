// What the pilot files ask of the menus (frontend/shared/profile_reports.cpp), or of a test.
#pragma once

// Fills in the missions that a new pilot finds selected, from the first entries of the mission
// lists, in `pilot` alone.
void SelectFirstMissions();
