// The pages of the settings, each drawn and run once a frame, and reset to its built-in defaults.
#pragma once

// ---- network_page.cpp

void DoNetworkPage();
void ResetNetworkPage();

// ---- graphics_page.cpp

void DoSoloGraphicsPage();
void ResetSoloGraphicsPage();
void DoMultiplayerGraphicsPage();
void ResetMultiplayerGraphicsPage();

// ---- sound_page.cpp

void DoSoundPage();
void ResetSoundPage();

// ---- taunts_page.cpp

void DoTauntsPage();
void ResetTauntsPage();

// ---- joystick_page.cpp

// Runs once, when the popup opens.
void OpenJoystickPage();
void DoJoystickPage();
void ResetJoystickPage();
