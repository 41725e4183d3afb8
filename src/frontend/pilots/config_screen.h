// The settings, as a popup over any screen that has the menu bar. Every change counts at once; the
// file is written when the popup closes.
#pragma once

bool RunConfigScreen(int frame);
void CloseConfigScreen();

// The edit fields of the network page, for SetEditFocus.
enum NetworkField { kAddressField, kNumberField, kPasswordField };
