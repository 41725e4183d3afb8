// Everything that runs down with the time of the game: timers, the mission's clock and its limit,
// repairs.
#pragma once

void CountdownTimers();
