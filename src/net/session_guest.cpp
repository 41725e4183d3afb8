// A guest's side of a session.
#include <algorithm>

#include "net/session.h"
#include "platform/clock.h"

void Session::TendHost(std::uint32_t now)
{
    constexpr std::uint32_t kWhileJoining = 250, kUsually = 1000;
    if (state_ != State::Open && state_ != State::Joining) return;
    // The differences are unsigned and stay right when the clock wraps: from 0xFFFFFF00 to 0x10 is
    // 272 ms. Silence ends only an open session; a guest that is still joining goes on calling.
    if (state_ == State::Open && now - last_heard_ > kLongestSessionSilence) {
        EndSession();
        return;
    }
    // A last_sent_ of 0 means that nothing was sent yet, so the first call goes out at once.
    if (last_sent_ && now - last_sent_ < (state_ == State::Joining ? kWhileJoining : kUsually))
        return;
    last_sent_ = now;
    // The key comes with the welcome. Until then the request to join is repeated. Afterwards each
    // message tells the host which list this guest has, and the quick pace lasts until the first
    // list is in.
    if (key_) {
        ByteWriter& out = Begin(SessionMessage::Alive, key_);
        out.Write(list_number_);
        out.Write(self_);
    } else {
        Begin(SessionMessage::Join, ticket_).Write(instance_);
    }
    socket_.Send(host_address_, out_.Bytes());
}

Session::Received Session::TakeAsGuest(Message& message)
{
    if (message.from != host_address_) return {};
    // A welcome counts once, and only if it returns the ticket of this guest's own request. A
    // second copy finds key_ set and changes nothing.
    if (message.kind == SessionMessage::Welcome && state_ == State::Joining && !key_ &&
        message.key == ticket_) {
        TakeWelcome(message);
        return {};
    }
    if (!key_ || message.key != key_) return {};
    // Only messages with the right key count as a sign of life from the host.
    last_heard_ = platform::NowMs();
    switch (message.kind) {
        case SessionMessage::Players:
            TakePlayers(message.content);
            return {};
        case SessionMessage::Leave:
            EndSession();
            return {};
        case SessionMessage::Packet:
            return TakeHostsPacket(message.content);
        default:
            return {};
    }
}

void Session::TakeWelcome(Message& welcome)
{
    const auto key = welcome.content.Read<std::uint32_t>();
    const auto id = welcome.content.Read<std::int32_t>();
    const auto host_id = welcome.content.Read<std::int32_t>();
    const auto instance = welcome.content.Read<std::uint32_t>();
    const auto game = welcome.content.Read<SessionText>();
    // All is checked before anything is stored, so after a bad welcome the guest goes on asking. A
    // key of 0 is refused because it stands for having none.
    if (welcome.content.Failed() || key == 0 || id <= 0 || host_id <= 0 || id == host_id) return;
    key_ = key;
    local_id_ = self_.id = id;
    host_id_ = host_id;
    instance_ = instance;
    SessionText name;
    SetReceivedText(name, game);
    game_ = GetText(name);
    last_heard_ = platform::NowMs();
    // Makes TendHost answer at once instead of after the usual pause. The state stays Joining
    // until a list arrives.
    last_sent_ = 0;
    TendHost(last_heard_);
}

void Session::TakePlayers(ByteReader& content)
{
    const auto number = content.Read<std::int32_t>();
    // Every list is complete and replaces the one before, so lost ones do no harm: after number 5,
    // number 7 is taken without 6, while 5 or 4 is ignored.
    const std::size_t count = content.Left() / sizeof(SessionPlayer);
    if (content.Failed() || content.Left() % sizeof(SessionPlayer) || count > members_.size() ||
        number <= list_number_)
        return;
    // The entries are checked in a copy, so a bad one in the middle leaves the members as they
    // were.
    std::array<SessionPlayer, kMostSessionPlayers> list{};
    for (SessionPlayer& player : std::span(list).first(count)) {
        player = content.Read<SessionPlayer>();
        if (player.id <= 0 || player.id == kGameGroup) return;
        // The texts are copied out first because they are written back into the same arrays.
        const auto tag = LoadArray<char, sizeof player.tag>(player.tag);
        const auto name = LoadArray<char, sizeof player.name>(player.name);
        SetText(player.tag, GetText(tag));
        SetReceivedText(player.name, name);
    }
    const auto players = std::span(list).first(count);
    const auto Holds = [players](std::int32_t id) {
        return std::ranges::find(players, id, &SessionPlayer::id) != players.end();
    };
    if (!Holds(host_id_)) return;
    // A valid list without this player means that the host no longer counts it in.
    if (!Holds(local_id_)) {
        EndSession();
        return;
    }
    list_number_ = number;
    for (Member& member : members_)
        if (member.stage == Stage::Present && !Holds(member.player.id)) Leave(member);
    for (const SessionPlayer& player : players) {
        if (Member* member = FindMember(player.id)) {
            // A change that is already marked stays marked when the next list brings no further
            // one.
            member->renamed |= std::memcmp(&member->player, &player, sizeof player) != 0;
            member->player = player;
        } else if (Member* place = FindFreePlace()) {
            Enter(*place, player);
        }
    }
    // Only a list opens the session, not the welcome, so the members are known by then.
    state_ = State::Open;
}

Session::Received Session::TakeHostsPacket(ByteReader& content)
{
    const auto from = content.Read<std::int32_t>();
    const auto to = content.Read<std::int32_t>();
    const auto packet = content.ReadBytes(content.Left());
    if (content.Failed() || packet.size() > kLargestPacket) return {};
    if (to != local_id_ && to != kEverybody && to != kGameGroup) return {};
    // The host sends on what others wrote, so the sender is named in the packet. Its own packets
    // coming back and those of unknown players are dropped.
    if (from == local_id_ || (from != host_id_ && !IsPlayer(from))) return {};
    return SessionPacket{from, packet};
}

void Session::EndSession()
{
    // A guest that never got in ends as Closed. One that was in ends as Over, and each other
    // player who was present leaves.
    state_ = state_ == State::Joining ? State::Closed : State::Over;
    for (Member& member : members_)
        if (member.stage == Stage::Present && member.player.id != local_id_) Leave(member);
}
