// Finds the sessions that are open on this machine and on the network of each of its interfaces.
// Ask as often as you like.
#pragma once

#include <span>
#include <vector>

#include "net/session.h"

struct FoundSession {
    std::string name;
    std::uint32_t instance;  // never 0; tells sessions of the same name apart
    platform::NetAddress host;
    int players;
    std::uint32_t last_heard;  // of the clock
};

class SessionSearch {
public:
    // Sends the question at most once a second. False: the last one could leave by no interface.
    bool Ask(std::uint16_t port = kGamePort);
    // Those that have answered in the last seconds, sorted by name. A full session doesn't answer.
    std::span<const FoundSession> EnumLobbySessions();

private:
    void TakeAnswer(const platform::Datagram& datagram);

    platform::DatagramSocket socket_;
    std::uint32_t ticket_ = 0, last_asked_ = 0;
    bool has_asked_ = false;
    std::vector<FoundSession> found_;
};
