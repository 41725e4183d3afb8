// The window in flight. It belongs to the menus, which lend it to the flight.
#pragma once

#include <cstdint>

// Lets the window answer the desktop. Whoever waits for anything calls it again and again.
void ServiceMessages();
// Tells whether the player has closed the window. The flight then ends, and after it the menus.
bool IsWindowClosed();
bool HasWindowFocus();

// Waits for a key and returns its code (player/keys.h); Escape when the window is closed.
std::uint8_t WaitKey();
