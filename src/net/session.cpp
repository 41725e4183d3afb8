#include "net/session.h"

#include <algorithm>
#include <random>

#include "platform/clock.h"

std::uint32_t MakeSessionKey()
{
    static std::random_device random;
    for (;;)
        if (const std::uint32_t key = random()) return key;
}

void SetReceivedText(std::span<char> field, std::span<const char> received)
{
    SetText(field, GetText(received));
    std::ranges::replace_if(
        field, [](char letter) { return letter > 0 && letter < ' '; }, ' ');
}

// ---- Opening and closing

bool Session::Start(std::uint16_t port, const Self& self)
{
    Close();
    *this = Session();
    SetSelf(self);
    return socket_.Open(port);
}

bool Session::Host(std::string_view game, const Self& self, std::uint16_t port)
{
    if (!Start(port, self)) return false;
    state_ = State::Open;
    game_ = game.substr(0, SessionText().size() - 1);
    instance_ = MakeSessionKey();
    local_id_ = host_id_ = self_.id = ++last_id_;
    Enter(members_[0], self_);
    return true;
}

bool Session::Join(const platform::NetAddress& host, std::uint32_t instance, const Self& self)
{
    if (!Start(0, self)) return false;
    state_ = State::Joining;
    host_address_ = host;
    instance_ = instance;
    ticket_ = MakeSessionKey();
    return true;
}

void Session::Close()
{
    // Nobody answers, and one of them will arrive.
    constexpr int kTimes = 3;
    for (int time = 0; time < kTimes; ++time) {
        if (IsHost()) {
            for (const Member& guest : members_) {
                if (!guest.key) continue;
                Begin(SessionMessage::Leave, guest.key);
                socket_.Send(guest.address, out_.Bytes());
            }
        } else if (key_) {
            Begin(SessionMessage::Leave, key_);
            socket_.Send(host_address_, out_.Bytes());
        }
    }
    socket_.Close();
    state_ = State::Closed;
    members_ = {};
    local_id_ = host_id_ = 0;
}

// ---- Players

bool Session::IsPlayer(std::int32_t id) const
{
    return std::ranges::any_of(members_, [id](const Member& member) {
        return member.stage == Stage::Present && member.player.id == id;
    });
}

std::vector<SessionPlayer> Session::Players() const
{
    std::vector<SessionPlayer> players;
    for (const Member& member : members_)
        if (member.stage == Stage::Present) players.push_back(member.player);
    std::ranges::sort(players, {}, &SessionPlayer::id);
    return players;
}

void Session::SetSelf(const Self& self)
{
    SetText(self_.name, self.name);
    SetText(self_.tag, self.tag);
}

void Session::Rename(const Self& self)
{
    if (!IsOpen()) return;
    SetSelf(self);
    last_sent_ = 0;
    if (!IsHost()) return;
    Member& member = *FindMember(local_id_);
    member.player = self_;
    member.renamed = true;
    TellPlayers();
}

Session::Member* Session::FindFreePlace()
{
    const auto place = std::ranges::find(members_, Stage::Free, &Member::stage);
    return place == members_.end() ? nullptr : &*place;
}

Session::Member* Session::FindMember(std::int32_t id)
{
    const auto member = std::ranges::find_if(members_, [id](const Member& place) {
        return place.stage == Stage::Present && place.player.id == id;
    });
    return member == members_.end() ? nullptr : &*member;
}

void Session::Enter(Member& place, const SessionPlayer& player)
{
    place.stage = Stage::Present;
    place.player = player;
    place.announced = player.id == local_id_;  // who need not hear it of himself
}

void Session::Leave(Member& member)
{
    if (member.announced)
        member.stage = Stage::Gone;
    else
        member = {};
}

Session::Received Session::TakeNotice()
{
    const auto Tell = [this](SessionNotice::Kind kind, const Member& member) {
        notice_ = {kind, member.player};
        const auto* bytes = reinterpret_cast<const std::uint8_t*>(&notice_);
        return SessionPacket{kFromSession, {bytes, sizeof notice_}};
    };
    for (Member& member : members_) {
        if (member.stage == Stage::Gone) {
            const auto notice = Tell(SessionNotice::PlayerLeft, member);
            member = {};
            return notice;
        }
        if (member.stage != Stage::Present) continue;
        if (!std::exchange(member.announced, true))
            return Tell(SessionNotice::PlayerJoined, member);
        if (std::exchange(member.renamed, false)) return Tell(SessionNotice::PlayerRenamed, member);
    }
    return {};
}

// ---- Packets

ByteWriter& Session::Begin(SessionMessage kind, std::uint32_t key)
{
    return BeginMessage(out_, kind, key);
}

void Session::SendPacket(const platform::NetAddress& to, std::uint32_t key, std::int32_t from,
                         std::int32_t addressee, std::span<const std::uint8_t> packet)
{
    ByteWriter& out = Begin(SessionMessage::Packet, key);
    out.Write(from);
    out.Write(addressee);
    out.WriteBytes(packet);
    socket_.Send(to, out.Bytes());
}

bool Session::Send(std::int32_t to, std::span<const std::uint8_t> packet)
{
    if (state_ != State::Open || packet.size() > kLargestPacket) return false;
    if (to != kEverybody && to != kGameGroup && !IsPlayer(to)) return false;
    if (IsHost())
        PassOn(local_id_, to, packet);
    else
        SendPacket(host_address_, key_, local_id_, to, packet);
    return true;
}

Session::Received Session::Receive()
{
    const std::uint32_t now = platform::NowMs();
    if (IsHost())
        TendGuests(now);
    else
        TendHost(now);
    if (const auto notice = TakeNotice()) return notice;
    while (const auto datagram = socket_.Receive(in_)) {
        if (const auto packet = Take(*datagram)) return packet;
        if (const auto notice = TakeNotice()) return notice;
    }
    return {};
}

Session::Received Session::Take(const platform::Datagram& datagram)
{
    ByteReader content(datagram.bytes);
    const auto protocol = content.Read<std::uint32_t>();
    const auto kind = content.Read<SessionMessage>();
    const auto key = content.Read<std::uint32_t>();
    if (content.Failed() || protocol != kSessionProtocol) return {};
    Message message{kind, key, datagram.from, content};
    return IsHost() ? TakeAsHost(message) : TakeAsGuest(message);
}
