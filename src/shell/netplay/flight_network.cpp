/*
 * Holds the shared state of a network flight, and tells from the world, the players' table and the
 * clock who still takes part and whether a prediction is open.
 */
#include "shell/netplay/flight_network.h"

#include "net/flight_messages.h"
#include "net/player_table.h"
#include "world/world.h"

static_assert(kPlayers == kMostNetPlayers,
              "a slot is a place in the players' table and in the world");

FlightNetwork flight_network;

bool IsSlotActive(int slot)
{
    return slot >= 0 && slot < kPlayers && world.players[slot].state != PlayerState::Absent;
}

bool IsStillFlying(int slot)
{
    return IsSlotActive(slot) && !local_flight.dropped_at[slot] && IsNetPlayerPresent(slot);
}

bool IsWorldDecided()
{
    return flight_clock.server_tick == flight_clock.last_sim_tick;
}

// TurnClock changes both terms by opposite amounts, so the sum ignores it.
std::int32_t GetSteadyTime()
{
    return flight_clock.tick_counter + frame_loop.clock_adjustment;
}

void SendToHost(Bytes message)
{
    SendNetMessage(GetHostPlayerId(), message);
}
