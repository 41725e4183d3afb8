// What carries a session's datagrams: the network, or a line to one other machine (serial_line.h).
// One thread may send while another receives.
#pragma once

#include <memory>

#include "net/packet.h"
#include "platform/datagram.h"

class Carrier {
public:
    virtual ~Carrier() = default;

    virtual void Send(const platform::NetAddress& to, Bytes datagram,
                      const platform::IpAddress& from) = 0;
    virtual std::optional<platform::Datagram> Receive(std::span<std::uint8_t> buffer) = 0;
    // Is called once nothing more is sent or received. It may take some seconds.
    virtual void Close() {}

    virtual int Handle() const = 0;                    // readable when something has come
    virtual std::uint32_t BytesPerSecond() const = 0;  // the rate that one link may send
    virtual std::uint16_t Port() const { return 0; }
    virtual bool IsBroken() const { return false; }  // true: nothing will ever come again
};

// Port 0 picks a free one. Returns null when the port is taken.
std::unique_ptr<Carrier> OpenNetworkCarrier(std::uint16_t port);
