// What comes in is answered at once or queued.
#include <algorithm>

#include "net/transport.h"
#include "platform/clock.h"

namespace {

// Replies share a player's link with what the player has to say, so nobody may cause many.
constexpr std::uint32_t kRepliesPerSecond = 16, kReplyBurst = 128;  // to one player

// A type that Take answers has to be listed here, or its replies escape the limit per player.
// kAnswer is not listed, since it ends an exchange.
constexpr bool AsksForReply(std::uint8_t type)
{
    return type == kPing || type == kFrameRequest || type == kKeepAlive || type == kRequest;
}

// Returns where a number of 0 to 127 stands in the endless count of its channel: near the highest
// one.
std::int32_t FindPlace(std::int32_t highest, std::uint8_t sequence)
{
    constexpr int kAhead = 63;
    // Seven bits leave a window from 64 below the highest to 63 above it. With 130 as the highest,
    // 5 lies 3 ahead and becomes 133, while 127 lies 125 ahead, more than 63, and becomes 130 +
    // 125 - 128 = 127.
    const int distance = ToSevenBits(sequence - highest);
    return distance <= kAhead ? highest + distance : highest + distance - 128;
}

// Returns the same for a message that was asked for, which is at most one beyond the highest.
std::int32_t FindResentPlace(std::int32_t highest, std::uint8_t sequence)
{
    // Counts back from highest + 1 by 0 to 127. With 130 as the highest, 3 gives 131, 2 gives 130,
    // and 4 gives 131 - 127 = 4.
    return highest + 1 - ToSevenBits(highest + 1 - sequence);
}

}  // namespace

Transport::Transport(Session& session) : session_(session)
{
    // Queue and FindOrAddPeer stop at these sizes, so adding never moves the elements, and
    // pointers to them stay good until something is removed.
    queue_.reserve(kQueueSize);
    peers_.reserve(kMostPeers);
    visits_.reserve(kMostPeers);
}

void Transport::Reset(const TransportRules& rules)
{
    rules_ = rules;
    broadcast_ = unordered_ = {};
    peers_.clear();
    queue_.clear();
    sent_.Clear();
    frames_.Clear();
    links = {};
}

void Transport::ReceiveNetPackets()
{
    ReceiveUpTo(kNearlyFull);
}

void Transport::ReceiveUpTo(std::size_t queued)
{
    // The bound is on entries, not packets: pings and repeated messages do not bring the loop
    // nearer to its end. A packet after a gap can add two entries and so exceed the bound by one.
    while (queue_.size() < queued) {
        const auto received = session_.Receive();
        if (!received) return;
        if (received->from == kFromSession) {
            TakeNotice(received->bytes);
        } else if (const auto packet = ReadPacket(received->bytes)) {
            if (Peer* peer = FindOrAddPeer(received->from)) Take(*peer, *packet);
        }
    }
}

void Transport::TakeNotice(Bytes bytes)
{
    const auto notice = ByteReader(bytes).Read<SessionNotice>();
    if (Peer* peer = FindOrAddPeer(notice.player.id))
        peer->has_left = notice.kind == SessionNotice::PlayerLeft;
    // Queue writes the kind in front by itself, so it is cut off here. The entry belongs to
    // kFromSession, so dropping what the player has queued leaves it alone.
    const Bytes content = bytes.subspan(sizeof notice.kind);
    if (Queued* entry =
            Queue(kFromSession, Channel::Directed, kNoPlace, kInTurn, notice.kind, content))
        entry->follows = notice.player.id;
}

void Transport::Take(Peer& peer, const Packet& packet)
{
    peer.last_heard = platform::NowMs();
    if (AsksForReply(packet.type) && !peer.replies.TrySpend(1, peer.last_heard)) return;
    ByteReader content(packet.content);
    switch (packet.type) {
        case kPing:
            Send(peer.id, kBareMessage<kPong>);
            break;
        case kAnswer: {
            const auto asked = content.Read<std::uint32_t>();
            const auto counters = content.Read<LinkCounters>();
            // The other side sends back a time of this machine's clock. Unsigned subtraction
            // survives the wrap: asked at 0xFFFFFFF0 and heard at 0x10 gives 32 ms.
            const auto taken = static_cast<std::int32_t>(peer.last_heard - asked);
            if (!content.Failed() && session_.IsHost()) links.TakeAnswer(peer.id, taken, counters);
            break;
        }
        case kFrameRequest:
            AnswerFrameRequest(peer, content);
            break;
        case kRequest:
            AnswerRequest(peer, content);
            break;
        case kKeepAlive:
            AnswerKeepAlive(peer, content);
            break;
        default:
            TakeMessage(peer, packet);
    }
}

void Transport::TakeMessage(Peer& peer, const Packet& packet)
{
    Incoming& incoming = peer.incoming[packet.channel];
    if (packet.resent) {
        const std::int32_t place = FindResentPlace(incoming.highest, packet.sequence);
        if (!IsAwaited(peer, packet.channel, place)) return;
        incoming.highest = std::max(incoming.highest, place);
        Queue(peer.id, packet.channel, place, kLate, packet.type, packet.content);
        return;
    }
    const std::int32_t place = FindPlace(incoming.highest, packet.sequence);
    if (place <= incoming.highest) {
        // Others have overtaken it, unless it comes for the second time.
        if (IsAwaited(peer, packet.channel, place))
            Queue(peer.id, packet.channel, place, kLate, packet.type, packet.content);
        return;
    }
    // A packet can also carry the message before it, which closes a gap of one. With 10 as the
    // highest, place 12 brings 11 along; place 13 brings 12, and 11 stays missing. The older one
    // is queued first to keep the order.
    if (place - 1 > incoming.highest && !FillsPacket(packet.type)) {
        Queue(peer.id, packet.channel, place - 1, kInTurn, packet.previous_type, packet.previous);
    }
    incoming.highest = place;
    Queue(peer.id, packet.channel, place, kInTurn, packet.type, packet.content);
}

