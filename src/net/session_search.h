// Finds the sessions that are open nearby or at an address. Ask as often as you like.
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
    // Sends the question at most once a second. Tests and trial runs name an address of their own.
    void Ask(const platform::NetAddress& whom = {platform::GetLocalNetwork(), kGamePort});
    // Who has answered in the last seconds, by name.
    std::span<const FoundSession> Sessions();

private:
    void TakeAnswers();

    platform::DatagramSocket socket_;
    std::uint32_t key_ = 0, last_asked_ = 0;
    std::vector<FoundSession> found_;
};
