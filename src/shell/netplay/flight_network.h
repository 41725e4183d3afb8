// What this machine knows of the others while they fly together, and the parts that share it. It
// begins anew with each flight (StartNetworkGame). The host alone decides: which inputs count, who
// has left, and what the world is.
#pragma once

#include <array>

#include "shell/netplay/game_messages.h"
#include "world/records.h"

struct FlightPeer {
    InputReader inputs;
    bool is_heard = false;     // he has sent inputs
    bool takes_inputs = true;  // until he says that he is too far behind
    bool is_ready = false;     // to go on
    int silence = 0;           // ticks of server frames since the host has heard him
};

struct FlightNetwork {
    std::array<FlightPeer, kPlayers> peers;
    bool holds_frames = true;     // the host waits for somebody
    std::int32_t waited_for = 0;  // his id
    std::int32_t ping_time = 0;   // of the last ping
    int loading_player = -1;      // who has last said that he still loads
    int messages_taken = 0;
};
extern FlightNetwork flight_network;

// A message that has come, from the player of this slot.
struct GameLetter {
    int slot;
    std::int32_t from;
    ByteReader content;
};

void ResetFlightNetwork();

bool IsSlotActive(int slot);
// Time as pings measure it: it runs on while the local clock is turned toward the host's.
std::int32_t GetSteadyTime();

// ---- The start (network_start.cpp)

void ResetNetworkStart();
struct StartReport {  // what the world must know of a player
    std::int32_t display_mode, rank;
};
StartReport GetStartReport(int slot);
void TellStart(std::int32_t to);  // all reports and taunts, for one who comes late
void TakeStartReport(GameLetter& report);
void TakeStartTable(GameLetter& table);
void TakeTaunts(GameLetter& taunts);
void TakeClockRequest(GameLetter& request);
void TakeClockStart(GameLetter& start);

// ---- Joining a running game (newcomers.cpp)

void AdmitNewcomer(std::int32_t id);  // or refuse him
void SeatNewcomer(int slot);          // who has loaded the mission
void TakePlayersEntry(GameLetter& entry);
void TakeNewcomer(GameLetter& newcomer);

// ---- Server frames (server_frames.cpp): the host gathers inputs and sends them when they are due

void ResetServerFrames();
bool IsServerFrameDue(int tick);  // by the host's clock
void SendServerFrame();
