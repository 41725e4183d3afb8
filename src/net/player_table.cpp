/*
 * Keeps the table of those who fly and carries the session from the menus into the flight and
 * back. TakeOverNetwork enters the players who have a mission seat and greets the host, who waits
 * for all greetings and then sends its table; the guests put that in place of their own, so that
 * an index means the same player everywhere. A guest who joins a flight in progress keeps the
 * table it has built. A player who leaves keeps his place and loses only the mark `present`, so
 * the indexes of the others do not shift. GiveBackNetwork empties the table and restores the
 * menus' rules.
 */
#include "net/player_table.h"

#include <algorithm>
#include <array>

#include "net/flight_messages.h"
#include "net/network.h"
#include "profile/pilot_record.h"

namespace {

struct {
    std::array<NetPlayerEntry, kMostNetPlayers> entries;
    int count;
} table;

constexpr int kPatience = 60;            // seconds without any message
constexpr std::int32_t kOnlyPlayer = 1;  // the id in a flight alone

// Visitors must not crowd out those who fly.
void ListenOnlyToTable()
{
    // A copy of the ids as they are now, so it must be made after the table has been filled.
    std::vector<std::int32_t> ids;
    for (const NetPlayerEntry& entry : GetNetPlayerTable()) ids.push_back(entry.id);
    network.session.ListenOnlyTo(std::move(ids));
}

bool StartAlone(const NetworkStart& start)
{
    NetPlayerEntry& self = table.entries[0];
    // Without an open session this is kOnlyPlayer, so a flight alone needs no network.
    self.id = GetLocalPlayerId();
    self.present = 1;
    SetText(self.tag, start.launch_text);
    SetText(self.name, start.pilot_name);
    table.count = 1;
    ListenOnlyToTable();
    return true;
}

// Enters everybody of the session who has a seat in the mission.
void EnterSessionPlayers()
{
    for (const SessionPlayer& player : network.session.Players()) {
        // Visitors have no seat and get no place. Once the table is full, further players are
        // passed over.
        if (table.count == kMostNetPlayers || !HasMissionSeat(player.id)) continue;
        NetPlayerEntry& entry = table.entries[table.count++];
        // Must be set before RenameNetPlayer, which finds the entry by this id.
        entry.id = player.id;
        entry.present = 1;
        RenameNetPlayer(player);
    }
}

// Waits until each player's flight engine has said hello or has left.
bool AwaitPlayers()
{
    std::array<bool, kMostNetPlayers> here{};
    // Moves on only past a player who has said hello or is gone. A hello from one further down is
    // noted meanwhile, so the order in which they come does not matter.
    for (int player = 0; player < table.count;) {
        if (here[player] || !IsNetPlayerPresent(player)) {
            ++player;
            continue;
        }
        const auto message = WaitNetMessage(kPatience);
        // The 60 s start afresh with each message, whoever sent it.
        if (!message) return false;
        const int from = FindNetPlayer(message->from);
        if (message->type == kHello && from < kMostNetPlayers) here[from] = true;
    }
    return true;
}

void SendPlayerTable()
{
    ByteWriter message;
    // The count goes first because the guests take exactly that many entries after it.
    message.Write(std::int32_t{kPlayerCount});
    message.Write(std::int32_t{table.count});
    SendNetMessage(kEverybody, message.Bytes());
    for (std::int32_t place = 0; place < table.count; ++place) {
        message.Bytes().clear();
        message.Write(std::int32_t{kPlayerEntry});
        message.Write(place);
        message.Write(table.entries[place]);
        SendNetMessage(kEverybody, message.Bytes());
    }
    SendNetMessage(kEverybody, kBareMessage<kNothing>);  // its packet repeats the last entry
}

bool TakePlayerEntry(ByteReader content)
{
    const auto place = content.Read<std::int32_t>();
    const auto sent = content.Read<NetPlayerEntry>();
    // The place comes from the network and is used as an index, so it must lie within the count
    // announced before.
    if (content.Failed() || place < 0 || place >= table.count) return false;
    NetPlayerEntry& entry = table.entries[place];
    entry.id = sent.id;
    // The notice that a player has left may have come before the table.
    entry.present = sent.present == 1 && network.session.IsPlayer(sent.id);
    SetText(entry.tag, GetText(sent.tag));
    SetReceivedText(entry.name, sent.name);
    return true;
}

// Waits for the host's next message of a type.
std::optional<NetMessage> AwaitHost(TransportMessage type)
{
    // Drops whatever else comes before the wanted message. Each message renews the patience, so
    // the whole wait may last longer than 60 s.
    while (const auto message = WaitNetMessage(kPatience))
        if (message->type == type && message->from == GetHostPlayerId()) return message;
    return std::nullopt;
}

bool TakeHostsTable()
{
    const auto head = AwaitHost(kPlayerCount);
    if (!head) return false;
    const auto count = ByteReader(head->content).Read<std::int32_t>();
    // Checked before it becomes table.count, which bounds the access to the entries from then on.
    if (count < 1 || count > kMostNetPlayers) return false;
    // Discards the guest's own table, whose order may differ from the host's.
    table = {.entries = {}, .count = count};
    for (int missing = count; missing > 0; --missing) {
        const auto message = AwaitHost(kPlayerEntry);
        if (!message || !TakePlayerEntry(ByteReader(message->content))) return false;
    }
    // A table without the local player is of no use to him, so the start fails.
    return FindNetPlayer(GetLocalPlayerId()) < kMostNetPlayers;
}

}  // namespace

