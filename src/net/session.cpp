/*
 * Keeps the game's view of a session: its state, the players and the notices not yet handed out.
 * Host and Join both go through Start, which puts an end of the matching kind behind the same
 * interface and usually gives it a thread. From then on the game's calls become bodies sent to
 * that end, and Receive takes the bodies that come back, one at a time, and either returns a
 * packet or changes the list. Thus the host's own game learns of players by the same path as a
 * guest's.
 */
#include "net/session.h"

#include <algorithm>

#include "net/guest_end.h"
#include "net/host_end.h"
#include "platform/clock.h"
#include "platform/service_thread.h"

namespace {

static_assert(sizeof(BodyKind) + sizeof(std::int32_t) + sizeof(SessionText) +
                      kMostSessionPlayers * sizeof(SessionPlayer) <=
                  kLargestBody,
              "a welcome lists all players");

SessionPlayer MakePlayer(const Session::Self& self)
{
    // The id stays 0 here. A player learns its own from the welcome.
    SessionPlayer player{};
    SetText(player.name, self.name);
    SetText(player.tag, self.tag);
    return player;
}

}  // namespace

Session::Session() = default;
Session::~Session() = default;

// ---- Opening and closing

bool Session::Host(std::unique_ptr<Carrier> carrier, std::string_view game, const Self& self,
                   std::size_t most_players)
{
    if (!carrier) return false;
    // Start leaves the state at Joining, the only one in which TakeNews accepts a welcome.
    Start(std::make_unique<HostEnd>(std::move(carrier), game, MakePlayer(self), most_players));
    // The first thing that the host's end posts is the host's own welcome.
    end_->Receive(body_);
    ByteReader welcome(body_);
    return TakeNews(welcome.Read<BodyKind>(), welcome);
}

bool Session::Join(std::unique_ptr<Carrier> carrier, std::span<const platform::NetAddress> host,
                   std::uint32_t instance, const Self& self)
{
    if (!carrier) return false;
    Start(std::make_unique<GuestEnd>(std::move(carrier), host, instance, MakePlayer(self)));
    return true;
}

bool Session::Host(std::string_view game, const Self& self, std::uint16_t port)
{
    // An earlier session of this object must let go of its port before the same port is opened
    // again.
    Close();
    return Host(OpenNetworkCarrier(port), game, self, kMostSessionPlayers);
}

bool Session::Join(const platform::NetAddress& host, std::uint32_t instance, const Self& self)
{
    return Join(OpenNetworkCarrier(0), {&host, 1}, instance, self);
}

void Session::Start(std::unique_ptr<SessionEnd> end)
{
    // Close comes first because it resets the state and destroys the old end. The thread comes
    // last, when the new end is in place.
    Close();
    state_ = State::Joining;
    has_line_broken_ = false;
    end_ = std::move(end);
    if (platform::IsClockManual()) return;  // then FetchBody serves the end
    // The thread holds a reference to the end itself and not to end_, so Close may empty the
    // pointer, but only once the thread has finished.
    server_ = platform::StartServiceThread(end_->GetCarrier().Handle(),
                                           [&served = *end_] { served.Serve(); });
}

void Session::Close()
{
    // Assigning an empty thread asks the old one to stop and joins it. This must precede the close
    // of the end, which allows no Serve beside it or after it. The end is destroyed when the last
    // statement is done.
    server_ = {};
    state_ = State::Closed;
    local_id_ = 0;
    players_.clear();
    notices_.clear();
    if (const auto end = std::move(end_)) end->Close();
}

bool Session::IsAllAcknowledged() const
{
    return !end_ || end_->IsAllAcknowledged();
}

std::uint16_t Session::Port() const
{
    return end_ ? end_->GetCarrier().Port() : 0;
}

// ---- Players

bool Session::IsPlayer(std::int32_t id) const
{
    return std::ranges::find(players_, id, &SessionPlayer::id) != players_.end();
}

void Session::Rename(const Self& self)
{
    // The list is not touched here. A name in it changes only when a Renamed body comes in through
    // Receive.
    if (state_ == State::Open)
        end_->Send(BeginBody(out_, BodyKind::Names, MakePlayer(self)).Bytes());
}

void Session::Remove(std::int32_t id, std::uint32_t delay)
{
    // The cast gives null for a guest's end and also without any end, so the call then does
    // nothing.
    if (auto* host = dynamic_cast<HostEnd*>(end_.get())) host->Remove(id, delay);
}

void Session::ListenOnlyTo(std::optional<std::vector<std::int32_t>> ids)
{
    if (auto* host = dynamic_cast<HostEnd*>(end_.get())) host->ListenOnlyTo(std::move(ids));
}

bool Session::SpendPasswordTry(std::int32_t id)
{
    auto* host = dynamic_cast<HostEnd*>(end_.get());
    return host && host->SpendPasswordTry(id);
}

LinkCounters Session::GetCounters(std::int32_t id) const
{
    return end_ ? end_->GetCounters(id) : LinkCounters();
}

