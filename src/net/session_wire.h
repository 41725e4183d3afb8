// What the sessions of several machines say to each other below the game's own packets, as it goes
// over the wire: the datagrams, and the bodies that travel sealed in them. docs/network.md tells
// how they follow each other.
#pragma once

#include <cstdint>
#include <optional>

#include "net/packet.h"
#include "platform/seal.h"

inline constexpr std::uint32_t kSessionProtocol = 0x32565244;  // changes with every format below
inline constexpr std::size_t kLargestDatagram = 1232;          // no network cuts it into pieces
inline constexpr std::size_t kLargestPacket = 1021;  // bytes of one packet of the transport

// Players' ids count from the host's and are never given twice.
inline constexpr std::int32_t kEverybody = 0, kHostId = 1;

enum class DatagramKind : std::uint8_t {
    Find = 1,
    Found,
    Hello,
    Challenge,
    Join,
    Accept,
    Full,
    Ordered,  // this kind and the next are sealed (link.h)
    Report,
};

using SessionText = std::array<char, 32>;  // the name of a game

// A ticket is a random number that the asking side picks. The answer repeats it, and it then
// identifies the link.
#pragma pack(push, 1)
struct DatagramHead {
    DatagramKind kind;
    std::uint32_t ticket;
};
struct FindDatagram {
    DatagramHead head{DatagramKind::Find, 0};
    std::uint32_t protocol = kSessionProtocol;
    std::array<std::uint8_t, 39> padding{};  // the answer may not be longer than the question
};
struct FoundDatagram {
    DatagramHead head;
    std::uint32_t instance;
    std::uint8_t players;
    SessionText game;
};
struct HelloDatagram {
    DatagramHead head;
    std::uint32_t protocol;
    std::uint32_t instance;  // 0: whichever game the host has
    platform::Key public_key;
};
struct ChallengeDatagram {
    DatagramHead head;
    std::uint8_t period;  // lowest byte of the number of the cookie's period
    platform::Cookie cookie;
};
struct JoinDatagram {
    DatagramHead head;
    std::uint8_t period;
    platform::Cookie cookie;
    platform::Key public_key;
};
struct AcceptDatagram {
    DatagramHead head;
    platform::Key public_key;
};
struct SealedHead {
    DatagramHead head;
    std::uint32_t number;  // each of the two kinds counts by itself
};
#pragma pack(pop)

// Nobody can make a host send more to a forged address than the forger has sent.
static_assert(sizeof(FoundDatagram) <= sizeof(FindDatagram) &&
              sizeof(ChallengeDatagram) <= sizeof(HelloDatagram) &&
              sizeof(AcceptDatagram) <= sizeof(JoinDatagram));

// The first byte of the body of an ordered datagram.
enum class BodyKind : std::uint8_t {
    // A player's id and the game's packet. A guest names the receiver, the host the sender.
    Packet = 1,
    Names,    // from a guest, first and at each change: a SessionPlayer, whose id is unused
    Welcome,  // from the host, first: the guest's id, the game's name, every SessionPlayer
    Joined,   // from the host, like the next two: a SessionPlayer
    Left,
    Renamed,
};

struct SessionPlayer {
    std::int32_t id;
    char tag[16];  // what the game tells the others of the player
    char name[16];
};
static_assert(sizeof(SessionPlayer) == 36);

template <class Record>
Bytes AsBytes(const Record& record)
{
    static_assert(std::has_unique_object_representations_v<Record>);
    return {reinterpret_cast<const std::uint8_t*>(&record), sizeof record};
}

// Returns nothing when the bytes are more or fewer than one record.
template <class Record>
std::optional<Record> ReadWhole(Bytes bytes)
{
    if (bytes.size() != sizeof(Record)) return std::nullopt;
    return ByteReader(bytes).Read<Record>();
}

// Replaces what the writer holds.
template <class... Fields>
ByteWriter& BeginBody(ByteWriter& out, BodyKind kind, const Fields&... fields)
{
    out.Bytes().clear();
    out.Write(kind);
    (out.Write(fields), ...);
    return out;
}

// Copies a text that a stranger has sent, with blanks in place of colour marks and line ends.
void SetReceivedText(std::span<char> field, std::span<const char> received);
SessionPlayer CleanReceivedPlayer(const SessionPlayer& received);
