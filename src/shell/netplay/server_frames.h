// The host's half of the game's clock: a server frame carries everybody's inputs up to its tick,
// and moves the world of all machines there.
#pragma once

// Returns the ticks from one frame to the next, by the setting "server_update_rate".
int GetServerFrameStep(int update_rate);
bool IsServerFrameStep(int ticks);  // true when any setting gives this step

void ResetServerFrameTimer();
bool IsServerFrameDue(int tick);  // at this tick of the host's clock
void SendServerFrame();
