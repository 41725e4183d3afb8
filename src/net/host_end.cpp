/*
 * Runs the host's side of a session: it admits guests, passes their packets on and tells everybody
 * who comes and goes. A stranger's hello gets a cookie, and a join with a good cookie makes a
 * Guest in the stage Entering. The guest's names make it Present, Dismiss makes it Leaving, and
 * EndWhatIsOver finally erases it. Bodies from guests go through TakeBody, those of the host's own
 * game through TakeOwnBody, and both end in PassOn or Rename. Outgoing bodies are built in the one
 * buffer out_, so each must be sent or posted before the next is begun.
 */
#include "net/host_end.h"

#include <algorithm>

namespace {

// The first is the time from an accepted join to the guest's names, the second the time that a
// leaving guest has to acknowledge what is still under way.
constexpr std::uint32_t kLongestEntry = 5000, kLongestLeaving = 2000;  // milliseconds
constexpr std::size_t kMostLinksOfAddress = 8;
constexpr std::uint32_t kDatagramsPerSecond = 1000, kDatagramBurst = 4000;  // from one guest
constexpr std::uint32_t kRollCallsPerSecond = 8;

// Every guest must be told who comes, goes or is renamed, so nobody may cause much of such news.
constexpr std::uint32_t kRenamingsPerSecond = 4, kRenamingBurst = 16;  // of one guest
constexpr std::uint32_t kLinksPerSecond = 4, kLinkBurst = 32;          // of one address

// Menus have little to say to each other, and a visitor's noise must not delay the host's word.
constexpr std::uint32_t kPacketsPerSecond = 64, kPacketBurst = 128;  // from one guest to another

// Eight players behind one router can each mistype the password once without having to wait.
constexpr std::uint32_t kPasswordTryBurst = 16, kSecondsPerPasswordTry = 10;

}  // namespace

HostEnd::HostEnd(std::unique_ptr<Carrier> carrier, std::string_view game, const SessionPlayer& self,
                 std::size_t most_players)
    : SessionEnd(std::move(carrier)), self_(self), most_players_(most_players)
{
    SetText(game_, game);
    // The host's id replaces whatever id was passed in. The host's own game then gets the same
    // kind of welcome as a guest, so the game's name must be set before.
    self_.id = kHostId;
    PostToGame(MakeWelcome(kHostId));
}

void HostEnd::Remove(std::int32_t id, std::uint32_t delay)
{
    const auto held = Enter();
    Guest* const guest = FindPlayer(id);
    if (!guest) return;
    // Without a delay the guest leaves now. Otherwise EndWhatIsOver dismisses it when the time has
    // come, and a time that is already set stands.
    if (delay == 0)
        Dismiss(*guest);
    else if (!guest->stage_end)
        guest->stage_end = now_ + delay;
}

void HostEnd::ListenOnlyTo(std::optional<std::vector<std::int32_t>> ids)
{
    const auto held = Enter();
    // No list means that everybody is heard, while an empty list silences all guests. Silenced
    // guests still receive packets.
    listened_to_ = std::move(ids);
}

// Each try costs 10 seconds out of a store of 160 that refills by one a second: 16 tries at once,
// then one every 10 seconds. Guests whose addresses have one owner share the store, so joining
// again does not refill it.
bool HostEnd::SpendPasswordTry(std::int32_t id)
{
    const auto held = Enter();
    const Guest* const guest = FindPlayer(id);
    return guest && FindOrAddCaller(guest->hop.address.host)
                        .password_seconds.TrySpend(kSecondsPerPasswordTry, now_);
}

