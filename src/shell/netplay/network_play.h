// What comes from the other machines is taken here, each frame and in every wait, and what the
// local player's hands do goes out from here. Alone nothing is sent, and the local player's input
// goes straight into his queue.
#pragma once

#include <string_view>

void ResetNetworkPlay();  // for a new flight

void SendLocalInput();  // samples the player's devices for the step that ends at the clock's tick
void ReceiveNetworkMessages();

// The local player leaves the flight for good.
void LeaveSession();
bool FlightQuitReceived();  // the host has ended the last flight for everybody

void SendKeepAlive();           // to the host
void BroadcastKeepAlive();      // to everybody
void SendPlayerGone(int slot);  // the others need send that player no more inputs
void SendDropPlayer(int slot);
std::string_view GetLaggingPlayerName();  // whom everybody waits for; empty: nobody knows
