// The host's half of the game's clock: a server frame carries everybody's inputs up to its tick,
// and moves the world of all machines there.
#pragma once

// The ticks from one frame to the next, by the setting "server_update_rate".
int GetServerFrameStep(int update_rate);
bool IsServerFrameStep(int ticks);  // of any setting

void ResetServerFrameTimer();
bool IsServerFrameDue(int tick);  // by the host's clock; a true answer obliges the caller to send
void SendServerFrame();
