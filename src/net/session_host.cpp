// The host's side of a session.
#include <algorithm>

#include "net/session.h"
#include "platform/clock.h"

// Drops guests who have been silent too long: kLongestSessionSilence for one who is present, five
// seconds for one who is only invited. The unsigned subtraction survives a wrap of the clock, but
// `now` must not be older than a guest's last_heard, since a difference of minus one would count
// as the longest silence there is.
void Session::TendGuests(std::uint32_t now)
{
    constexpr std::uint32_t kLongestInvitation = 5000;
    bool left = false;
    for (Member& guest : members_) {
        if (!guest.key || guest.stage == Stage::Gone) continue;
        const bool present = guest.stage == Stage::Present;
        if (now - guest.last_heard <= (present ? kLongestSessionSilence : kLongestInvitation))
            continue;
        Leave(guest);
        left |= present;
    }
    // Those who were only invited did not stand in the list that SendPlayers writes, so their
    // going changes nothing for the others.
    if (left) TellPlayers();
}

Session::Received Session::TakeAsHost(Message& message)
{
    if (message.kind == SessionMessage::Search) {
        AnswerSearch(message);
        return {};
    }
    if (message.kind == SessionMessage::Join) {
        AnswerJoin(message);
        return {};
    }
    const auto guest = std::ranges::find_if(members_, [&message](const Member& member) {
        return member.key && member.stage != Stage::Gone && member.key == message.key &&
               member.address == message.from;
    });
    if (guest == members_.end()) {
        // Somebody who has been away for too long, or takes this game for another.
        if (message.kind != SessionMessage::Alive) return {};
        Begin(SessionMessage::Leave, message.key);
        socket_.Send(message.from, out_.Bytes());
        return {};
    }
    // Whatever kind of message has come, it ends the silence that TendGuests measures.
    guest->last_heard = platform::NowMs();
    switch (message.kind) {
        case SessionMessage::Alive:
            AnswerAlive(*guest, message.content);
            return {};
        case SessionMessage::Leave:
            Leave(*guest);
            TellPlayers();
            return {};
        case SessionMessage::Packet:
            return TakeGuestsPacket(*guest, message.content);
        default:
            return {};
    }
}

void Session::AnswerSearch(const Message& search)
{
    ByteWriter& out = Begin(SessionMessage::Found, search.key);
    out.Write(instance_);
    // Guests who are invited but have not shown themselves yet don't count.
    out.Write(
        static_cast<std::uint8_t>(std::ranges::count(members_, Stage::Present, &Member::stage)));
    out.WriteText(game_, SessionText().size());
    socket_.Send(search.from, out.Bytes());
}

// A guest who has not heard the answer asks again, and gets the same one.
void Session::AnswerJoin(Message& join)
{
    const auto instance = join.content.Read<std::uint32_t>();
    if (join.content.Failed() || (instance != 0 && instance != instance_)) return;
    // Compares the ticket, since a guest learns his key only from the Welcome, which may have been
    // lost.
    const auto same = std::ranges::find_if(members_, [&join](const Member& member) {
        return member.key && member.ticket == join.key && member.address == join.from;
    });
    Member* guest = same == members_.end() ? FindFreePlace() : &*same;
    if (!guest || guest->stage == Stage::Gone) return;
    // Key and id are made once for each invitation. A repeated Join skips this and doesn't renew
    // last_heard either, so the five seconds run from the first.
    if (guest->stage == Stage::Free) {
        *guest = {.stage = Stage::Invited,
                  .address = join.from,
                  .ticket = join.key,
                  .key = MakeSessionKey(),
                  .last_heard = platform::NowMs()};
        guest->player.id = ++last_id_;
    }
    ByteWriter& out = Begin(SessionMessage::Welcome, join.key);
    out.Write(guest->key);
    out.Write(guest->player.id);
    out.Write(host_id_);
    out.Write(instance_);
    out.WriteText(game_, SessionText().size());
    socket_.Send(join.from, out.Bytes());
}

// Only now is it sure that he is where he said he was.
void Session::AnswerAlive(Member& guest, ByteReader& content)
{
    const auto known_list = content.Read<std::int32_t>();
    const auto told = content.Read<SessionPlayer>();
    if (content.Failed()) return;

    // The id is the host's own, whatever the guest has sent. The rest starts as zeros because
    // memcmp below compares each byte, even those behind the end of a text.
    SessionPlayer player{guest.player.id, {}, {}};
    SetText(player.tag, GetText(told.tag));
    SetReceivedText(player.name, told.name);
    if (guest.stage == Stage::Invited) {
        Enter(guest, player);
        TellPlayers();
    } else if (std::memcmp(&player, &guest.player, sizeof player) != 0) {
        guest.player = player;
        guest.renamed = true;
        TellPlayers();
    } else if (known_list != list_number_) {
        // The guest names another list than the current one, say 6 when the host is at 7. Sending
        // it now makes up for a Players message that got lost.
        SendPlayers(guest);
    } else {
        Begin(SessionMessage::Alive, guest.key);
        socket_.Send(guest.address, out_.Bytes());
    }
}

Session::Received Session::TakeGuestsPacket(const Member& guest, ByteReader& content)
{
    const auto from = content.Read<std::int32_t>();
    const auto to = content.Read<std::int32_t>();
    const auto packet = content.ReadBytes(content.Left());
    if (content.Failed() || packet.size() > kLargestPacket) return {};
    // A guest can speak only for himself, and only while he is present.
    if (guest.stage != Stage::Present || from != guest.player.id) return {};
    PassOn(from, to, packet);
    // With the host as 1, a packet from 2 to 3 is passed on and gives the host nothing, while one
    // to kEverybody does both.
    const bool for_host = to == kEverybody || to == kGameGroup || to == local_id_;
    return for_host ? Received({from, packet}) : Received();
}

void Session::PassOn(std::int32_t from, std::int32_t to, std::span<const std::uint8_t> packet)
{
    const bool to_all = to == kEverybody || to == kGameGroup;
    for (const Member& guest : members_) {
        const std::int32_t id = guest.player.id;
        if (guest.stage == Stage::Present && guest.key && id != from && (to_all || id == to))
            SendPacket(guest.address, guest.key, from, to, packet);
    }
}

void Session::SendPlayers(const Member& guest)
{
    ByteWriter& out = Begin(SessionMessage::Players, guest.key);
    out.Write(list_number_);
    for (const Member& member : members_)
        if (member.stage == Stage::Present) out.Write(member.player);
    socket_.Send(guest.address, out.Bytes());
}

void Session::TellPlayers()
{
    // Counted up before anything is sent, so that the copies carry the new number. Who misses his
    // still names the old one in his next Alive, and AnswerAlive sends the list again.
    ++list_number_;
    for (const Member& guest : members_)
        if (guest.stage == Stage::Present && guest.key) SendPlayers(guest);
}