void HostEnd::TakeDatagram(const platform::Datagram& datagram)
{
    const auto head = ByteReader(datagram.bytes).Read<DatagramHead>();
    // These three kinds are answered before any guest is looked up, since they may come from
    // strangers. Everything else must match a guest's address and ticket.
    if (head.kind == DatagramKind::Find) return AnswerFind(datagram);
    if (head.kind == DatagramKind::Hello) return AnswerHello(datagram);
    if (head.kind == DatagramKind::Join) return AnswerJoin(datagram);
    Guest* const guest = FindGuest(datagram.from, head.ticket);
    if (!guest) return;
    Link& link = guest->hop.link;
    link.Take(datagram.bytes, now_);
    // A malformed body cuts only this guest's link. EndWhatIsOver clears the guest away later.
    while (const auto body = link.NextBody())
        if (!TakeBody(*guest, *body)) link.Cut();
}

void HostEnd::SendWhatIsDue()
{
    for (Guest& guest : guests_) Transmit(guest.hop);
}

void HostEnd::EndWhatIsOver()
{
    for (auto guest = guests_.begin(); guest != guests_.end();) {
        const Link& link = guest->hop.link;
        const bool is_over = link.IsOver(now_) || carrier_->IsBroken();
        // The time is looked up at each call, because Dismiss moves it. A present guest whose time
        // is up gets 2 more seconds there, so the second call is false and the guest is not erased
        // for that reason in the same pass.
        const auto IsTimeUp = [&] { return guest->stage_end && HasCome(*guest->stage_end, now_); };
        if (guest->stage == Stage::Present && (is_over || IsTimeUp())) Dismiss(*guest);
        // This comes after Dismiss, so a guest who has acknowledged everything can go in the very
        // pass that dismisses it.
        const bool has_left = guest->stage == Stage::Leaving && link.CountUnacknowledged() == 0;
        if (is_over || has_left || IsTimeUp()) {
            // An address that has never used its keys gets nothing more.
            if (guest->stage != Stage::Entering) SayFarewell(guest->hop);
            guest = guests_.erase(guest);
        } else {
            ++guest;
        }
    }
}

const Link* HostEnd::FindLinkTo(std::int32_t player)
{
    const Guest* const guest = FindPlayer(player);
    return guest ? &guest->hop.link : nullptr;
}

bool HostEnd::HasUnacknowledged() const
{
    return std::ranges::any_of(
        guests_, [](const Guest& guest) { return guest.hop.link.CountUnacknowledged() > 0; });
}

void HostEnd::EndAll()
{
    for (Guest& guest : guests_) SayFarewell(guest.hop);
    guests_.clear();
}

// ---- Strangers

void HostEnd::AnswerFind(const platform::Datagram& datagram)
{
    const auto find = ReadWhole<FindDatagram>(datagram.bytes);
    // A full game does not show up in a search at all.
    if (!find || find->protocol != kSessionProtocol || IsFull()) return;
    // The 1 is the host, who is not among the guests. Those still entering or leaving are not
    // counted.
    const auto players = 1 + std::ranges::count(guests_, Stage::Present, &Guest::stage);
    const FoundDatagram found{{DatagramKind::Found, find->head.ticket},
                              instance_,
                              static_cast<std::uint8_t>(players),
                              game_};
    carrier_->Send(datagram.from, AsBytes(found), datagram.called);
}

void HostEnd::AnswerHello(const platform::Datagram& datagram)
{
    const auto hello = ReadWhole<HelloDatagram>(datagram.bytes);
    if (!hello || hello->protocol != kSessionProtocol) return;
    // An instance of 0 accepts any session; another number must be this one's.
    if (hello->instance != 0 && hello->instance != instance_) return;
    const std::uint32_t period = now_ / kCookiePeriod, ticket = hello->head.ticket;
    // Nothing about the caller is kept. All that the cookie covers comes back with the join, where
    // it is computed again and compared.
    const ChallengeDatagram challenge{{DatagramKind::Challenge, ticket},
                                      static_cast<std::uint8_t>(period),
                                      MakeCookie(datagram.from, ticket, hello->public_key, period)};
    carrier_->Send(datagram.from, AsBytes(challenge), datagram.called);
}

