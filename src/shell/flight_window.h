// The window in flight: the menus lend theirs.
#pragma once

#include <cstdint>

// Lets the window answer the desktop. Whoever waits for anything calls it again and again.
void ServiceMessages();
bool IsWindowClosed();  // the player has closed it: the flight ends, and then the menus
bool HasWindowFocus();

// Waits for a key and returns its code (player/keys.h); Escape when the window is closed.
std::uint8_t WaitKey();
