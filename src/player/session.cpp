/*
 * Counts who still takes part and decides from the players' states when the mission is over, a
 * flag that is set here but not cleared.
 */
#include "player/session.h"

#include <algorithm>

#include "player/seats.h"
#include "profile/pilot_record.h"
#include "world/world.h"

void NoteActivePlayers()
{
    local_flight.active_players =
        static_cast<int>(std::ranges::count_if(world.players, [](const PlayerRecord& player) {
            return player.state == PlayerState::Flying || player.state == PlayerState::Out;
        }));
}

bool CheckSessionOver()
{
    NoteActivePlayers();
    if (CountFlyingPlayers() == 0 || GetOwnPlayer().state == PlayerState::Absent)
        world.mission.over = 1;
    return world.mission.over != 0;
}

void MarkPlayerGone(int slot)
{
    const std::int32_t id = world.players[slot].net_player_id;
    const auto seat = std::ranges::find(pilot.slots, id, &LaunchSlot::player_id);
    // The id 0 is passed over, even if a seat holds it.
    if (id != 0 && seat != pilot.slots.end()) seat->left = 1;
}
