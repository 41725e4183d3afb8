// The cockpit's functions for the flight: its start and end, the log file, and parts of a frame.
// All drawing goes to the current draw target. The source of each function is named above it.
#pragma once

// cockpit.cpp: Closes all pages and empties the messages and their log, at the start of a flight.
void ResetCockpit();

// messages/message_log.cpp: While the log is on, the flight's events also go into files.
extern bool message_log_on;
void WriteMessageLog();  // Writes the events into the next free "msglogN.txt".

// messages/message_view.cpp: Draws the messages over the scene.
void DrawMessageFrame();

// views.cpp: Frees the cockpit's art at the end of a flight.
void FreeCockpit();

// views.cpp: Paints the panel if the local player's view has changed or the panel is stale, and
// sets the window that it leaves for the scene.
void UpdateCockpitView();

// instruments/instrument_passes.cpp: Draws the instruments, which lie under the next frame's scene.
void DrawCockpit();
// instruments/target_camera.cpp: Draws the player's target into its small window.
void DrawTargetCamera();
// instruments/weapon_instruments.cpp: Copies the warhead counts of the reduced cockpit onto the
// scene.
void BlitLauncherCounts();
