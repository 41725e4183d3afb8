// A player's craft leaves the mission by hyperspace: it levels out, looks whether the way is clear,
// accelerates for five seconds and is gone. The player then flies the group's next craft, if any.
#pragma once

void UpdatePlayerHyperspaceExit(int player);