// Each link gets its own key pair, so a recorded join that is played again opens nothing. A
// caller who has missed the answer asks again and gets the same one.
void HostEnd::AnswerJoin(const platform::Datagram& datagram)
{
    const auto join = ReadWhole<JoinDatagram>(datagram.bytes);
    if (!join || !IsCookieGood(datagram.from, *join)) return;
    const std::uint32_t ticket = join->head.ticket;
    const Guest* guest = FindGuest(datagram.from, ticket);
    if (!guest) {
        // Room is checked before the allowance is spent, so callers turned away by a full game use
        // up none of their links.
        if (!HasRoomFor(datagram.from.host))
            return carrier_->Send(datagram.from, AsBytes(DatagramHead{DatagramKind::Full, ticket}),
                                  datagram.called);
        // A caller who gets no answer asks again.
        if (!IsThisMachine(datagram.from.host) &&
            !FindOrAddCaller(datagram.from.host).links.TrySpend(1, now_))
            return;
        const platform::KeyPair own = platform::MakeKeyPair();
        const auto keys = AgreeOnKeys(own, join->public_key, platform::KeySide::Called);
        // An unusable key holds its place too, or else it could be tried without end.
        const platform::SealKeys unshared{platform::MakeRandomKey(), platform::MakeRandomKey()};
        // With unshared keys the caller cannot get any body through, so its place is freed at the
        // latest when the time for entering is up.
        Link link(ticket, keys.value_or(unshared), carrier_->BytesPerSecond(), now_);
        link.LimitIntake({kDatagramsPerSecond, kDatagramBurst, now_});
        guests_.push_back({.hop = {datagram.from, datagram.called, std::move(link)},
                           .ticket = ticket,
                           .host_key = own.public_key,
                           .roll_calls = {kRollCallsPerSecond, kRollCallsPerSecond, now_},
                           .renamings = {kRenamingsPerSecond, kRenamingBurst, now_},
                           .stage_end = now_ + kLongestEntry});
        // Taken only after the guest has been added, since the answer needs the key that is stored
        // there. A repeated join reaches the same line below with the stored key.
        guest = &guests_.back();
    }
    const AcceptDatagram accept{{DatagramKind::Accept, ticket}, guest->host_key};
    carrier_->Send(datagram.from, AsBytes(accept), datagram.called);
}

platform::Cookie HostEnd::MakeCookie(const platform::NetAddress& caller, std::uint32_t ticket,
                                     const platform::Key& public_key, std::uint32_t period) const
{
    // The raw bytes of this struct go into the cookie, so a new field must not cause padding,
    // whose bytes have no fixed value.
    const struct {
        platform::IpAddress machine;
        std::uint32_t port, ticket, period;
        platform::Key public_key;
    } call{caller.host, caller.port, ticket, period, public_key};
    return platform::MakeCookie(cookie_key_, AsBytes(call));
}

bool HostEnd::IsCookieGood(const platform::NetAddress& caller, const JoinDatagram& join) const
{
    const std::uint32_t period = now_ / kCookiePeriod;
    // Only the low byte of the period travels, and subtracting as a byte survives its wrap. In
    // period 300 a join with 43 has 300 - 43 = 257, an age of 1, and is checked against period
    // 299. One with 45 gives 255 and is refused.
    const auto age = static_cast<std::uint8_t>(period - join.period);
    return age <= 1 &&
           platform::AreCookiesEqual(
               join.cookie, MakeCookie(caller, join.head.ticket, join.public_key, period - age));
}

bool HostEnd::IsFull() const
{
    const auto leaving = std::ranges::count(guests_, Stage::Leaving, &Guest::stage);
    // The host takes one place, and guests who are entering hold theirs already, while leaving
    // ones free theirs. With 8 players at most, 7 such guests make the game full.
    return 1 + guests_.size() - static_cast<std::size_t>(leaving) >= most_players_;
}

