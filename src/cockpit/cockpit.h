// The cockpit and its messages, as the flight runs them.
#pragma once

void ResetCockpit();  // at the start of a flight: no messages, no log, every page in its first
                      // state

// The log of all messages of the flight, a file of its own for each time it is on.
extern bool message_log_on;
void WriteMessageLog();  // into the next free "msglogN.txt"

void DrawMessageFrame();  // the messages, on the draw target
