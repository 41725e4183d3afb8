#include "platform/datagram.h"

#include <arpa/inet.h>
#include <cerrno>
#include <charconv>
#include <cstdlib>
#include <netdb.h>
#include <netinet/in.h>
#include <string>
#include <sys/socket.h>
#include <thread>
#include <unistd.h>

namespace platform {
namespace {

bool IsKeptLocal()
{
    const char* reach = std::getenv("DRAVOLIS_NETWORK");
    return reach && std::string_view(reach) == "local";
}

sockaddr_in MakeSystemAddress(const NetAddress& address)
{
    sockaddr_in data{};
    data.sin_family = AF_INET;
    data.sin_addr.s_addr = htonl(address.host);
    data.sin_port = htons(address.port);
    return data;
}

NetAddress ReadSystemAddress(const sockaddr_in& data)
{
    return {ntohl(data.sin_addr.s_addr), ntohs(data.sin_port)};
}

std::string_view CutPort(std::string_view address)
{
    return address.substr(0, address.find(':'));
}

std::optional<std::uint32_t> ReadNumbers(const std::string& host)
{
    in_addr address;
    if (host == "localhost") return kThisMachine;
    if (inet_pton(AF_INET, host.c_str(), &address) != 1) return std::nullopt;
    return ntohl(address.s_addr);
}

std::optional<std::uint32_t> AskForHost(const std::string& name)
{
    const addrinfo wanted{.ai_flags = 0,
                          .ai_family = AF_INET,
                          .ai_socktype = SOCK_DGRAM,
                          .ai_protocol = 0,
                          .ai_addrlen = 0,
                          .ai_addr = nullptr,
                          .ai_canonname = nullptr,
                          .ai_next = nullptr};
    addrinfo* found = nullptr;
    if (getaddrinfo(name.c_str(), nullptr, &wanted, &found) != 0) return std::nullopt;
    const auto address = ReadSystemAddress(*reinterpret_cast<const sockaddr_in*>(found->ai_addr));
    freeaddrinfo(found);
    return address.host;
}

}  // namespace

DatagramHooks& GetDatagramHooks()
{
    static DatagramHooks hooks;
    return hooks;
}

std::uint32_t GetLocalNetwork()
{
    return IsKeptLocal() ? kThisMachine : INADDR_BROADCAST;
}

// ---- Sockets

DatagramSocket& DatagramSocket::operator=(DatagramSocket&& other) noexcept
{
    Close();
    handle_ = std::exchange(other.handle_, -1);
    port_ = std::exchange(other.port_, 0);
    local_ = other.local_;
    return *this;
}

bool DatagramSocket::Open(std::uint16_t port)
{
    Close();
    local_ = IsKeptLocal();
    handle_ = socket(AF_INET, SOCK_DGRAM | SOCK_CLOEXEC | SOCK_NONBLOCK, 0);
    if (handle_ < 0) return false;

    // What comes while a mission loads must find room.
    constexpr int kRoom = 1 << 20;
    setsockopt(handle_, SOL_SOCKET, SO_RCVBUF, &kRoom, sizeof kRoom);
    sockaddr_in own = MakeSystemAddress({local_ ? kThisMachine : INADDR_ANY, port});
    socklen_t size = sizeof own;
    if (bind(handle_, reinterpret_cast<const sockaddr*>(&own), size) != 0 ||
        getsockname(handle_, reinterpret_cast<sockaddr*>(&own), &size) != 0) {
        Close();
        return false;
    }
    port_ = ReadSystemAddress(own).port;
    return true;
}

void DatagramSocket::Close()
{
    if (handle_ >= 0) close(handle_);
    handle_ = -1;
    port_ = 0;
}

bool DatagramSocket::Send(const NetAddress& to, std::span<const std::uint8_t> bytes)
{
    if (!IsOpen() || (local_ && to.host != kThisMachine)) return false;
    if (const auto& hook = GetDatagramHooks().on_send) {
        hook({kThisMachine, port_}, to, bytes);
        return true;
    }
    if (to.host == INADDR_BROADCAST) {
        constexpr int kYes = 1;
        setsockopt(handle_, SOL_SOCKET, SO_BROADCAST, &kYes, sizeof kYes);
    }
    const sockaddr_in address = MakeSystemAddress(to);
    return sendto(handle_, bytes.data(), bytes.size(), 0,
                  reinterpret_cast<const sockaddr*>(&address),
                  sizeof address) == static_cast<ssize_t>(bytes.size());
}

std::optional<Datagram> DatagramSocket::Receive(std::span<std::uint8_t> buffer)
{
    if (!IsOpen()) return std::nullopt;
    if (const auto& hook = GetDatagramHooks().on_receive)
        return hook({kThisMachine, port_}, buffer);
    for (;;) {
        sockaddr_in from{};
        socklen_t from_size = sizeof from;
        const ssize_t size = recvfrom(handle_, buffer.data(), buffer.size(), MSG_TRUNC,
                                      reinterpret_cast<sockaddr*>(&from), &from_size);
        if (size < 0 && (errno == EINTR || errno == ECONNREFUSED)) continue;
        if (size < 0) return std::nullopt;
        const auto length = static_cast<std::size_t>(size);
        if (length <= buffer.size()) return Datagram{ReadSystemAddress(from), buffer.first(length)};
    }
}

// ---- Addresses

std::uint16_t ReadPort(std::string_view address, std::uint16_t usual_port)
{
    const std::string_view digits = address.substr(CutPort(address).size());
    std::uint16_t port = 0;
    if (!digits.empty()) std::from_chars(digits.data() + 1, digits.data() + digits.size(), port);
    return port ? port : usual_port;
}

AddressLookup::AddressLookup(std::string_view text, std::uint16_t usual_port)
{
    const std::string host(CutPort(text));
    const std::uint16_t port = ReadPort(text, usual_port);
    const auto numbers = ReadNumbers(host);
    if (numbers) answer_->address = {*numbers, port};
    if (numbers || host.empty() || IsKeptLocal()) {
        answer_->done = true;
        return;
    }
    std::thread([answer = answer_, host, port] {
        if (const auto found = AskForHost(host)) answer->address = {*found, port};
        answer->done = true;
    }).detach();
}

std::optional<NetAddress> AddressLookup::Get() const
{
    return IsDone() ? answer_->address : std::nullopt;
}

}  // namespace platform
