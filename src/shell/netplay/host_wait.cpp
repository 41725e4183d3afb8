/*
 * Holds a guest until the host's frames have caught up with its clock: each round polls for giving
 * up, receives messages off the clock and adds the time to host_silence, while server_tick closes
 * the gap.
 */
#include "shell/netplay/host_wait.h"

#include "player/session.h"
#include "shell/frame_loop.h"
#include "shell/netplay/flight_network.h"
#include "shell/netplay/network_play.h"
#include "shell/netplay/network_wait.h"
#include "world/world.h"

// The local clock stands still meanwhile; only server frames move the game.
bool WaitForHost()
{
    SendInputStop();
    frame_loop.host_silence = 0;
    AdvanceClock();
    NetworkWait box(EngineText::WaitingFor, GetLaggingPlayerName(), kDelayColor);
    int quiet = 0;
    while (flight_clock.tick_counter - flight_clock.server_tick > flight_clock.net_lag) {
        if (PollGivingUp() || frame_loop.host_silence > kLongestSilence ||
            !IsSlotActive(local_flight.player)) {
            LeaveFlight();
            return false;
        }
        const int passed = ReceiveOffTheClock();
        frame_loop.host_silence += passed;
        // The host counts this guest's silence too; a keep-alive after each second or so resets
        // it, as no inputs are sent now.
        if ((quiet += passed) > kTicksPerSecond) {
            quiet = 0;
            SendKeepAlive();
        }
        box.ShowTimeLeft(frame_loop.host_silence);
        if (CheckSessionOver() && IsWorldDecided()) return false;
    }
    flight_clock.tick_counter = flight_clock.server_tick + flight_clock.net_lag;
    return true;
}
