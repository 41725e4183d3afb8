// The cockpit and its messages, as the flight runs them.
#pragma once

void ResetCockpit();  // at the start of a flight: no messages, no log, every page in its first
                      // state

// The log of all messages of the flight, a file of its own for each time it is on.
extern bool message_log_on;
void WriteMessageLog();  // into the next free "msglogN.txt"

void DrawMessageFrame();  // the messages, on the draw target

void FreeCockpit();  // at the end of a flight

// ---- What a frame of the flight draws, on the draw target

// The panel of the view that the local player has now, and what it leaves of the scene. True: it
// was painted anew.
bool UpdateCockpitView();

void DrawCockpit(int player);       // the instruments; they lie under the next frame's scene
void DrawTargetCamera(int player);  // his target in a small window, with a camera of its own
void BlitLauncherCounts();          // of panels that are see-through
