// Sending, and answering those who miss something.
#include "net/transport.h"
#include "platform/clock.h"
#include "profile/settings.h"

namespace {

std::int32_t ReadFrameTick(Bytes server_frame)
{
    return static_cast<std::int32_t>(ByteReader(server_frame).Read<std::uint32_t>() & ~kFrameMark);
}

}  // namespace

bool Transport::Send(std::int32_t to, Bytes message)
{
    const bool sent = SendSequenced(to, message);
    // The empty message takes the next number and carries the real one as its previous message. If
    // the first packet is lost, TakeMessage finds the gap and fills it from the second.
    if (rules_.sends_twice) SendSequenced(to, kBareMessage<kNothing>);
    return sent;
}

Channel::Code Transport::ChooseChannel(std::int32_t to, std::int32_t type) const
{
    if (type == kInput && settings.async_flag) return Channel::Unordered;
    return to == kEverybody ? Channel::Broadcast : Channel::Directed;
}

bool Transport::SendSequenced(std::int32_t to, Bytes message)
{
    if (message.size() < kTypeSize || message.size() > kLargestMessage) return false;
    if (!session_.IsOpen()) return true;  // nobody is there who could miss it

    const std::uint8_t type = ToSevenBits(message.front());
    const Bytes content = message.subspan(kTypeSize);
    const Channel::Code channel = ChooseChannel(to, type);
    Peer* const peer = channel == Channel::Directed ? FindOrAddPeer(to) : nullptr;
    if (channel == Channel::Directed && !peer) return false;
    // A directed line belongs to one player and numbers only what that player is sent; the other
    // two each number for all players together.
    Outgoing& line = peer                            ? peer->outgoing
                     : channel == Channel::Unordered ? unordered_
                                                     : broadcast_;

    const std::uint8_t sequence = line.next;
    // Has to run before the line moves on: previous still points at the message sent before this
    // one, and the copy below overwrites it.
    WritePacket(packet_, {.type = type,
                          .sequence = sequence,
                          .channel = channel,
                          .content = content,
                          .previous_type = line.previous_type,
                          .previous = std::span(line.previous).first(line.previous_size)});
    line.next = ToSevenBits(sequence + 1);
    line.previous_type = type;
    line.previous_size = static_cast<std::uint16_t>(content.size());
    std::ranges::copy(content, line.previous.begin());

    const std::int32_t self = session_.LocalId();
    if (to != self && channel != Channel::Unordered) {  // nobody asks again for these
        // Kept before the session tries to send. If sending fails, the number is used up all the
        // same, and the other side can ask for the message under it.
        Stored stored{to, static_cast<std::uint16_t>(message.size()), sequence, channel, {}};
        std::ranges::copy(message, stored.bytes.begin());
        sent_.Add(stored);
        if (type == kServerFrame) frames_.Add(stored);
    }
    // The own copy skips the network. packet_ still has to hold the message afterwards, so nothing
    // in between may send.
    if (to == self || to == kEverybody) QueueOwnCopy(channel, type, content);
    return to == self || session_.Send(to, packet_.Bytes());
}

// Sends outside the numbering: nothing is kept to be sent again, no own copy is queued, and the
// packet carries no previous message. What goes this way has to bear being lost.
bool Transport::SendNetControl(std::int32_t to, Bytes message)
{
    if (message.size() < kTypeSize || message.size() > kLargestMessage) return false;
    if (!session_.IsOpen() || to == session_.LocalId()) return true;
    WritePacket(packet_,
                {.type = ToSevenBits(message.front()), .content = message.subspan(kTypeSize)});
    return session_.Send(to, packet_.Bytes());
}

void Transport::ResendNetMessage(std::int32_t to, const Stored& message)
{
    // Goes out under its old number, so the line's next number stays as it is. The resent flag
    // makes TakeMessage look for the place with FindResentPlace, at most one beyond the highest.
    WritePacket(packet_, {.type = ToSevenBits(message.Type()),
                          .sequence = message.sequence,
                          .channel = message.channel,
                          .resent = true,
                          .content = message.Content()});
    session_.Send(to, packet_.Bytes());
}

// ---- What is missing somewhere

