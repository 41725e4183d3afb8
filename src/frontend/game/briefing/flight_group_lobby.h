// The teams assign their flight groups at the same time. Each leader lets his own go on.
#pragma once

// The players' messages, the countdown and the buttons below. True when the screen is left.
bool DoFlightGroupLobby(int frame);
