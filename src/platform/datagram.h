// Datagrams over IPv4. They may get lost, come twice or overtake each other on their way, and
// nothing here ever waits for one.
//
// DRAVOLIS_NETWORK=local keeps a program, and every program that it starts, on this machine: all
// tests and scripted runs set it.
#pragma once

#include <atomic>
#include <cstdint>
#include <functional>
#include <memory>
#include <optional>
#include <span>
#include <string_view>
#include <utility>

namespace platform {

struct NetAddress {
    std::uint32_t host = 0;
    std::uint16_t port = 0;
    friend bool operator==(const NetAddress&, const NetAddress&) = default;
};
inline constexpr std::uint32_t kThisMachine = 0x7F000001;
std::uint32_t GetLocalNetwork();  // the host part that reaches every machine nearby

struct Datagram {
    NetAddress from;
    std::span<const std::uint8_t> bytes;
};

class DatagramSocket {
public:
    DatagramSocket() = default;
    ~DatagramSocket() { Close(); }
    DatagramSocket(DatagramSocket&& other) noexcept { *this = std::move(other); }
    DatagramSocket& operator=(DatagramSocket&& other) noexcept;

    bool Open(std::uint16_t port = 0);  // 0: any free one
    void Close();
    bool IsOpen() const { return handle_ >= 0; }
    std::uint16_t Port() const { return port_; }

    bool Send(const NetAddress& to, std::span<const std::uint8_t> bytes);
    // The next one that has come, in the buffer. One that doesn't fit is passed over.
    std::optional<Datagram> Receive(std::span<std::uint8_t> buffer);

private:
    int handle_ = -1;
    std::uint16_t port_ = 0;
    bool local_ = false;
};

// An address as people write it: "192.168.0.7" or a name, and ":port" where it isn't the usual one.
// The system looks names up as slowly as it likes, beside the program.
class AddressLookup {
public:
    AddressLookup(std::string_view text, std::uint16_t usual_port);
    bool IsDone() const { return answer_->done; }
    std::optional<NetAddress> Get() const;  // none: there is no such address, or not yet

private:
    struct Answer {
        std::atomic<bool> done = false;
        std::optional<NetAddress> address;
    };
    std::shared_ptr<Answer> answer_ = std::make_shared<Answer>();
};

// The port that an address names, or the usual one.
std::uint16_t ReadPort(std::string_view address, std::uint16_t usual_port);

// Set by tests only: what passes between the sockets of one program, in place of the system.
struct DatagramHooks {
    std::function<void(const NetAddress& from, const NetAddress& to, std::span<const std::uint8_t>)>
        on_send;
    std::function<std::optional<Datagram>(const NetAddress& at, std::span<std::uint8_t> buffer)>
        on_receive;
};
DatagramHooks& GetDatagramHooks();

}  // namespace platform
