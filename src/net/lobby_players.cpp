// Who is in the menus' session, and what they tell each other.
#include <algorithm>
#include <utility>

#include "net/lobby_session.h"
#include "net/network.h"

namespace {

// The local player comes first, then the others in the order in which they came. In this table
// `present` tells who is admitted to the game.
struct {
    std::vector<NetPlayerEntry> players;
    // Set on the host alone and kept until TakeNewsOfLeaving reads it, so several departures
    // between two calls make one piece of news.
    bool admitted_player_left = false;
} table;

// The pointer leads into the vector, so it holds only until the next RefreshLobbyPlayers, which
// builds the table anew.
NetPlayerEntry* FindEntry(std::int32_t id)
{
    const auto entry = std::ranges::find(table.players, id, &NetPlayerEntry::id);
    return entry == table.players.end() ? nullptr : &*entry;
}

void HandleFrontNetSystemMessage(const NetMessage& notice)
{
    Transport& transport = network.transport;
    const auto player = ByteReader(notice.content).Read<SessionPlayer>();
    const bool host = IsLobbyHost();
    if (notice.type == SessionNotice::PlayerLeft) {
        // Asked before the refresh below, which drops the entry, and with it the mark, of a player
        // whom the session no longer lists.
        table.admitted_player_left |= host && IsAdmitted(player.id);
        transport.RemovePlayer(player.id);
        // The message goes to the local player, so that the loss of the host comes out of
        // ReceiveFrontNetMessage like any other message, while the notice itself does not.
        if (player.id == GetLobbyHostId())
            transport.Send(GetLobbyLocalId(), kBareMessage<kHostLost>);
    }
    RefreshLobbyPlayers();
    // Sent after the refresh, so that the count is the new one. The newcomer's JoinLobbySession
    // waits for this message before it succeeds.
    if (notice.type == SessionNotice::PlayerJoined && host)
        transport.SendSessionState(player.id, static_cast<int>(table.players.size()));
}

// Deals with a player from whom nothing comes, though the link may still be up.
void LookForSilence(std::int32_t id, TransportMessage message)
{
    constexpr std::uint32_t kLongestSilence = 45'000;
    Transport& transport = network.transport;
    // The unsigned difference stays right when the clock wraps around.
    if (platform::NowMs() - transport.LastHeard(id) <= kLongestSilence) return;
    // Starts the 45 s afresh. Without this the same silence would be reported again at each pump.
    transport.MarkAsHeard(id);
    if (IsLobbyHost()) transport.Send(id, kBareMessage<kSilence>);
    transport.QueueAs(id, message);
}

void CheckFrontNetTimeouts()
{
    if (!IsLobbyHost()) {
        // A guest watches nobody but the host, and stops once the session is over. The host,
        // below, watches the admitted players and lets visitors be silent.
        if (!network.session.IsOver()) LookForSilence(GetLobbyHostId(), kHostLost);
        return;
    }
    for (const NetPlayerEntry& player : table.players)
        if (player.present && player.id != GetLobbyLocalId())
            LookForSilence(player.id, kPlayerLost);
}

// A visitor who sends without end would hold up the others.
void LimitVisitors()
{
    // With the empty ones counted, 40 places hold 20 messages.
    constexpr std::size_t kMostQueued = 40;  // including the empty one that follows each message
    for (const NetPlayerEntry& player : table.players)
        if (IsVisitor(player.id)) network.transport.DropQueuedBeyond(player.id, kMostQueued);
}

}  // namespace

// ---- Messages

void PumpFrontNetwork()
{
    if (!network.session.IsOpen()) return;
    network.transport.ReceiveNetPackets();
    // The order matters: visitors' messages are cut as soon as they are in, before the menus read
    // the queue, and silence is judged last, so that packets which waited through a long frame
    // still count as heard.
    LimitVisitors();
    network.transport.SendDueKeepAlives();
    CheckFrontNetTimeouts();
}

void SendFrontNetMessage(std::int32_t to, std::span<const std::uint8_t> message)
{
    network.transport.Send(to, message);
}

std::optional<NetMessage> ReceiveFrontNetMessage()
{
    if (!network.session.IsOpen()) return std::nullopt;
    PumpFrontNetwork();
    // Notices of the session are dealt with here and not returned. The loop goes on until a
    // message from elsewhere turns up or the queue is empty.
    while (const auto message = network.transport.GetNextNetMessage()) {
        if (message->from != kFromSession) return message;
        HandleFrontNetSystemMessage(*message);
    }
    return std::nullopt;
}