bool HostEnd::HasRoomFor(const platform::IpAddress& caller) const
{
    const auto links = std::ranges::count_if(guests_, [&caller](const Guest& guest) {
        return HaveOneOwner(guest.hop.address.host, caller);
    });
    // Nobody is admitted while the host's game is behind with its posted bodies, as each newcomer
    // adds more news. Links from this machine are exempt from the limit for one address.
    return !IsFull() && CountPosted() < kMostPosted &&
           (static_cast<std::size_t>(links) < kMostLinksOfAddress || IsThisMachine(caller));
}

HostEnd::Guest* HostEnd::FindGuest(const platform::NetAddress& address, std::uint32_t ticket)
{
    const auto guest = std::ranges::find_if(guests_, [&](const Guest& each) {
        return each.ticket == ticket && each.hop.address == address;
    });
    return guest == guests_.end() ? nullptr : &*guest;
}

HostEnd::Guest* HostEnd::FindPlayer(std::int32_t id)
{
    const auto guest = std::ranges::find_if(guests_, [id](const Guest& each) {
        // Guests who are entering have no player id yet and leaving ones count as gone, so neither
        // can be removed, renamed or asked for by id.
        return each.stage == Stage::Present && each.player.id == id;
    });
    return guest == guests_.end() ? nullptr : &*guest;
}

HostEnd::Caller& HostEnd::FindOrAddCaller(const platform::IpAddress& machine)
{
    constexpr std::size_t kMostCallers = 1024;
    const auto known = std::ranges::find_if(
        callers_, [&machine](const Caller& each) { return HaveOneOwner(each.machine, machine); });
    if (known != callers_.end()) return *known;
    // At 1024 callers the one added first is forgotten. If it comes back, its allowances start
    // full again.
    if (callers_.size() == kMostCallers) callers_.pop_front();
    callers_.push_back({.machine = machine,
                        .links = {kLinksPerSecond, kLinkBurst, now_},
                        .password_seconds = {1, kPasswordTryBurst * kSecondsPerPasswordTry, now_}});
    return callers_.back();
}

// ---- Bodies

void HostEnd::TakeOwnBody(Bytes body)
{
    ByteReader content(body);
    // The host's own game is not checked for form or rate here, unlike the guests in TakeBody.
    if (content.Read<BodyKind>() == BodyKind::Names)
        return Rename(self_, content.Read<SessionPlayer>());
    const auto to = content.Read<std::int32_t>();
    PassOn(kHostId, to, content.ReadBytes(content.Left()));
}

// Returns false only for a malformed body, for which the caller cuts the link. Bodies that are
// merely unwanted, such as too many renamings, are dropped with true.
bool HostEnd::TakeBody(Guest& guest, Bytes body)
{
    if (guest.stage == Stage::Leaving) return true;
    ByteReader content(body);
    const auto kind = content.Read<BodyKind>();
    if (kind == BodyKind::Names) {
        const auto names = ReadWhole<SessionPlayer>(body.subspan(sizeof kind));
        if (!names) return false;
        if (guest.stage == Stage::Entering)
            Enlist(guest, *names);
        else if (CountPosted() < kMostPosted && IsListenedTo(guest) &&
                 guest.renamings.TrySpend(1, now_))
            Rename(guest.player, *names);
        return true;
    }
    const auto to = content.Read<std::int32_t>();
    const Bytes packet = content.ReadBytes(content.Left());
    if (kind != BodyKind::Packet || guest.stage != Stage::Present || content.Failed() ||
        packet.size() > kLargestPacket)
        return false;
    // A few roll calls pass in any case: a player who leaves waits for everybody's answer.
    if (IsListenedTo(guest) || (IsRollCall(packet) && guest.roll_calls.TrySpend(1, now_)))
        PassOn(guest.player.id, to, packet);
    return true;
}

bool HostEnd::IsListenedTo(const Guest& guest) const
{
    return !listened_to_ || std::ranges::count(*listened_to_, guest.player.id) > 0;
}