void Transport::AnswerRequest(Peer& peer, ByteReader& request)
{
    const auto sequence = request.Read<std::int32_t>();
    const auto number = request.Read<std::uint32_t>();
    if (request.Failed() || number >= kChannels) return;
    const auto channel = static_cast<Channel::Code>(number);
    ResendOrFill(peer.id, channel, ToSevenBits(sequence), FindSent(peer.id, channel, sequence));
}

void Transport::AnswerFrameRequest(Peer& peer, ByteReader& request)
{
    const auto tick = request.Read<std::int32_t>();
    const auto sequence = request.Read<std::int32_t>();
    if (request.Failed()) return;
    // Sequence numbers repeat after 128 messages, while the tick names one frame. A frame that is
    // found goes out under its stored number; the asked one only labels the filler.
    ResendOrFill(
        peer.id, Channel::Broadcast, ToSevenBits(sequence),
        frames_.Find([=](const Stored& sent) { return ReadFrameTick(sent.Content()) == tick; }));
}

// Sends the message again, or one that says nothing when it is no longer there.
void Transport::ResendOrFill(std::int32_t to, Channel::Code channel, std::uint8_t sequence,
                             const Stored* message)
{
    // The filler takes the missing number, so the receiver can close the gap instead of waiting
    // for a message that is gone.
    const Stored filler{to, kTypeSize, sequence, channel, {kNothing}};
    ResendNetMessage(to, message ? *message : filler);
}

// Finds the newest message of that number which the player was sent on the channel.
const Transport::Stored* Transport::FindSent(std::int32_t to, Channel::Code channel,
                                             std::int32_t sequence) const
{
    return sent_.Find([=](const Stored& sent) {
        // Directed numbers are counted per player, so number 5 may be there for several of them.
        // On the shared channels one numbering serves all, and the recipient does not matter.
        return sent.sequence == sequence && sent.channel == channel &&
               (channel != Channel::Directed || sent.player == to);
    });
}

// Sends again the first message of each channel that the player still lacks: no later one may show
// that it is missing.
void Transport::AnswerKeepAlive(Peer& peer, ByteReader& content)
{
    std::array<std::int32_t, kChannels> expected{};
    // The order on the wire differs from that of the channel codes: Unordered comes before
    // Directed, as SendDueKeepAlives writes them.
    for (const int channel : {Channel::Broadcast, Channel::Unordered, Channel::Directed})
        expected[channel] = content.Read<std::int32_t>();
    const auto time = content.Read<std::int32_t>();
    if (content.Failed()) return;

    if (peer.id == session_.HostId() && rules_.tells_counters) {
        const LinkCounters sent = session_.GetCounters(peer.id);
        SendNetControl(peer.id, AsBytes(std::array<std::int32_t, 5>{kAnswer, time, sent.delivered,
                                                                    sent.losses, sent.requests}));
    }
    const std::uint8_t next[kChannels] = {broadcast_.next, peer.outgoing.next, unordered_.next};
    for (const auto channel : {Channel::Broadcast, Channel::Directed, Channel::Unordered}) {
        // With 12 as the next number, a player expecting 12 lacks nothing. One expecting 9 gets 9
        // alone; 10 and 11 have to wait for the next keep-alive or for a later message that shows
        // the gap.
        if (expected[channel] == next[channel]) continue;
        if (const Stored* missing = FindSent(peer.id, channel, expected[channel]))
            ResendNetMessage(peer.id, *missing);
    }
}

void Transport::SendDueKeepAlives()
{
    constexpr std::uint32_t kSilence = 3000;
    const std::uint32_t now = platform::NowMs();
    for (Peer& peer : peers_) {
        if (now - peer.quiet_since <= kSilence || peer.id == session_.LocalId()) continue;
        if (!session_.IsPlayer(peer.id)) continue;
        // Starts the interval again, so that the next turn does not send another one.
        peer.quiet_since = now;
        const auto Expected = [&peer](Channel::Code channel) -> std::int32_t {
            return ToSevenBits(peer.incoming[channel].highest + 1);
        };
        SendNetControl(peer.id,
                       AsBytes(std::array<std::int32_t, 5>{
                           kKeepAlive, Expected(Channel::Broadcast), Expected(Channel::Unordered),
                           Expected(Channel::Directed), static_cast<std::int32_t>(now)}));
    }
}

