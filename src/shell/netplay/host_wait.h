// A guest that runs too far ahead of the host waits for it, behind the wait box.
#pragma once

// Returns false when the flight is over or the player has left it.
bool WaitForHost();