// Only during a flight is there a list. Those who fly may always reach each other.
bool HostEnd::TrySpendPacket(Guest& receiver, std::int32_t from)
{
    if (listened_to_ || from == kHostId) return true;
    const Allowance whole(kPacketsPerSecond, kPacketBurst, now_);
    // A full allowance is made only for a sender that this receiver has not heard yet; a known one
    // keeps what it has left. Each pair has its own, so one noisy guest does not use up another's.
    return receiver.senders.try_emplace(from, whole).first->second.TrySpend(1, now_);
}

void HostEnd::PassOn(std::int32_t from, std::int32_t to, Bytes packet)
{
    // One guest's flood must not fill another guest's link until it is cut.
    const std::size_t most_kept =
        from == kHostId ? kMostUnacknowledged : kMostUnacknowledged / 4 * 3;
    const auto IsReceiver = [=](std::int32_t id) {
        // Nothing goes back to its sender, even if it was addressed to everybody or to the sender
        // itself.
        return id != from && (to == kEverybody || to == id);
    };
    BeginBody(out_, BodyKind::Packet, from).WriteBytes(packet);
    if (IsReceiver(kHostId) && CountPosted() < kMostPosted) PostToGame(out_.Bytes());
    for (Guest& guest : guests_) {
        // TrySpendPacket comes last because it takes from the allowance, which must happen only
        // for packets that are really sent.
        if (guest.stage == Stage::Present && IsReceiver(guest.player.id) &&
            guest.hop.link.CountUnacknowledged() <= most_kept && TrySpendPacket(guest, from))
            guest.hop.link.Send(out_.Bytes());
    }
}

// ---- Players

void HostEnd::Rename(SessionPlayer& player, const SessionPlayer& names)
{
    SessionPlayer renamed = CleanReceivedPlayer(names);
    // The received names carry an id that the sender filled in, so the known one is put back.
    renamed.id = player.id;
    // Names that change nothing are not announced, which spares every link the news.
    if (std::ranges::equal(AsBytes(renamed), AsBytes(player))) return;
    player = renamed;
    TellAll(BodyKind::Renamed, player);
}

void HostEnd::Enlist(Guest& guest, const SessionPlayer& names)
{
    guest.player = CleanReceivedPlayer(names);
    guest.player.id = ++last_id_;
    // The order matters. The others are told before the stage changes, so the newcomer does not
    // get its own arrival as news. The welcome is made after the change, so its list of players
    // includes the newcomer.
    TellAll(BodyKind::Joined, guest.player);
    guest.stage = Stage::Present;
    guest.stage_end.reset();
    guest.hop.link.Send(MakeWelcome(guest.player.id));
}

void HostEnd::Dismiss(Guest& guest)
{
    // Set first, so that the news of the departure skips the guest itself and PassOn sends it
    // nothing more. Its link stays for up to 2 seconds so that earlier bodies can still be
    // acknowledged.
    guest.stage = Stage::Leaving;
    guest.stage_end = now_ + kLongestLeaving;
    // Drops the allowances that other guests kept for this sender, which would otherwise pile up,
    // as each new player gets a new id.
    for (Guest& other : guests_) other.senders.erase(guest.player.id);
    TellAll(BodyKind::Left, guest.player);
}

Bytes HostEnd::MakeWelcome(std::int32_t id)
{
    BeginBody(out_, BodyKind::Welcome, id, game_, self_);
    for (const Guest& guest : guests_)
        if (guest.stage == Stage::Present) out_.Write(guest.player);
    // The result is a view of out_ and holds only until the next body is begun there.
    return out_.Bytes();
}

void HostEnd::TellAll(BodyKind news, const SessionPlayer& player)
{
    BeginBody(out_, news, player);
    // The host's game gets news of players however far behind it is, unlike the packets in PassOn.
    // That is why renamings and new links are limited before they come here.
    PostToGame(out_.Bytes());
    for (Guest& guest : guests_)
        if (guest.stage == Stage::Present) guest.hop.link.Send(out_.Bytes());
}
