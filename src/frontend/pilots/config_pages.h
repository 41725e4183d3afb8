// The pages of the settings, drawn and run once a frame. A reset brings back the built-in defaults
// of its page.
#pragma once

// ---- network_page.cpp

void DrawNetworkPage();
void ResetNetworkPage();

// ---- graphics_page.cpp

void DrawSoloGraphicsPage();
void ResetSoloGraphicsPage();
void DrawMultiplayerGraphicsPage();
void ResetMultiplayerGraphicsPage();

// ---- sound_page.cpp

void DrawSoundPage();
void ResetSoundPage();

// ---- taunts_page.cpp

void DrawTauntsPage();
void ResetTauntsPage();

// ---- joystick_page.cpp

// Runs once, when the popup opens.
void OpenJoystickPage();
void DrawJoystickPage();
void ResetJoystickPage();
