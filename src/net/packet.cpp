/*
 * Turns a packet into bytes and back. Both directions must keep the same layout: a head word, a
 * channel byte if the packet is resent, then the content, which has its size before it and the
 * previous message after it unless its type fills the packet. What ReadPacket returns are views
 * into the bytes it was given, so those must outlive the packet.
 */
#include "net/packet.h"

namespace {

// The first word: 7 bits for the type, a mark, 7 bits for the number, another mark.
constexpr std::uint16_t kLowMark = 0x80, kHighMark = 0x8000;
// No channel has the low mark alone, so it is free to mean "resent". The channel then needs a byte
// of its own.
constexpr std::uint16_t kResent = kLowMark;
constexpr std::uint16_t kMarks[kChannels] = {0, kHighMark, kHighMark | kLowMark};

}  // namespace

void WritePacket(ByteWriter& out, const Packet& packet)
{
    out.Bytes().clear();
    // Type 53 with number 5 on Directed gives 0x35 | 0x0500 | 0x8000 = 0x8535.
    out.Write(static_cast<std::uint16_t>(packet.type | packet.sequence << 8 |
                                         (packet.resent ? kResent : kMarks[packet.channel])));
    if (packet.resent) out.Write(packet.channel);
    if (FillsPacket(packet.type)) {
        out.WriteBytes(packet.content);
        return;
    }
    out.Write(static_cast<std::uint16_t>(packet.content.size()));
    out.WriteBytes(packet.content);
    out.Write(packet.previous_type);
    out.WriteBytes(packet.previous);
}

std::optional<Packet> ReadPacket(Bytes bytes)
{
    ByteReader in(bytes);
    const auto head = in.Read<std::uint16_t>();
    const std::uint16_t marks = head & (kLowMark | kHighMark);
    Packet packet{
        .type = ToSevenBits(head), .sequence = ToSevenBits(head >> 8), .resent = marks == kResent};
    std::uint8_t channel = marks == kMarks[0] ? 0 : marks == kMarks[1] ? 1 : 2;
    if (packet.resent) channel = in.Read<std::uint8_t>();
    if (channel >= kChannels) return std::nullopt;
    packet.channel = Channel::Code{channel};

    const bool alone = FillsPacket(packet.type);
    packet.content = in.ReadBytes(alone ? in.Left() : in.Read<std::uint16_t>());
    if (!alone) {
        packet.previous_type = ToSevenBits(in.Read<std::uint8_t>());
        packet.previous = in.ReadBytes(in.Left());
    }
    // Checked once, after all reads, so a packet that is cut short anywhere is refused here.
    if (in.Failed() || packet.content.size() > kLargestContent ||
        packet.previous.size() > kLargestContent)
        return std::nullopt;
    return packet;
}

bool IsRollCall(Bytes packet)
{
    const auto read = ReadPacket(packet);
    return read && (read->type == kPing || read->type == kPong);
}