// ---- Packets

bool Session::Send(std::int32_t to, Bytes packet)
{
    if (state_ != State::Open || packet.size() > kLargestPacket) return false;
    if (to != kEverybody && !IsPlayer(to)) return false;
    // An outgoing packet names its receiver in the place where an incoming one names its sender.
    BeginBody(out_, BodyKind::Packet, to).WriteBytes(packet);
    end_->Send(out_.Bytes());
    return true;
}

bool Session::FetchBody()
{
    if (state_ != State::Joining && state_ != State::Open) return false;
    if (end_->Receive(body_)) return true;
    // With a thread at work, an empty inbox simply means that nothing has come. Without one, the
    // end is served here and asked once more.
    if (server_.joinable()) return false;
    end_->Serve();
    return end_->Receive(body_);
}

std::optional<SessionPacket> Session::Receive()
{
    // Notices go out before the next body is read. So the game hears that a player has joined
    // before it gets that player's first packet, and that one has left only after the packets that
    // came earlier.
    while (notices_.empty()) {
        if (!FetchBody()) return std::nullopt;
        ByteReader content(body_);
        const auto kind = content.Read<BodyKind>();
        if (kind == BodyKind::Packet) {
            const auto from = content.Read<std::int32_t>();
            if (IsPlayer(from) && from != local_id_ && content.Left() <= kLargestPacket)
                return SessionPacket{from, content.ReadBytes(content.Left())};
        } else if (TakeNews(kind, content)) {
            continue;
        }
        // This leaves the state Closed or Over, in which FetchBody returns false. The loop
        // therefore ends as soon as the notices are used up.
        EndSession();  // the body is malformed, or empty because the other side has gone
    }
    // The returned bytes point into notice_, since the element in the queue is gone after the pop.
    notice_ = notices_.front();
    notices_.pop_front();
    return SessionPacket{kFromSession, AsBytes(notice_)};
}

bool Session::TakeNews(BodyKind kind, ByteReader& content)
{
    if (state_ == State::Joining) return kind == BodyKind::Welcome && TakeWelcome(content);
    const SessionPlayer player = CleanReceivedPlayer(content.Read<SessionPlayer>());
    // Bytes left over count as malformed just as missing ones do.
    if (content.Failed() || !content.AtEnd()) return false;
    if (kind == BodyKind::Joined) return AddPlayer(player);

    const auto known = std::ranges::find(players_, player.id, &SessionPlayer::id);
    if (known == players_.end()) return false;
    if (kind == BodyKind::Renamed) {
        *known = player;
        notices_.push_back({SessionNotice::PlayerRenamed, player});
        return true;
    }
    // The host's departure comes as an empty body, and nobody is told of their own, so either one
    // here is malformed.
    if (kind != BodyKind::Left || player.id == kHostId || player.id == local_id_) return false;
    // The notice takes the entry as the list knew it, and must copy it before the erase.
    notices_.push_back({SessionNotice::PlayerLeft, *known});
    players_.erase(known);
    return true;
}

bool Session::TakeWelcome(ByteReader& content)
{
    // The own id must be known before the players are added, because AddPlayer leaves out the
    // notice for it.
    local_id_ = content.Read<std::int32_t>();
    SessionText name;
    SetReceivedText(name, content.Read<SessionText>());
    game_ = GetText(name);
    while (!content.AtEnd())
        if (!AddPlayer(CleanReceivedPlayer(content.Read<SessionPlayer>()))) return false;
    const bool hosts = dynamic_cast<HostEnd*>(end_.get());
    // The list must hold the host and this player, and the host's id must belong to the host's end
    // alone. A guest that was given it would take itself for the host.
    if (!IsPlayer(kHostId) || !IsPlayer(local_id_) || IsHost() != hosts) return false;
    state_ = State::Open;
    return true;
}

bool Session::AddPlayer(const SessionPlayer& player)
{
    if (player.id < kHostId || IsPlayer(player.id) || players_.size() == kMostSessionPlayers)
        return false;
    // Keeps the list sorted by id: with 20 and 24 present, 22 goes between them.
    players_.insert(std::ranges::upper_bound(players_, player.id, {}, &SessionPlayer::id), player);
    if (player.id != local_id_) notices_.push_back({SessionNotice::PlayerJoined, player});
    return true;
}

void Session::EndSession()
{
    if (state_ == State::Joining) {
        // Must be read before Close, which destroys the carrier along with the end.
        has_line_broken_ = end_->GetCarrier().IsBroken();
        return Close();
    }
    if (auto* guest = dynamic_cast<GuestEnd*>(end_.get())) guest->Cut();
    state_ = State::Over;
    const auto IsOther = [this](const SessionPlayer& player) { return player.id != local_id_; };
    // A guest in a session of four gets three notices. Only its own entry then stays in the list,
    // and end_ remains until Close.
    for (const SessionPlayer& player : players_)
        if (IsOther(player)) notices_.push_back({SessionNotice::PlayerLeft, player});
    std::erase_if(players_, IsOther);
}
