/*
 * Brings a guest into a session and then keeps its link to the host. It sends hellos until a
 * challenge comes, answers that with joins until it is accepted, and from then on exchanges bodies
 * through the link in hop_. Which of invitation_, hop_ and is_over_ is set decides what is sent
 * and which datagrams count. EndAll is the one way out and closes the end for good.
 */
#include "net/guest_end.h"

#include <algorithm>

GuestEnd::GuestEnd(std::unique_ptr<Carrier> carrier, std::span<const platform::NetAddress> host,
                   std::uint32_t instance, const SessionPlayer& self)
    : SessionEnd(std::move(carrier)),
      addresses_(host.begin(), host.end()),
      instance_(instance),
      self_(self)
{
}

void GuestEnd::Cut()
{
    const auto held = Enter();
    EndAll();
}

void GuestEnd::TakeDatagram(const platform::Datagram& datagram)
{
    const auto head = ByteReader(datagram.bytes).Read<DatagramHead>();
    // The ticket, made once for this end, ties each answer to its calls.
    if (is_over_ || head.ticket != ticket_) return;
    if (hop_) {
        if (datagram.from != hop_->address) return;
        hop_->link.Take(datagram.bytes, now_);
        while (const auto body = hop_->link.NextBody()) TakeBody(*body);
    } else if (!invitation_) {
        // Once there is an invitation, other challenges are ignored until Call gives it up.
        if (head.kind == DatagramKind::Challenge) TakeChallenge(datagram);
    } else if (datagram.from == invitation_->from) {
        if (head.kind == DatagramKind::Accept) TakeAccept(datagram);
        if (head.kind == DatagramKind::Full) EndAll();
    }
}

void GuestEnd::TakeOwnBody(Bytes body)
{
    // What the game sends before the host has accepted is dropped.
    if (hop_) hop_->link.Send(body);
}

void GuestEnd::SendWhatIsDue()
{
    if (hop_)
        Transmit(*hop_);
    else if (!is_over_)
        Call();
}

void GuestEnd::EndWhatIsOver()
{
    if (carrier_->IsBroken() || (hop_ && hop_->link.IsOver(now_))) EndAll();
}

const Link* GuestEnd::FindLinkTo(std::int32_t player)
{
    return hop_ && player == kHostId ? &hop_->link : nullptr;
}

bool GuestEnd::HasUnacknowledged() const
{
    return hop_ && hop_->link.CountUnacknowledged() > 0;
}

void GuestEnd::EndAll()
{
    // Several paths lead here, so the exchange makes sure that the farewell and the final notice
    // go out only once.
    if (std::exchange(is_over_, true)) return;
    if (hop_) SayFarewell(*hop_);
    hop_.reset();
    PostToGame({});  // tells that the session is over
}

// Drops packets and new names while the game is far behind, but never the news of who comes and
// goes. A host that sends far too many of those is cut off.
void GuestEnd::TakeBody(Bytes body)
{
    const BodyKind kind{body.front()};
    // From kMostPosted waiting bodies on, only news of players passes; at twice that number the
    // link is cut.
    if (CountPosted() >= 2 * kMostPosted) return hop_->link.Cut();
    if (CountPosted() < kMostPosted || (kind != BodyKind::Packet && kind != BodyKind::Renamed))
        PostToGame(body);
}

// ---- Calling

void GuestEnd::Call()
{
    constexpr std::uint32_t kPause = 200;  // milliseconds
    constexpr int kMostTries = 8;          // with one cookie, which may be forged or stale
    if (last_call_ && now_ - *last_call_ < kPause) return;
    last_call_ = now_;
    // Eight joins go out 200 ms apart. The ninth turn, 1.6 seconds after the first, drops the
    // invitation and starts again with hellos.
    if (invitation_ && ++invitation_->tries <= kMostTries)
        return carrier_->Send(invitation_->from, AsBytes(invitation_->join), {});
    invitation_.reset();
    const HelloDatagram hello{
        {DatagramKind::Hello, ticket_}, kSessionProtocol, instance_, keys_.public_key};
    for (const platform::NetAddress& address : addresses_)
        carrier_->Send(address, AsBytes(hello), {});
}

void GuestEnd::TakeChallenge(const platform::Datagram& datagram)
{
    const auto challenge = ReadWhole<ChallengeDatagram>(datagram.bytes);
    if (!challenge || std::ranges::count(addresses_, datagram.from) == 0) return;
    const JoinDatagram join{
        {DatagramKind::Join, ticket_}, challenge->period, challenge->cookie, keys_.public_key};
    invitation_ = {datagram.from, join, 0};
    // Lets the next Call send the join at once instead of waiting out the pause since the last
    // hello.
    last_call_.reset();
}

void GuestEnd::TakeAccept(const platform::Datagram& datagram)
{
    const auto accept = ReadWhole<AcceptDatagram>(datagram.bytes);
    if (!accept) return;
    const auto keys = AgreeOnKeys(keys_, accept->public_key, platform::KeySide::Caller);
    // Without usable keys the answer is ignored and the calling goes on.
    if (!keys) return;
    hop_ = {datagram.from, datagram.called, {ticket_, *keys, carrier_->BytesPerSecond(), now_}};
    ByteWriter names;
    // The names have to be the first body: the host lets a guest in only when they arrive, and
    // cuts a link that begins with a packet.
    hop_->link.Send(BeginBody(names, BodyKind::Names, self_).Bytes());
}
