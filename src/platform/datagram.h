// Datagrams over IPv4 and IPv6. They may get lost, come twice or overtake each other on their way,
// and nothing here ever waits for one.
//
// DRAVOLIS_NETWORK=local keeps a program, and every program that it starts, on this machine: all
// tests and scripted runs set it.
#pragma once

#include <array>
#include <atomic>
#include <cstdint>
#include <functional>
#include <memory>
#include <optional>
#include <span>
#include <string_view>
#include <utility>
#include <vector>

namespace platform {

bool IsKeptLocal();  // true with DRAVOLIS_NETWORK=local

struct IpAddress {
    std::array<std::uint8_t, 16> bytes{};  // an IPv6 address, or an IPv4 address mapped to one
    std::uint32_t interface = 0;           // for addresses that hold on one interface only
    friend bool operator==(const IpAddress&, const IpAddress&) = default;
};
constexpr IpAddress MakeIpv4(std::uint32_t number)
{
    IpAddress machine{{0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0xFF, 0xFF}};
    for (std::size_t i = 15; i >= 12; --i, number >>= 8)
        machine.bytes[i] = static_cast<std::uint8_t>(number);
    return machine;
}
inline constexpr IpAddress kThisMachine = MakeIpv4(0x7F000001);
bool IsThisMachine(const IpAddress& machine);
// An IPv6 subscriber has a whole network of addresses, which count as one.
bool HaveOneOwner(const IpAddress& a, const IpAddress& b);
// Returns the addresses that together reach this machine and every machine on each of its
// interfaces.
std::vector<IpAddress> ListNearbyNetworks();

struct NetAddress {
    IpAddress host{};
    std::uint16_t port = 0;
    friend bool operator==(const NetAddress&, const NetAddress&) = default;
};

struct Datagram {
    NetAddress from;
    std::span<const std::uint8_t> bytes;
    IpAddress called{};  // the address of this machine from which the sender expects an answer
};

// One thread may send while another receives.
class DatagramSocket {
public:
    DatagramSocket() = default;
    ~DatagramSocket() { Close(); }
    DatagramSocket(DatagramSocket&& other) noexcept { *this = std::move(other); }
    DatagramSocket& operator=(DatagramSocket&& other) noexcept;

    bool Open(std::uint16_t port = 0);  // port 0 picks a free one
    void Close();
    bool IsOpen() const { return handle_ >= 0; }
    int Handle() const { return handle_; }
    std::uint16_t Port() const { return port_; }

    // The system chooses the sender's address where none is given.
    bool Send(const NetAddress& to, std::span<const std::uint8_t> bytes,
              const IpAddress& from = {}) const;
    // Puts the next datagram that has come into the buffer. A datagram that does not fit is
    // returned without its bytes.
    std::optional<Datagram> Receive(std::span<std::uint8_t> buffer) const;

private:
    int handle_ = -1;
    std::uint16_t port_ = 0;
    bool has_ipv6_ = false, local_ = false;
};

// Looks up an address as people write it: "192.168.0.7", "fd00::7" or a name, and where the port
// isn't the usual one "192.168.0.7:port" or "[fd00::7]:port". A name is looked up on a separate
// thread, because that may take long.
class AddressLookup {
public:
    AddressLookup(std::string_view text, std::uint16_t usual_port);
    bool IsDone() const { return answer_->done; }
    // Returns nothing while the lookup runs, and when there is no such machine.
    std::span<const NetAddress> Get() const;

private:
    struct Answer {
        std::atomic<bool> done = false;
        std::vector<NetAddress> addresses;
    };
    std::shared_ptr<Answer> answer_ = std::make_shared<Answer>();
};

// Returns the port that an address names, or the usual one.
std::uint16_t ReadPort(std::string_view address, std::uint16_t usual_port);

// Only tests set these hooks. They carry the datagrams between the sockets of one program in place
// of the system.
struct DatagramHooks {
    std::function<void(const NetAddress& from, const NetAddress& to, std::span<const std::uint8_t>)>
        on_send;
    std::function<std::optional<Datagram>(const NetAddress& at, std::span<std::uint8_t> buffer)>
        on_receive;
};
DatagramHooks& GetDatagramHooks();

}  // namespace platform