bool TakeOverNetwork(const NetworkStart& start)
{
    table = {};
    network.transport.ForgetServerFrames();
    network.transport.SetRules(kFlightRules);
    // Comes before the test for an open session, because a flight alone needs none.
    if (start.player_count == 1 && start.host) return StartAlone(start);
    if (!network.session.IsOpen()) return false;

    EnterSessionPlayers();
    ListenOnlyToTable();
    // The host sends one to itself too, since AwaitPlayers waits for every present entry, its own
    // included.
    SendNetMessage(GetHostPlayerId(), kBareMessage<kHello>);
    SendNetMessage(GetHostPlayerId(), kBareMessage<kNothing>);  // its packet repeats the hello
    // No table is awaited in a flight in progress; it is enough that the local player has a seat.
    if (!IsNetHost() && start.in_progress)
        return FindNetPlayer(GetLocalPlayerId()) < kMostNetPlayers;
    if (!IsNetHost()) return TakeHostsTable();
    if (!AwaitPlayers()) return false;
    if (table.count > 1) SendPlayerTable();
    return true;
}

void GiveBackNetwork()
{
    table = {};
    network.transport.SetRules(kMenuRules);
    // Otherwise the silence of the flight would count towards the 45 s after which the menus give
    // a player up.
    network.transport.MarkAllAsHeard();
    // Lifts the limit set by ListenOnlyToTable, so that visitors are heard again.
    network.session.ListenOnlyTo(std::nullopt);
    // A session that ended in flight is no longer watched by CheckFrontNetTimeouts, so the menus
    // get the news from here.
    if (network.session.IsOver()) network.transport.QueueAs(GetLocalPlayerId(), kHostLost);
}

std::span<const NetPlayerEntry> GetNetPlayerTable()
{
    return std::span(table.entries).first(static_cast<std::size_t>(table.count));
}

// Gives 1 even while the table is empty.
int GetNetPlayerCount()
{
    return std::max(table.count, 1);
}

bool IsNetPlayerPresent(int player)
{
    return player >= 0 && player < table.count && table.entries[player].present;
}

int CountActivePlayers()
{
    return static_cast<int>(std::ranges::count(GetNetPlayerTable(), 1, &NetPlayerEntry::present));
}

// Returns kMostNetPlayers, one past the last place, when no entry has the id. Compare with that
// before using the result as an index.
int FindNetPlayer(std::int32_t id)
{
    return static_cast<int>(std::ranges::find(table.entries, id, &NetPlayerEntry::id) -
                            table.entries.begin());
}

std::string_view GetNetPlayerName(int player)
{
    return player >= 0 && player < table.count ? GetText(table.entries[player].name) : "";
}

void RenameNetPlayer(const SessionPlayer& player)
{
    const int index = FindNetPlayer(player.id);
    if (index == kMostNetPlayers) return;
    NetPlayerEntry& entry = table.entries[index];
    SetText(entry.tag, GetText(player.tag));
    SetText(entry.name, GetText(player.name));
}

void MarkNetPlayerGone(std::int32_t id)
{
    const int index = FindNetPlayer(id);
    if (index < kMostNetPlayers) table.entries[index].present = 0;
}

// The id 0 is ruled out first, so that a slot with player_id 0 gives nobody a seat.
bool HasMissionSeat(std::int32_t id)
{
    return id != 0 &&
           std::ranges::find(pilot.slots, id, &LaunchSlot::player_id) != pilot.slots.end();
}

std::int32_t GetLocalPlayerId()
{
    return network.session.IsOpen() ? network.session.LocalId() : kOnlyPlayer;
}

std::int32_t GetHostPlayerId()
{
    return network.session.IsOpen() ? network.session.HostId() : kOnlyPlayer;
}

// Without an open session both ids are kOnlyPlayer, so whoever flies alone is the host.
bool IsNetHost()
{
    return GetLocalPlayerId() == GetHostPlayerId();
}
