// The teams assign their flight groups at the same time. Each team goes on when its leader says so.
#pragma once

// The players' messages, the countdown and the buttons below. True when the screen is left.
bool DoFlightGroupLobby(int frame);
