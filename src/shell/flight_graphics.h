// What a flight loads to be drawn: colours, texts, fonts, icons, models, sprites. Files that it
// cannot do without are asked for until they are there.
#pragma once

#include <string_view>

void LoadFlightPalette(std::string_view mission);
// Loads texts, fonts and icons, and shows the loading screen.
void InitFlightGraphics();
// Loads the colour table of the mission that is set up, and with it its models and sprites.
void LoadMissionGraphics(std::string_view mission);
// Loads the graphics of craft that have come with another machine's world.
void LoadMissingGraphics();
void FreeFlightGraphics();
