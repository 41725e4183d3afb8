// A client that runs too far ahead of the host waits for it.
#pragma once

bool WaitForHost();  // false: the flight is over, or the player has left it
