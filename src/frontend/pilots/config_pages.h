// The pages of the settings, drawn and run once a frame. A reset brings back the built-in defaults
// of its page.
#pragma once

void DrawNetworkPage();
void ResetNetworkPage();
void DrawSoloGraphicsPage();
void ResetSoloGraphicsPage();
void DrawMultiplayerGraphicsPage();
void ResetMultiplayerGraphicsPage();
void DrawSoundPage();
void ResetSoundPage();
void DrawTauntsPage();
void ResetTauntsPage();

// Runs once, when the popup opens.
void OpenJoystickPage();
void DrawJoystickPage();
void ResetJoystickPage();
