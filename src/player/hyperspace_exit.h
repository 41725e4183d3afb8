// A player's craft leaves the mission by hyperspace: it levels out, looks whether the way is clear,
// accelerates for five seconds and is gone. Then he flies the next craft of his group, if any.
#pragma once

void UpdatePlayerHyperspaceExit(int player);
