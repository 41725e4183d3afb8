// The teams assign their flight groups at the same time. Each leader says when that team goes on.
#pragma once

// Runs the players' messages, the countdown and the buttons below. Returns true when the screen is
// left.
bool DoFlightGroupLobby(int frame);