bool Transport::IsAwaited(const Peer& peer, Channel::Code channel, std::int32_t place) const
{
    const Incoming& incoming = peer.incoming[channel];
    // With 7 delivered and 10 the highest, 8 to 11 can be awaited, except for those already in the
    // queue. So a message that comes twice is queued once.
    return place > incoming.delivered && place <= incoming.highest + 1 &&
           std::ranges::none_of(queue_, [&](const Queued& entry) {
               return entry.player == peer.id && entry.channel == channel && entry.place == place;
           });
}

// ---- The queue

Transport::Queued* Transport::Queue(std::int32_t from, Channel::Code channel, std::int32_t place,
                                    bool late, std::int32_t type, Bytes content)
{
    // Callers must expect null: guests' messages make room only under drops_guests, and even that
    // may free nothing.
    if (queue_.size() >= kQueueSize && rules_.drops_guests) DropQueuedOfGuests();
    if (queue_.size() >= kQueueSize) return nullptr;
    Queued& entry = queue_.emplace_back();
    entry.player = from;
    entry.size = static_cast<std::uint16_t>(sizeof type + content.size());
    entry.channel = channel;
    entry.place = place;
    entry.late = late;
    std::memcpy(entry.bytes.data(), &type, sizeof type);
    std::ranges::copy(content, entry.bytes.begin() + sizeof type);
    return &entry;
}

bool Transport::IsQueueFull() const
{
    return queue_.size() >= kNearlyFull;
}

void Transport::QueueOwnCopy(Channel::Code channel, std::uint8_t type, Bytes content)
{
    Peer* self = FindOrAddPeer(session_.LocalId());
    if (!self) return;
    std::int32_t& highest = self->incoming[channel].highest;
    // The place is used up only if the entry went in, so a full queue leaves no gap in the
    // player's own messages.
    if (Queue(self->id, channel, highest + 1, kInTurn, type, content)) ++highest;
}

void Transport::QueueAs(std::int32_t player, std::uint8_t type)
{
    if (Queued* entry = Queue(player, Channel::Directed, kNoPlace, kInTurn, type, {}))
        entry->follows = player;
}

bool Transport::IsQueued(SessionNotice::Kind notice) const
{
    return std::ranges::any_of(queue_, [notice](const Queued& entry) {
        return entry.player == kFromSession && entry.Type() == notice;
    });
}

void Transport::DropQueuedOf(Peer& peer)
{
    std::erase_if(
        queue_, [&peer](const Queued& entry) { return entry.player == peer.id && !entry.follows; });
    // What was dropped must not be taken later as missing. With 31 delivered and 40 the highest,
    // 32 to 40 are written off and 41 comes next.
    for (Incoming& incoming : peer.incoming) incoming.delivered = incoming.highest;
    peer.quiet_since = platform::NowMs();
}

void Transport::DropQueued()
{
    // These two types have to survive, so they are marked before the loop below, which spares
    // entries with follows set.
    for (Queued& entry : queue_)
        if (entry.Type() == kHostLeaves || entry.Type() == kDropPlayer)
            entry.follows = entry.player;
    for (Peer& peer : peers_) DropQueuedOf(peer);
}

void Transport::DropQueuedOfGuests()
{
    for (Peer& peer : peers_)
        if (peer.id != session_.HostId()) DropQueuedOf(peer);
}

void Transport::DropQueuedBeyond(std::int32_t player, std::size_t most)
{
    Peer* peer = FindPeer(player);
    // Past the limit everything goes, not just the excess: with a limit of 50, 50 entries stay,
    // while 51 are dropped except for those with follows set.
    const auto queued = std::ranges::count(queue_, player, &Queued::player);
    if (peer && static_cast<std::size_t>(queued) > most) DropQueuedOf(*peer);
}

// ---- Peers

Transport::Peer* Transport::FindPeer(std::int32_t id)
{
    const auto peer = std::ranges::find(peers_, id, &Peer::id);
    return peer == peers_.end() ? nullptr : &*peer;
}

Transport::Peer* Transport::FindOrAddPeer(std::int32_t id)
{
    if (Peer* known = FindPeer(id)) return known;
    if (peers_.size() == kMostPeers) return nullptr;
    const std::uint32_t now = platform::NowMs();
    return &peers_.emplace_back(Peer{.id = id,
                                     .quiet_since = now,
                                     .last_heard = now,
                                     .replies = {kRepliesPerSecond, kReplyBurst, now}});
}

void Transport::RemovePlayer(std::int32_t player)
{
    links.Forget(player);
    // The last peer fills the gap, so the order changes and pointers to either of the two no
    // longer hold what they did.
    if (Peer* peer = FindPeer(player)) {
        *peer = peers_.back();
        peers_.pop_back();
    }
}

void Transport::RemoveAbsentPlayers()
{
    std::erase_if(peers_, [this](const Peer& peer) { return !session_.IsPlayer(peer.id); });
}

void Transport::MarkAsHeard(std::int32_t player)
{
    if (Peer* peer = FindPeer(player)) peer->last_heard = platform::NowMs();
}

void Transport::MarkAllAsHeard()
{
    for (Peer& peer : peers_) peer.last_heard = platform::NowMs();
}

std::uint32_t Transport::LastHeard(std::int32_t player)
{
    // Asking adds an unknown player, who then counts as heard just now, so the silence is measured
    // from the first question.
    const Peer* peer = FindOrAddPeer(player);
    return peer ? peer->last_heard : platform::NowMs();
}
