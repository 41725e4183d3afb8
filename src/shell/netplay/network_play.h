// What comes from the other machines is taken here, each frame and in every wait, and what the
// local player's hands do goes out from here. Alone nothing is sent, and the local player's input
// goes straight into the queue.
#pragma once

#include <string_view>

void ResetNetworkPlay();  // for a new flight

void SendLocalInput();  // samples the player's devices for the step that ends at the clock's tick
void ReceiveNetworkMessages();

// Ends the flight for the local player; if this is the host, for everybody.
void LeaveFlight();
bool FlightQuitReceived();  // the host has ended the last flight for everybody

void SendKeepAlive();       // to the host
void BroadcastKeepAlive();  // to everybody
void SendInputStop();       // tells all that this machine is behind and wants no more inputs
// The host tells all that the player is out. A guest asks the host to do so.
void SendDropPlayer(int slot);
// Returns the name of the player for whom everybody waits; when that is unknown, the host's.
std::string_view GetLaggingPlayerName();
