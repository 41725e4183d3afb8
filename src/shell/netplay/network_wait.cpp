/*
 * Shows the box for a wait and keeps the window and the network served meanwhile. A NetworkWait
 * holds the box open for as long as it lives; PollGivingUp and ReceiveOffTheClock do not depend on
 * it and are called from the loops that wait.
 */
#include "shell/netplay/network_wait.h"

#include "platform/clock.h"
#include "player/keys.h"
#include "shell/boxes.h"
#include "shell/flight_window.h"
#include "shell/frame_loop.h"
#include "shell/netplay/network_play.h"
#include "world/world.h"

namespace {

constexpr int kHalfSecond = kTicksPerSecond / 2;

// Returns two texts in turn at first, and then the time that is left.
std::string DescribeTimeLeft(int half_seconds)
{
    constexpr int kLastBlinks = 50;
    const bool odd = half_seconds & 1;
    if (half_seconds >= kLastBlinks)
        return std::string(GetEngineText(odd ? EngineText::HowToLeave : EngineText::PleaseWait));
    std::string text(GetEngineText(EngineText::TimeLeft));
    // Each number replaces the first "%ld" still left, so their order matters: 47 half seconds put
    // in 23 and then 5, for 23.5 seconds.
    for (const int number : {half_seconds / 2, odd ? 5 : 0})
        if (const auto place = text.find("%ld"); place != text.npos)
            text.replace(place, 3, std::to_string(number));
    return text;
}

}  // namespace

NetworkWait::NetworkWait(EngineText heading, std::string_view name, int color) : color_(color)
{
    OpenWaitBox();
    ShowWaitBoxText(WaitBoxLine::Heading, std::string(GetEngineText(heading)) + std::string(name),
                    color);
}

NetworkWait::~NetworkWait()
{
    CloseWaitBox();
}

void NetworkWait::ShowStatus(std::string_view text)
{
    // Waiting loops call this on every pass; the box is written to only when the text changes.
    if (text == shown_) return;
    shown_ = text;
    ShowWaitBoxText(WaitBoxLine::Status, text, color_);
}

void NetworkWait::Blink(EngineText text, EngineText other)
{
    constexpr std::uint32_t kHalfSecondMs = kHalfSecond * kTickMs;
    ShowStatus(GetEngineText(platform::NowMs() / kHalfSecondMs % 2 ? text : other));
}

void NetworkWait::ShowTimeLeft(int ticks_of_silence)
{
    ShowStatus(DescribeTimeLeft((kLongestSilence - ticks_of_silence) / kHalfSecond));
}

bool PollGivingUp()
{
    ServiceMessages();
    return IsWindowClosed() || (IsKeyPressWaiting() && TakeKeyPress() == kEscapeKey);
}

int ReceiveOffTheClock()
{
    // Put back at the end, as receiving and sleeping may move it; the time that really passed is
    // taken from GetTicksEver instead.
    const int clock = flight_clock.tick_counter;
    const std::uint32_t start = GetTicksEver();
    ReceiveNetworkMessages();
    platform::SleepMs();
    DiscardTime();
    flight_clock.tick_counter = clock;
    return static_cast<int>(GetTicksEver() - start);
}
