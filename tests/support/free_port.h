// A port for games that a test opens later, or in other programs.
#pragma once

#include <cstdint>
#include <stdexcept>
#include <unistd.h>

#include "platform/datagram.h"

// The port lies below those that the system assigns by itself. Tests that run at the same time look
// in places of their own.
inline std::uint16_t FindFreePort()
{
    constexpr int kFirst = 10'000, kPlaces = 900, kPortsEach = 16;
    const int first = kFirst + getpid() % kPlaces * kPortsEach;
    for (int port = first; port < first + kPortsEach; ++port)
        if (platform::DatagramSocket socket; socket.Open(static_cast<std::uint16_t>(port)))
            return socket.Port();
    throw std::runtime_error("all ports are taken");
}
