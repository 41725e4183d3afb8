/*
 * Carries a session's datagrams by handing each call straight on to one datagram socket that it
 * owns.
 */
#include "net/carrier.h"

namespace {

class NetworkCarrier : public Carrier {
public:
    explicit NetworkCarrier(platform::DatagramSocket socket) : socket_(std::move(socket)) {}

    void Send(const platform::NetAddress& to, Bytes datagram,
              const platform::IpAddress& from) override
    {
        socket_.Send(to, datagram, from);
    }
    std::optional<platform::Datagram> Receive(std::span<std::uint8_t> buffer) override
    {
        return socket_.Receive(buffer);
    }
    int Handle() const override { return socket_.Handle(); }
    // A fixed figure, not a measured one. The session ends give it to each link they make.
    std::uint32_t BytesPerSecond() const override { return 1'000'000; }
    std::uint16_t Port() const override { return socket_.Port(); }

private:
    platform::DatagramSocket socket_;
};

}  // namespace

std::unique_ptr<Carrier> OpenNetworkCarrier(std::uint16_t port)
{
    platform::DatagramSocket socket;
    // The port is opened before the carrier is made, so a failure leaves no half-working carrier
    // behind.
    if (!socket.Open(port)) return nullptr;
    return std::make_unique<NetworkCarrier>(std::move(socket));
}
