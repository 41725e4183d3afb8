// What sessions of several machines say to each other below the game's own packets. A message is
// the protocol's mark, its kind, a key and its content.
#pragma once

#include <cstdint>

#include "base/bytes.h"

inline constexpr std::uint32_t kSessionProtocol = 0x31565244;  // changes with every format below

enum class SessionMessage : std::uint8_t {
    Search,   // from anybody, with a number to know the answer by
    Found,    // the number; instance, players, game
    Join,     // a number of the guest's choice; instance or 0, names
    Welcome,  // the number; the guest's key and id, the host's id, instance, game
    Alive,  // a guest each second: the number of his list of players, his names; the host's answer
    Players,  // the number of the list, how many, and the list
    Leave,    // from either side
    Packet,   // sender, addressee and the game's packet
};

using SessionText = std::array<char, 32>;  // the name of a game

// A message in place of the last one.
inline ByteWriter& BeginMessage(ByteWriter& out, SessionMessage kind, std::uint32_t key)
{
    out.Bytes().clear();
    out.Write(kSessionProtocol);
    out.Write(kind);
    out.Write(key);
    return out;
}

std::uint32_t MakeSessionKey();  // never 0, and nobody can guess it

// A text that a stranger has sent: no colours and no line ends.
void SetReceivedText(std::span<char> field, std::span<const char> received);
