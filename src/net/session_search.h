// Finds the sessions that are open on this machine and on the network of each of its interfaces. A
// screen may call both functions every frame.
#pragma once

#include <span>
#include <vector>

#include "net/session.h"

struct FoundSession {
    std::string name;
    std::uint32_t instance;  // never 0; tells sessions of the same name apart
    platform::NetAddress host;
    int players;
    std::uint32_t last_heard;  // milliseconds of platform::NowMs
};

class SessionSearch {
public:
    // Sends the question at most once a second. Returns false when no interface could send the last
    // one.
    bool Ask(std::uint16_t port = kGamePort);
    // Returns the sessions that have answered in the last seconds, sorted by name. A full session
    // doesn't answer.
    std::span<const FoundSession> EnumLobbySessions();
    // The search rests until the next question, and keeps what it has found.
    void Stop() { socket_.Close(); }

private:
    void TakeAnswer(const platform::Datagram& datagram);

    platform::DatagramSocket socket_;
    std::uint32_t ticket_ = 0, last_asked_ = 0;
    bool has_asked_ = false;
    std::vector<FoundSession> found_;
};
