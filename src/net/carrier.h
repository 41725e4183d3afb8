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
                      const platform::Machine& from) = 0;
    virtual std::optional<platform::Datagram> Receive(std::span<std::uint8_t> buffer) = 0;
    virtual void Close() {}  // once nothing more is sent or received; it may take some seconds

    virtual int Handle() const = 0;                    // which can be read when something has come
    virtual std::uint32_t BytesPerSecond() const = 0;  // that one link may send
    virtual std::uint16_t Port() const { return 0; }
    virtual bool IsBroken() const { return false; }  // nothing will ever come again
};

std::unique_ptr<Carrier> OpenNetworkCarrier(std::uint16_t port);  // 0: any port. None: it is taken
