// A packet of the transport: one message, most often with the one before it on the same channel, so
// that a single lost packet costs nothing.
#pragma once

#include <cstdint>
#include <optional>
#include <span>

#include "base/bytes.h"

using Bytes = std::span<const std::uint8_t>;

inline constexpr std::size_t kTypeSize = 4, kLargestContent = 508;
inline constexpr std::size_t kLargestMessage = kTypeSize + kLargestContent;

// Each channel numbers its messages from 0 to 127 and over again. Broadcast carries those to
// everybody, Directed those to one player, and Unordered those that may overtake each other.
struct Channel {
    enum Code : std::uint8_t { Broadcast, Directed, Unordered };
};
inline constexpr std::size_t kChannels = 3;

// A packet holds 7 bits of a message's type, and 7 of its number.
constexpr std::uint8_t ToSevenBits(std::int32_t number)
{
    return number & 0x7F;
}

inline constexpr std::uint8_t kNothing = 57;           // the message that says nothing
inline constexpr std::uint8_t kPing = 53, kPong = 52;  // the roll call of a player who leaves

struct Packet {
    std::uint8_t type = kNothing;  // 0 to 127
    std::uint8_t sequence = 0;
    Channel::Code channel = Channel::Broadcast;
    bool resent = false;
    Bytes content{};

    std::uint8_t previous_type = kNothing;
    Bytes previous{};
};

// The messages that carry a world (SliceSums to WorldPiece in shell/netplay/game_messages.h) fill
// their packet alone.
constexpr bool FillsPacket(std::uint8_t type)
{
    return type >= 60 && type <= 63;
}

bool IsRollCall(Bytes packet);  // true for kPing and kPong

// Replaces what `out` holds with the packet.
void WritePacket(ByteWriter& out, const Packet& packet);
// Returns nothing for bytes that WritePacket cannot have made.
std::optional<Packet> ReadPacket(Bytes bytes);
