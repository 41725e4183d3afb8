// What machines of a game tell each other in flight. Alone nothing is sent, and the local player's
// input goes straight into his queue.
#pragma once

#include <string_view>

// Before the first frame: what everybody must know of everybody, then one clock for all. False: a
// wait ran out.
bool StartNetworkGame();
bool StartNetworkClock();

void SendLocalInput();  // samples the player's devices for the step that ends at the clock's tick
void ReceiveNetworkMessages();

// The local player leaves the flight for good.
void LeaveSession();

void SendKeepAlive();           // to the host
void BroadcastKeepAlive();      // to everybody
void SendPlayerGone(int slot);  // its inputs are no longer awaited
void SendDropPlayer(int slot);
std::string_view GetLaggingPlayerName();  // whom everybody waits for; empty: nobody knows
