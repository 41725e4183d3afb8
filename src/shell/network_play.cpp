/*
 * Fills in the local player's record for a flight, resets the clocks, files that player's input
 * under the current tick, and marks the player gone at the end.
 */
#include "shell/network_play.h"

#include <cstring>

#include "net/reports.h"
#include "player/controls.h"
#include "player/player.h"
#include "profile/pilot_record.h"
#include "profile/settings.h"
#include "render/flight_display.h"
#include "shell/frame_loop.h"
#include "world/step.h"
#include "world/world.h"

bool StartNetworkGame()
{
    PlayerRecord& self = world.players[local_flight.player];
    self.display_mode = static_cast<std::uint16_t>(GetDisplayModeWord());
    self.pilot_rank = static_cast<std::uint16_t>(pilot.rank);
    std::memcpy(local_flight.taunts[local_flight.player], settings.taunt, sizeof settings.taunt);
    return true;
}

bool StartNetworkClock()
{
    constexpr int kStartLag = 30;
    frame_loop = {};
    flight_clock = {};
    // Must follow the resets, which would wipe it. Counter and lag start equal, at 30 ticks.
    flight_clock.net_lag = flight_clock.tick_counter = kStartLag;
    DiscardTime();
    return true;
}

void SendLocalInput()
{
    // The input is polled before the insertion is tried, so when no entry comes back, that input
    // is dropped.
    if (TimedInput* entry =
            InsertTimedInput(local_flight.player, flight_clock.tick_counter, PollFlightInput())) {
        entry->pending = false;
        entry->state = InputState::Real;
    }
}

void ReceiveNetworkMessages() {}

void LeaveSession()
{
    world.mission.over = 1;
    SendDropPlayer(local_flight.player);
    world.players[local_flight.player].state = PlayerState::Absent;
    MarkPlayerGone(local_flight.player);
}

std::int32_t TellMissionClock()
{
    return GetMissionClock();
}