bool HasLobbyPlayerJoined()
{
    constexpr std::size_t kTooManyToLook = 512;
    PumpFrontNetwork();
    // Only looks: the notice stays queued, and the table changes when ReceiveFrontNetMessage gets
    // to it. With more than 512 messages the search is skipped.
    return network.transport.CountQueued() > kTooManyToLook ||
           network.transport.IsQueued(SessionNotice::PlayerJoined);
}

// ---- Players

void RefreshLobbyPlayers()
{
    // The old table is set aside because the session knows nothing of admission: names and tags
    // are read anew, while the mark is carried over by id. A newcomer has no old entry and starts
    // with 0, as a visitor.
    const auto known = std::exchange(table.players, {});
    const std::int32_t self = GetLobbyLocalId();
    for (const SessionPlayer& player : network.session.Players()) {
        NetPlayerEntry entry{{}, {}, player.id, 0};
        std::ranges::copy(player.tag, entry.tag);
        std::ranges::copy(player.name, entry.name);
        const auto before = std::ranges::find(known, player.id, &NetPlayerEntry::id);
        if (before != known.end()) entry.present = before->present;
        table.players.insert(player.id == self ? table.players.begin() : table.players.end(),
                             entry);
    }
}

// The view ends with the next refresh, which ReceiveFrontNetMessage may cause, so it must not be
// kept across that call.
std::span<const NetPlayerEntry> GetLobbyPlayerTable()
{
    return table.players;
}

const NetPlayerEntry* FindLobbyPlayer(std::int32_t id)
{
    return FindEntry(id);
}

int GetLobbyPlayerRank(const NetPlayerEntry& player)
{
    // Rank 0 is stored as the character 1, and a tag that begins with 0 gives -1.
    return player.tag[0] - 1;  // see MakeRankTag
}

// Changes the session only. The table shows the new name after the next RefreshLobbyPlayers.
void SetLobbyPlayerName(std::string_view name, int rank)
{
    network.session.Rename({name, MakeRankTag(rank)});
}

void ForgetAbsentPeers()
{
    network.transport.RemoveAbsentPlayers();
}

void RemoveLobbyPlayer(std::int32_t id, std::uint32_t delay)
{
    network.session.Remove(id, delay);
}

bool AllowPasswordTry(std::int32_t id)
{
    if (network.session.SpendPasswordTry(id)) return true;
    RemoveLobbyPlayer(id);
    return false;
}

bool IsLobbyHost()
{
    return network.session.IsHost();
}

std::int32_t GetLobbyLocalId()
{
    return network.session.LocalId();
}

std::int32_t GetLobbyHostId()
{
    return network.session.HostId();
}

bool AdmitPlayer(std::int32_t id)
{
    NetPlayerEntry* entry = FindEntry(id);
    if (entry) entry->present = 1;
    return entry;
}

void ClearAdmission(std::int32_t id)
{
    if (NetPlayerEntry* entry = FindEntry(id)) entry->present = 0;
}

void ClearAllAdmissions()
{
    for (NetPlayerEntry& entry : table.players) entry.present = 0;
}

bool IsAdmitted(std::int32_t id)
{
    const NetPlayerEntry* entry = FindLobbyPlayer(id);
    return entry && entry->present;
}

// Also true of an id that is not in the table, since IsAdmitted finds no entry for it.
bool IsVisitor(std::int32_t id)
{
    return !IsAdmitted(id) && id != GetLobbyLocalId() && id != GetLobbyHostId();
}

// The local player counts only when he has been admitted like the others.
int CountAdmittedPlayers()
{
    return static_cast<int>(std::ranges::count(table.players, 1, &NetPlayerEntry::present));
}

bool TakeNewsOfLeaving()
{
    return std::exchange(table.admitted_player_left, false);
}

// ---- Lines

int GetPeerPing(std::int32_t id)
{
    return network.transport.links.GetPing(id);
}

void SetPeerPing(std::int32_t id, int milliseconds)
{
    network.transport.links.SetPing(id, milliseconds);
}

LinkCounters GetPeerCounters(std::int32_t id)
{
    return network.session.GetCounters(id) + network.transport.links.GetCounters(id);
}

void SetPeerCounters(std::int32_t id, const LinkCounters& counters)
{
    network.transport.links.SetCounters(id, counters);
}

int GetPeerLossRate(std::int32_t id)
{
    // The host adds what its own session has counted. A guest leaves its session's count out and
    // rates only the counters in the links, where SetPeerCounters puts them.
    return GetLossRate(IsLobbyHost() ? GetPeerCounters(id)
                                     : network.transport.links.GetCounters(id));
}
