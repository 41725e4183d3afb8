// The program's one session with others and the transport over it. Menus and flight hand it to each
// other as it is: what is queued stays queued, and the count of messages goes on.
#pragma once

#include "net/reports.h"
#include "net/transport.h"
#include "platform/clock.h"

struct Network {
    std::uint16_t nearby_port = kGamePort;  // where games nearby are found; only tests change it
    Session session;
    Transport transport{session};
};
extern Network network;

inline std::string MakeRankTag(int rank)
{
    return {static_cast<char>(rank + 1)};
}

// Waits until `is_done` holds and returns true. Returns false when the time is up or `go_on` says
// no.
template <class IsDone>
bool WaitUntil(const IsDone& is_done, std::uint32_t milliseconds, bool (*go_on)() = GoOnWaiting)
{
    const std::uint32_t start = platform::NowMs();
    while (!is_done()) {
        if (platform::NowMs() - start > milliseconds || !go_on()) return false;
        platform::SleepMs();
    }
    return true;
}
