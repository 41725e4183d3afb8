#include "net/player_table.h"

#include <algorithm>
#include <array>

#include "base/bytes.h"
#include "profile/pilot_record.h"

namespace {

struct {
    std::array<NetPlayerEntry, kMostNetPlayers> entries;
    int count;
    std::int32_t local_id, host_id;
} table;

}  // namespace

bool InitNetwork(const NetworkStart& start)
{
    if (start.player_count != 1 || !start.host) return false;  // such games are still to come
    constexpr std::int32_t kOnlyPlayer = 1;
    NetPlayerEntry& self = table.entries[0];
    self.id = kOnlyPlayer;
    self.present = 1;
    SetText(self.long_name, start.launch_text);
    SetText(self.short_name, start.pilot_name);
    table.count = 1;
    table.local_id = table.host_id = kOnlyPlayer;
    return true;
}

void ExportNetState()
{
    table = {};
}

std::span<const NetPlayerEntry> GetNetPlayerTable()
{
    return std::span(table.entries).first(static_cast<std::size_t>(table.count));
}

int GetNetPlayerCount()
{
    return std::max(table.count, 1);
}

int FindNetPlayer(std::int32_t id)
{
    return static_cast<int>(std::ranges::find(table.entries, id, &NetPlayerEntry::id) -
                            table.entries.begin());
}

std::string_view GetNetPlayerName(int player)
{
    return player >= 0 && player < table.count ? GetText(table.entries[player].short_name) : "";
}

bool IsSessionMember(std::int32_t id)
{
    return id != 0 &&
           std::ranges::find(pilot.slots, id, &LaunchSlot::player_id) != pilot.slots.end();
}

std::int32_t GetLocalPlayerId()
{
    return table.local_id;
}

std::int32_t GetHostPlayerId()
{
    return table.host_id;
}

bool IsNetHost()
{
    return table.local_id == table.host_id;
}