// Asks for a missing message. A server frame is known by its tick, counted back from the frame
// after it.
void Transport::Request(Peer& from, const Queued& after, std::int32_t place)
{
    // Requests spend the same budget as replies. One that is refused here is not kept, so it is up
    // to the caller to ask again.
    if (!from.replies.TrySpend(1, platform::NowMs())) return;
    if (after.Type() == kServerFrame) {
        // With frame_step_ at 3, a frame of tick 900 at place 50 puts the missing place 48 at 900
        // - 2 * 3 = 894. This counts on every place between being a frame.
        const std::int32_t tick =
            ReadFrameTick(after.Content()) - (after.place - place) * frame_step_;
        SendNetControl(after.player, AsBytes(std::array<std::int32_t, 3>{kFrameRequest, tick,
                                                                         ToSevenBits(place)}));
    } else {
        SendNetControl(after.player, AsBytes(std::array<std::int32_t, 3>{
                                         kRequest, ToSevenBits(place), after.channel}));
    }
}

// ---- Players who come late

namespace {

struct HeardOf {  // as it goes over the wire: the last numbers delivered and received of a player
    std::int32_t player;
    std::uint8_t broadcast_delivered, unordered_delivered, broadcast_highest, unordered_highest;
};
// Four bytes and four single ones leave no padding, so TakeSessionState can check the length as
// count * sizeof(HeardOf).
static_assert(sizeof(HeardOf) == 8);

}  // namespace

void Transport::SendSessionState(std::int32_t to, int players)
{
    FindOrAddPeer(session_.LocalId());  // so that the host is among the peers
    ByteWriter message;
    message.Write(std::int32_t{kSessionState});
    message.Write(std::int32_t{players});
    message.Write(static_cast<std::int32_t>(peers_.size()));
    message.Write(platform::NowMs());
    for (const Peer& peer : peers_) {
        auto [broadcast, directed, unordered] = peer.incoming;
        if (peer.id == session_.LocalId()) {
            // The host's own messages count as delivered up to the last one sent, so the guest
            // starts with the next. If next is 0, the -1 goes out as 127.
            broadcast.delivered = broadcast.highest = broadcast_.next - 1;
            unordered.delivered = unordered.highest = unordered_.next - 1;
        }
        message.Write(HeardOf{peer.id, ToSevenBits(broadcast.delivered),
                              ToSevenBits(unordered.delivered), ToSevenBits(broadcast.highest),
                              ToSevenBits(unordered.highest)});
    }
    Send(to, message.Bytes());
}

bool Transport::TakeSessionState(const NetMessage& state)
{
    ByteReader content(state.content);
    content.Skip(sizeof(std::int32_t));  // the number of players, which nobody needs
    const auto count = content.Read<std::uint32_t>();
    const auto time = content.Read<std::int32_t>();
    // The bound on count comes before the product, which therefore stays small, and it leaves
    // FindOrAddPeer room for each entry in the loop. On false the known peers are unchanged.
    if (content.Failed() || count > kMostPeers || content.Left() != count * sizeof(HeardOf))
        return false;

    // What this player and the host have exchanged already still counts.
    const Peer host = *FindOrAddPeer(state.from);
    peers_.clear();
    for (std::uint32_t i = 0; i < count; ++i) {
        const auto heard = content.Read<HeardOf>();
        Peer* peer = FindOrAddPeer(heard.player);
        // Brings back the host's directed channel and reply budget; the two shared channels are
        // set from the message just below.
        if (heard.player == host.id) *peer = host;
        const auto Follow = [](std::uint8_t delivered, std::uint8_t highest) {
            // Rebuilds the distance across the wrap: delivered 126 and highest 1 give 126 + 3 =
            // 129.
            return Incoming{delivered, delivered + ToSevenBits(highest - delivered)};
        };
        peer->incoming[Channel::Broadcast] =
            Follow(heard.broadcast_delivered, heard.broadcast_highest);
        peer->incoming[Channel::Unordered] =
            Follow(heard.unordered_delivered, heard.unordered_highest);
    }
    // Lets the host measure the new guest's ping at once.
    SendNetControl(state.from, AsBytes(std::array<std::int32_t, 5>{kAnswer, time}));
    return true;
}
