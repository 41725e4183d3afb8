/*
 * Holds a guest that has run too far ahead until the host's frames catch up, and shows meanwhile
 * who is waited for and how much time is left. WaitForHost measures real time on the flight's
 * clock but puts the clock back each round, so the lead shrinks as server_tick grows. The measured
 * ticks add up in client_stall, which feeds both the countdown and the limit in HasLeft.
 */
#include "shell/host_wait.h"

#include <string>

#include "cockpit/flight_texts.h"
#include "platform/clock.h"
#include "player/keys.h"
#include "player/player.h"
#include "shell/boxes.h"
#include "shell/flight_window.h"
#include "shell/frame_loop.h"
#include "shell/network_play.h"
#include "world/world.h"

namespace {

enum { kWaitingFor = 22, kPleaseWait = 24, kHowToLeave = 28, kTimeLeft = 29 };
constexpr int kBoxColor = 52;
constexpr int kHalfSecond = kTicksPerSecond / 2;

bool HasLeft()
{
    const bool escape = WaitForKeyPress() && ReadKeyChar() == kEscapeKey;
    return escape || IsWindowClosed() || frame_loop.client_stall > kLongestSilence;
}

// At first two texts in turn, then the time until the wait is given up.
std::string FindStatus(int half_seconds_left)
{
    // The count turns from even to odd each half second, which makes the texts alternate. From 49
    // down the time is shown: 49 fills the two places with 24 and 5, for 24.5 seconds.
    constexpr int kLastBlinks = 50;
    const bool odd = half_seconds_left & 1;
    if (half_seconds_left >= kLastBlinks)
        return std::string(GetFlightText(TextSection::Engine, odd ? kHowToLeave : kPleaseWait));
    std::string text(GetFlightText(TextSection::Engine, kTimeLeft));
    for (const int number : {half_seconds_left / 2, odd ? 5 : 0})
        if (const auto place = text.find("%ld"); place != text.npos)
            text.replace(place, 3, std::to_string(number));
    return text;
}

class WaitBox {
public:
    WaitBox()
    {
        OpenWaitBox();
        ShowWaitBoxText(WaitBoxLine::Heading,
                        std::string(GetFlightText(TextSection::Engine, kWaitingFor)) +
                            std::string(GetLaggingPlayerName()),
                        kBoxColor);
    }
    // Time spent behind the box must not reach the flight's clock, so the rest of it is dropped on
    // every way out of WaitForHost.
    ~WaitBox()
    {
        CloseWaitBox();
        DiscardTime();
    }
    WaitBox(const WaitBox&) = delete;
    WaitBox& operator=(const WaitBox&) = delete;

    void ShowTimeLeft()
    {
        // 30 seconds are 7080 ticks, so the count starts at 7080 / 118 = 60.
        const int left = (kLongestSilence - frame_loop.client_stall) / kHalfSecond;
        if (left == shown_) return;
        shown_ = left;
        ShowWaitBoxText(WaitBoxLine::Status, FindStatus(left), kBoxColor);
    }

private:
    int shown_ = -1;
};

bool IsFlightDecided()
{
    return IsSessionOver() && flight_clock.server_tick == flight_clock.last_sim_tick;
}

}  // namespace

// The local clock stands still meanwhile; only server frames move the game.
bool WaitForHost()
{
    SendPlayerGone(local_flight.player);
    frame_loop.client_stall = 0;
    AdvanceClock();
    WaitBox box;
    int quiet = 0;
    while (flight_clock.tick_counter - flight_clock.server_tick > flight_clock.net_lag) {
        ServiceMessages();
        if (HasLeft()) {
            LeaveSession();
            return false;
        }
        const int clock = flight_clock.tick_counter;
        ReceiveNetworkMessages();
        AdvanceClock();
        const int passed = flight_clock.tick_counter - clock;
        flight_clock.tick_counter = clock;
        frame_loop.client_stall += passed;
        if ((quiet += passed) > kTicksPerSecond) {
            quiet = 0;
            SendKeepAlive();
        }
        box.ShowTimeLeft();
        if (IsFlightDecided()) return false;
        platform::SleepMs();
    }
    // The lead is then exactly the lag, even if the last frame went further than needed.
    flight_clock.tick_counter = flight_clock.server_tick + flight_clock.net_lag;
    return true;
}
