// Somebody joins a running game. The host gives him a place in the players' table; he loads the
// mission and reports himself; then everybody seats him with the same server frame, and the next
// comparison of the worlds brings him the host's.
#include <algorithm>

#include "net/flight_messages.h"
#include "net/player_table.h"
#include "profile/pilot_record.h"
#include "profile/settings.h"
#include "shell/netplay/flight_network.h"
#include "shell/netplay/world_sync.h"
#include "world/world.h"

void AdmitNewcomer(std::int32_t id)
{
    const bool may_join = HasWorldOfHost() && settings.game.in_progress_join;
    if (may_join && SeatNetPlayer(id) < kMostNetPlayers)
        SendPlayerTable(id);
    else
        RefuseNetPlayer(id);
}

void SeatNewcomer(int slot)
{
    const std::int32_t id = GetNetPlayerTable()[slot].id;
    TellStart(id);
    SendPlayerEntry(slot);
    // Between two server frames, and so at the same place for everybody.
    SendNetMessage(kEverybody, ComposeMessage(GameMessage::Newcomer, std::int32_t{slot}, id,
                                              GetStartReport(slot)));
}

void TakePlayersEntry(GameLetter& letter)
{
    TakePlayerEntry(letter.content);
}

namespace {

// The results name him, too.
void AddLaunchSlot(int slot, std::int32_t id, int rank)
{
    if (IsSessionMember(id)) return;
    const auto place = std::ranges::find(pilot.slots, 0, &LaunchSlot::player_id);
    if (place == pilot.slots.end()) return;
    *place = {};
    place->player_id = id;
    place->rank = rank;
    place->craft_choice = place->warhead_choice = place->beam_choice =
        place->countermeasure_choice = -1;
    SetText(place->name, GetNetPlayerName(slot));
}

}  // namespace

void TakeNewcomer(GameLetter& letter)
{
    const auto slot = letter.content.Read<std::int32_t>(), id = letter.content.Read<std::int32_t>();
    const auto report = letter.content.Read<StartReport>();
    if (letter.content.Failed() || slot < 0 || slot >= GetNetPlayerCount()) return;
    flight_network.peers[slot] = {};
    local_flight.dropped_at[slot].reset();
    local_flight.newcomers[slot] = {GetLastFrameTick(), id,
                                    static_cast<std::uint16_t>(report.display_mode),
                                    static_cast<std::uint16_t>(std::clamp(report.rank, 0, 24))};
    AddLaunchSlot(slot, id, report.rank);
}
