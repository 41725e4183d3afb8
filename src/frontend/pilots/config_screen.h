// The settings, as a popup over any screen that has the menu bar.
#pragma once

bool RunConfigScreen(int frame);
void CloseConfigScreen();  // keeps the settings
