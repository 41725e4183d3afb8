/*
 * Sends and receives datagrams over one socket for IPv4 and IPv6, and turns addresses from text or
 * system structures into one form of 16 bytes. A DatagramSocket has to be opened first; Receive
 * then reports which of this machine's addresses was called, and handing that to Send lets the
 * answer leave from the same one. Hooks, when set, take the place of the network in both
 * directions. AddressLookup resolves names, on a thread of its own if need be, and
 * ListNearbyNetworks gathers the addresses that reach machines close by.
 */
#include "platform/datagram.h"

#include <algorithm>
#include <arpa/inet.h>
#include <charconv>
#include <cstdlib>
#include <cstring>
#include <ifaddrs.h>
#include <net/if.h>
#include <netdb.h>
#include <netinet/in.h>
#include <string>
#include <sys/socket.h>
#include <thread>
#include <unistd.h>

namespace platform {
namespace {

// An IPv4 address fills the last 4 of the 16 bytes, behind 12 that are the same for all of them.
// In an IPv6 address the first 8 name the network.
constexpr std::size_t kIpv4Prefix = 12, kNetworkPrefix = 8;  // bytes

bool HaveOnePrefix(const IpAddress& a, const IpAddress& b, std::size_t bytes)
{
    return std::memcmp(a.bytes.data(), b.bytes.data(), bytes) == 0;
}

bool IsIpv4(const IpAddress& machine)
{
    return HaveOnePrefix(machine, kThisMachine, kIpv4Prefix);
}

in_addr GetIpv4(const IpAddress& machine)
{
    in_addr address;
    std::memcpy(&address, &machine.bytes[kIpv4Prefix], sizeof address);
    return address;
}

in6_addr GetIpv6(const IpAddress& machine)
{
    in6_addr address;
    std::memcpy(&address, machine.bytes.data(), sizeof address);
    return address;
}

IpAddress MakeIpv6(const in6_addr& address, std::uint32_t interface = 0)
{
    return {std::to_array(address.s6_addr), interface};
}

union SystemAddress {
    sockaddr any;
    sockaddr_in v4;
    sockaddr_in6 v6;
};

// The flag as_ipv6 follows the socket, not the address: an IPv6 socket takes IPv4 addresses too,
// in their 16-byte form.
SystemAddress MakeSystemAddress(const NetAddress& address, bool as_ipv6)
{
    if (!as_ipv6) return {.v4 = {AF_INET, htons(address.port), GetIpv4(address.host), {}}};
    return {
        .v6 = {AF_INET6, htons(address.port), 0, GetIpv6(address.host), address.host.interface}};
}

NetAddress ReadSystemAddress(const sockaddr& data)
{
    if (data.sa_family == AF_INET) {
        const auto& v4 = reinterpret_cast<const sockaddr_in&>(data);
        return {MakeIpv4(ntohl(v4.sin_addr.s_addr)), ntohs(v4.sin_port)};
    }
    const auto& v6 = reinterpret_cast<const sockaddr_in6&>(data);
    return {MakeIpv6(v6.sin6_addr, v6.sin6_scope_id), ntohs(v6.sin6_port)};
}

// ---- Which of this machine's addresses a datagram came to, or leaves from

struct alignas(cmsghdr) Ancillary {
    // The macros for control data read headers in place, hence the alignment. There is room for
    // both records, since one datagram over IPv4 can bring the two.
    std::array<char, CMSG_SPACE(sizeof(in_pktinfo)) + CMSG_SPACE(sizeof(in6_pktinfo))> bytes{};
};

template <class Info>
void Attach(msghdr& message, Ancillary& room, int level, int type, const Info& info)
{
    message.msg_control = room.bytes.data();
    // The length has to be set before CMSG_FIRSTHDR, which gives null when there is no room for a
    // header. CMSG_SPACE counts the padding at the end, CMSG_LEN does not.
    message.msg_controllen = CMSG_SPACE(sizeof info);
    cmsghdr* const head = CMSG_FIRSTHDR(&message);
    head->cmsg_level = level;
    head->cmsg_type = type;
    head->cmsg_len = CMSG_LEN(sizeof info);
    std::memcpy(CMSG_DATA(head), &info, sizeof info);
}

void AttachSender(msghdr& message, Ancillary& room, const IpAddress& from)
{
    // The family of the address decides, even on an IPv6 socket. Interface 0 leaves the choice of
    // the interface to the system.
    if (IsIpv4(from))
        return Attach(message, room, IPPROTO_IP, IP_PKTINFO, in_pktinfo{0, GetIpv4(from), {}});
    Attach(message, room, IPPROTO_IPV6, IPV6_PKTINFO, in6_pktinfo{GetIpv6(from), 0});
}

IpAddress ReadCalledAddress(msghdr& message)
{
    for (cmsghdr* head = CMSG_FIRSTHDR(&message); head; head = CMSG_NXTHDR(&message, head)) {
        if (head->cmsg_level == IPPROTO_IP && head->cmsg_type == IP_PKTINFO) {
            in_pktinfo info;
            std::memcpy(&info, CMSG_DATA(head), sizeof info);
            // For a broadcast this is the machine's own address, where ipi_addr would be the
            // broadcast address, from which no answer can leave.
            return MakeIpv4(ntohl(info.ipi_spec_dst.s_addr));
        }
        if (head->cmsg_level == IPPROTO_IPV6 && head->cmsg_type == IPV6_PKTINFO) {
            in6_pktinfo info;
            std::memcpy(&info, CMSG_DATA(head), sizeof info);
            // IPv4 has the record above, and nothing can leave from a multicast address.
            if (!IN6_IS_ADDR_V4MAPPED(&info.ipi6_addr) && !IN6_IS_ADDR_MULTICAST(&info.ipi6_addr))
                return MakeIpv6(info.ipi6_addr);
        }
    }
    return {};
}

// ---- Addresses as text

struct WrittenAddress {
    std::string_view host, port;
};

WrittenAddress SplitAddress(std::string_view text)
{
    constexpr auto kNowhere = std::string_view::npos;
    // For [name]:7000 the bracket is at 5 and the port starts at 7. Without the min, [name] alone
    // would ask substr to start past the end, which throws.
    if (const std::size_t end = text.find(']'); text.starts_with('[') && end != kNowhere)
        return {text.substr(1, end - 1), text.substr(std::min(end + 2, text.size()))};
    const std::size_t colon = text.find(':');
    // Several colons without brackets mean IPv6 with no port.
    const bool is_bare_ipv6 = colon != text.rfind(':');
    if (colon == kNowhere || is_bare_ipv6) return {text, {}};
    return {text.substr(0, colon), text.substr(colon + 1)};
}

std::vector<NetAddress> AskForHost(const std::string& name, std::uint16_t port, int flags = 0)
{
    addrinfo wanted{};
    wanted.ai_flags = flags;
    // Names one socket type, or the system may list an address once for every type.
    wanted.ai_socktype = SOCK_DGRAM;
    addrinfo* found = nullptr;
    if (getaddrinfo(name.c_str(), nullptr, &wanted, &found) != 0) return {};
    std::vector<NetAddress> addresses;
    for (const addrinfo* each = found; each; each = each->ai_next)
        addresses.push_back({ReadSystemAddress(*each->ai_addr).host, port});
    freeaddrinfo(found);
    return addresses;
}

// Returns the address that reaches everybody on the network of one of this machine's addresses.
std::optional<IpAddress> FindNetwork(const ifaddrs& own)
{
    if (!own.ifa_addr || !own.ifa_netmask || !(own.ifa_flags & IFF_UP)) return std::nullopt;
    if (own.ifa_addr->sa_family == AF_INET && (own.ifa_flags & IFF_BROADCAST)) {
        const auto ReadNumber = [](const sockaddr* address) {
            return ntohl(reinterpret_cast<const sockaddr_in*>(address)->sin_addr.s_addr);
        };
        // Sets the bits of the host part: under a mask of 24 bits, a last byte of 20 becomes 255.
        return MakeIpv4(ReadNumber(own.ifa_addr) | ~ReadNumber(own.ifa_netmask));
    }
    // Two machines on a bare cable have only the addresses that IPv6 makes up by itself.
    constexpr std::array<std::uint8_t, 16> kAllNodes{0xFF, 2, 0, 0, 0, 0, 0, 0,
                                                     0,    0, 0, 0, 0, 0, 0, 1};
    // The multicast address is the same on every link, so it needs the index of the interface.
    if (own.ifa_addr->sa_family == AF_INET6 && (own.ifa_flags & IFF_MULTICAST))
        return IpAddress{kAllNodes, if_nametoindex(own.ifa_name)};
    return std::nullopt;
}

}  // namespace

DatagramHooks& GetDatagramHooks()
{
    static DatagramHooks hooks;
    return hooks;
}

bool IsKeptLocal()
{
    const char* reach = std::getenv("DRAVOLIS_NETWORK");
    return reach && std::string_view(reach) == "local";
}

// ---- Machines

bool IsThisMachine(const IpAddress& machine)
{
    return HaveOnePrefix(machine, kThisMachine, kIpv4Prefix + 1) ||  // 127.*
           machine == MakeIpv6(in6addr_loopback);
}

bool HaveOneOwner(const IpAddress& a, const IpAddress& b)
{
    const bool is_neighbour = a.interface != 0;
    // An address tied to an interface shares its first 8 bytes with the other machines on that
    // link, and IPv4 addresses all share theirs, so only equality tells here. Other IPv6 addresses
    // of one network count as one owner.
    if (IsIpv4(a) || IsIpv4(b) || is_neighbour) return a == b;
    return HaveOnePrefix(a, b, kNetworkPrefix);
}

std::vector<IpAddress> ListNearbyNetworks()
{
    std::vector<IpAddress> networks{kThisMachine};
    ifaddrs* all = nullptr;
    if (IsKeptLocal() || getifaddrs(&all) != 0) return networks;
    for (const ifaddrs* own = all; own; own = own->ifa_next) {
        const auto network = FindNetwork(*own);
        if (network && std::ranges::count(networks, *network) == 0) networks.push_back(*network);
    }
    freeifaddrs(all);
    return networks;
}

// ---- Sockets

DatagramSocket& DatagramSocket::operator=(DatagramSocket&& other) noexcept
{
    Close();
    handle_ = std::exchange(other.handle_, -1);
    port_ = std::exchange(other.port_, 0);
    has_ipv6_ = other.has_ipv6_;
    local_ = other.local_;
    return *this;
}

bool DatagramSocket::Open(std::uint16_t port)
{
    constexpr int kType = SOCK_DGRAM | SOCK_CLOEXEC | SOCK_NONBLOCK;
    constexpr int kRoom = 1 << 20;  // bytes, for what has piled up in an outage
    Close();
    local_ = IsKeptLocal();
    handle_ = socket(AF_INET6, kType, 0);  // it serves IPv4 too
    has_ipv6_ = IsOpen();
    if (!has_ipv6_) handle_ = socket(AF_INET, kType, 0);
    if (!IsOpen()) return false;

    const auto Set = [this](int level, int option, int value) {
        setsockopt(handle_, level, option, &value, sizeof value);
    };
    Set(SOL_SOCKET, SO_RCVBUF, kRoom);
    Set(SOL_SOCKET, SO_BROADCAST, true);
    Set(IPPROTO_IP, IP_PKTINFO, true);
    if (has_ipv6_) {
        // Has to be off before bind, or the socket takes no IPv4.
        Set(IPPROTO_IPV6, IPV6_V6ONLY, false);
        Set(IPPROTO_IPV6, IPV6_RECVPKTINFO, true);
    }
    SystemAddress own = MakeSystemAddress({{}, port}, has_ipv6_);
    socklen_t size = sizeof own;
    // Port 0 lets the system choose, so the real port is read back. The empty address binds to all
    // of the machine's own.
    if (bind(handle_, &own.any, size) != 0 || getsockname(handle_, &own.any, &size) != 0) {
        Close();
        return false;
    }
    port_ = ReadSystemAddress(own.any).port;
    return true;
}

void DatagramSocket::Close()
{
    if (handle_ >= 0) close(handle_);
    handle_ = -1;
    port_ = 0;
}

bool DatagramSocket::Send(const NetAddress& to, std::span<const std::uint8_t> bytes,
                          const IpAddress& from) const
{
    if (!IsOpen()) return false;
    if (const auto& hook = GetDatagramHooks().on_send) {
        hook({kThisMachine, port_}, to, bytes);
        return true;
    }
    if ((local_ && !IsThisMachine(to.host)) || (!has_ipv6_ && !IsIpv4(to.host))) return false;
    SystemAddress address = MakeSystemAddress(to, has_ipv6_);
    iovec content{const_cast<std::uint8_t*>(bytes.data()), bytes.size()};
    msghdr message{&address, sizeof address, &content, 1, nullptr, 0, 0};
    Ancillary room;
    if (from != IpAddress()) AttachSender(message, room, from);
    return sendmsg(handle_, &message, 0) == std::ssize(bytes);
}

std::optional<Datagram> DatagramSocket::Receive(std::span<std::uint8_t> buffer) const
{
    if (!IsOpen()) return std::nullopt;
    if (const auto& hook = GetDatagramHooks().on_receive)
        return hook({kThisMachine, port_}, buffer);
    SystemAddress address{};
    iovec content{buffer.data(), buffer.size()};
    Ancillary room;
    msghdr message{&address, sizeof address, &content, 1, &room, sizeof room, 0};
    const ssize_t size = recvmsg(handle_, &message, 0);
    if (size < 0) return std::nullopt;
    const NetAddress from = ReadSystemAddress(address.any);
    // A datagram that was cut short or came from outside is reported with no bytes. Returning
    // nothing would look like an empty socket and could end the caller's loop too early.
    if ((message.msg_flags & MSG_TRUNC) || (local_ && !IsThisMachine(from.host)))
        return Datagram{from, {}};
    return Datagram{from, buffer.first(static_cast<std::size_t>(size)), ReadCalledAddress(message)};
}

// ---- Addresses

std::uint16_t ReadPort(std::string_view address, std::uint16_t usual_port)
{
    const std::string_view digits = SplitAddress(address).port;
    std::uint16_t port = 0;
    std::from_chars(digits.data(), digits.data() + digits.size(), port);
    // A number out of range leaves port at 0: 70000 gives the usual port, as do 0 and no digits at
    // all, while 7000x gives 7000.
    return port ? port : usual_port;
}

AddressLookup::AddressLookup(std::string_view text, std::uint16_t usual_port)
{
    const std::string host(SplitAddress(text).host);
    const std::uint16_t port = ReadPort(text, usual_port);
    // Succeeds only for addresses written as numbers and asks no server, so it does not hold up
    // the caller.
    answer_->addresses = AskForHost(host, port, AI_NUMERICHOST);
    if (host == "localhost") answer_->addresses = {{kThisMachine, port}};
    if (!answer_->addresses.empty() || host.empty() || IsKeptLocal()) {
        answer_->done = true;
        return;
    }
    // The thread holds its own share of the answer and copies of the rest, so it may outlive this
    // object. done is set last, because Get reads the addresses once it is true.
    std::thread([answer = answer_, host, port] {
        answer->addresses = AskForHost(host, port);
        answer->done = true;
    }).detach();
}

std::span<const NetAddress> AddressLookup::Get() const
{
    // The result is empty both while the search runs and after it failed; IsDone tells the two
    // apart.
    if (!IsDone()) return {};
    return answer_->addresses;
}

}  // namespace platform
