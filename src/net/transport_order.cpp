// Which queued message is next. Messages that came in their turn stand in the queue in the order of
// their channel; late ones fill the gaps between them.
#include <algorithm>
#include <utility>

#include "net/transport.h"
#include "platform/clock.h"
#include "profile/settings.h"

namespace {

// Tells whether so much has come after a missing message that its number, one of 128, will soon
// mean another one.
bool IsNumberRunningOut(const auto& incoming)
{
    return incoming.highest - incoming.delivered > 120;
}

}  // namespace

// Takes only a few messages at a time out of the session. What piles up in an outage is safe there,
// while a full queue would lose it.
std::optional<NetMessage> Transport::GetNextNetMessage()
{
    constexpr std::size_t kShortQueue = 64;
    ReceiveUpTo(kShortQueue);
    SendDueKeepAlives();
    for (;;) {
        if (DeliverNext()) {
            const std::int32_t type = delivered_.Type();
            if (delivered_.player == kFromSession || type != kNothing)
                return NetMessage{delivered_.player, type, delivered_.Content()};
            continue;
        }
        if (IsQueueFull() && rules_.drops_guests) DropQueuedOfGuests();
        const std::size_t waiting = queue_.size();
        ReceiveUpTo(std::min(waiting + kShortQueue, kNearlyFull));
        if (queue_.size() == waiting) return std::nullopt;
    }
}

bool Transport::DeliverNext()
{
    visits_.assign(peers_.size(), {});
    for (std::size_t i = 0; i < peers_.size(); ++i)
        std::ranges::transform(peers_[i].incoming, visits_[i].examined_to.begin(),
                               &Incoming::delivered);

    for (std::size_t at = 0; at < queue_.size();) {
        const Verdict verdict = Examine(at);
        if (verdict == Verdict::Delivered) return true;
        if (verdict == Verdict::Waits) ++at;
    }
    return IsQueueFull() && DeliverByForce();
}

Transport::Verdict Transport::Examine(std::size_t at)
{
    constexpr int kMostExamined = 90;  // of a player, so that no flood holds up the game
    const Queued& entry = queue_[at];
    if (entry.follows) return ExamineUnnumbered(at);
    Peer* peer = FindPeer(entry.player);
    if (!peer) return Remove(at);
    Visit& visit = visits_[peer - peers_.data()];
    if (visit.examined > kMostExamined) return Verdict::Waits;
    if (!entry.late) ++visit.examined;

    Incoming& incoming = peer->incoming[entry.channel];
    if (entry.place <= incoming.delivered) return Remove(at);
    if (entry.Type() < rules_.first_type) {
        if (!entry.late) incoming.delivered = visit.examined_to[entry.channel] = entry.place;
        return Remove(at);
    }
    const bool may_overtake = entry.Type() == kInput && settings.async_flag;
    if (entry.place == incoming.delivered + 1 || may_overtake) return Deliver(at, *peer);
    // Whatever waits for a late message stands before it in the queue.
    if (entry.late) return at == 0 ? Remove(at) : Verdict::Waits;
    return LookAfterGap(at, *peer, visit);
}

Transport::Verdict Transport::ExamineUnnumbered(std::size_t at)
{
    const Queued& entry = queue_[at];
    if (entry.player != kFromSession && entry.Type() < rules_.first_type) return Remove(at);
    const auto GoesFirst = [player = entry.follows](const Queued& earlier) {
        return earlier.follows == player || (earlier.player == player && !earlier.late);
    };
    if (std::ranges::any_of(std::span(queue_).first(at), GoesFirst)) return Verdict::Waits;
    delivered_ = entry;
    Remove(at);
    return Verdict::Delivered;
}

Transport::Verdict Transport::LookAfterGap(std::size_t at, Peer& peer, Visit& visit)
{
    Queued& entry = queue_[at];
    const Incoming& incoming = peer.incoming[entry.channel];
    const std::int32_t first = std::exchange(visit.examined_to[entry.channel], entry.place) + 1;
    int gap = entry.place - first;
    visit.examined += gap;
    if (visit.missing > rules_.most_missing) return Verdict::Waits;

    const std::uint32_t now = platform::NowMs();
    bool has_asked = false;
    for (std::int32_t place = first; place < entry.place; ++place) {
        if (const auto late = FindLate(entry, place)) {
            if (place == incoming.delivered + 1) return Deliver(*late, peer);
            --gap;
            continue;
        }
        ++visit.missing;
        const bool is_next = place == incoming.delivered + 1;
        if (is_next && (peer.has_left || IsNumberRunningOut(incoming)))
            return DeliverFirst(at, first, peer);
        if (!IsRequestDue(entry, now)) continue;
        if (entry.requests > MostRepeats(entry)) {
            if (is_next) return DeliverFirst(at, first, peer);
            continue;
        }
        Request(peer, entry, place);
        has_asked = true;
    }
    if (gap <= 0) {
        entry.requests = 0;
    } else if (has_asked) {
        ++entry.requests;
        entry.request_time = now;
    }
    return Verdict::Waits;
}

bool Transport::IsRequestDue(const Queued& after, std::uint32_t now) const
{
    constexpr std::uint32_t kSecond = 1000;
    return after.requests == 0 ||
           now - after.request_time > (rules_.patient ? kSecond << after.requests : kSecond);
}

int Transport::MostRepeats(const Queued& after) const
{
    return after.Type() == kServerFrame ? rules_.most_frame_repeats : rules_.most_repeats;
}

// Delivers the first message that is there from a place on. What is missing before it is given up.
Transport::Verdict Transport::DeliverFirst(std::size_t at, std::int32_t first, Peer& peer)
{
    for (std::int32_t place = first; place < queue_[at].place; ++place)
        if (const auto late = FindLate(queue_[at], place)) return Deliver(*late, peer);
    return Deliver(at, peer);
}

std::optional<std::size_t> Transport::FindLate(const Queued& like, std::int32_t place) const
{
    const auto found = std::ranges::find_if(queue_, [&](const Queued& entry) {
        return entry.late && entry.place == place && entry.player == like.player &&
               entry.channel == like.channel;
    });
    if (found == queue_.end()) return std::nullopt;
    return found - queue_.begin();
}

Transport::Verdict Transport::Deliver(std::size_t at, Peer& peer)
{
    delivered_ = queue_[at];
    peer.incoming[delivered_.channel].delivered = delivered_.place;
    peer.quiet_since = platform::NowMs();
    Remove(at);
    return Verdict::Delivered;
}

Transport::Verdict Transport::Remove(std::size_t at)
{
    queue_.erase(queue_.begin() + static_cast<std::ptrdiff_t>(at));
    return Verdict::Removed;
}

// Delivers a message without those before it. The queue is full of messages that all wait for
// others.
bool Transport::DeliverByForce()
{
    for (std::size_t at = 0; at < queue_.size(); ++at) {
        if (queue_[at].requests == 0) continue;
        Peer* peer = FindPeer(queue_[at].player);
        if (peer) return Deliver(at, *peer) == Verdict::Delivered;
    }
    return false;
}
