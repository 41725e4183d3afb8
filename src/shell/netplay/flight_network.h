// What this machine knows of the others while they fly together. It begins anew with each flight.
// The host alone decides which inputs count, who has left, and what the world is.
#pragma once

#include <array>

#include "shell/netplay/game_messages.h"
#include "world/records.h"

struct FlightPeer {
    InputReader inputs;
    bool takes_inputs = true;  // false once the player's machine reports that it is too far behind
    bool is_ready = false;     // the player has started the clock, or loaded the host's world
    int last_input = 0;        // tick of the newest input taken from the player
    int silence = 0;           // ticks of server frames since the host has heard the player
};

struct FlightNetwork {
    std::array<FlightPeer, kPlayers> peers;
    bool holds_frames = true;     // the host waits for a player
    std::int32_t waited_for = 0;  // that player's id
    std::int32_t ping_time = 0;   // steady time of the last ping
    int loading_player = -1;      // slot of the last keep-alive's sender
    int messages_taken = 0;       // since a wait last looked
    bool quit_received = false;
};
extern FlightNetwork flight_network;

// A received message, with the slot and the id of its sender.
struct GameLetter {
    int slot;
    std::int32_t from;
    ByteReader content;
};

bool IsSlotActive(int slot);
// Tells whether the host must wait for this player: one who is in the world and in the session, and
// has not been dropped.
bool IsStillFlying(int slot);
// Tells whether the world stands at the host's last frame, with nothing predicted beyond it.
bool IsWorldDecided();
// Returns the time by which pings are measured, in ticks. It runs on while the local clock is
// turned toward the host's.
std::int32_t GetSteadyTime();
void SendToHost(Bytes message);
