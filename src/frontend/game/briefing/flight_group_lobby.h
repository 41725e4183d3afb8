// The teams assign their flight groups at the same time. Each leader lets his own go on.
#pragma once

// What players tell each other while they assign the flight groups and choose their craft, how long
// they may, and how they go on together or leave.
void DoFlightGroupLobby(int frame);
