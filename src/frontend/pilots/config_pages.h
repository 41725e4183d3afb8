// The pages of the settings. Do... runs a page for a frame, Reset... brings back its defaults.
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
