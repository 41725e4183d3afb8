// The front end's session with the other players of a game.
#pragma once

#include <cstdint>

// Once a frame: sends what is due and takes in what has come. Nothing without a session.
void PumpFrontNetwork();

bool IsFrontNetMessageQueued(std::uint8_t type);
