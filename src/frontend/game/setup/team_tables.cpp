/*
 * Keeps lobby.teams, a table with a row of player ids for each team, in which 0 marks a free place
 * and the first place is the leader's. PlaceInTeam, ClearTeams and AssignTeamsRandomly change the
 * table and send a message about it, while InsertInTeam, RemoveFromTeams and AssignTeamsInTurn
 * change it on this machine alone. Both ways of dealing players out read the front of the player
 * table, so CompactPlayerTable has to run before them.
 */
#include "frontend/game/setup/team_tables.h"

#include <algorithm>
#include <numeric>
#include <utility>

#include "frontend/game/lobby/lobby_flow.h"
#include "frontend/game/lobby/lobby_wire.h"
#include "frontend/game/setup/setup_parts.h"
#include "frontend/shared/lobby_send.h"
#include "frontend/shared/selection.h"
#include "frontend/ui/front_shell.h"
#include "net/lobby_session.h"
#include "profile/pilot_record.h"

namespace {

std::size_t CountTeams()
{
    return static_cast<std::size_t>(selection.teams);
}

std::size_t CountPlaces(std::size_t team)
{
    return static_cast<std::size_t>(selection.team_places[team]);
}

bool HasPlace(std::int32_t player)
{
    return FindTeam(player) != kNoTeam;
}

// Those behind the player move up, and their flight groups with them.
void LeaveTeam(std::size_t team, std::int32_t player)
{
    // Places and flight groups are parallel rows, so both shift from the same index. Taking 7 out
    // of {4, 7, 9, 0} gives {4, 9, 0, 0}; if the leader goes, the next player leads.
    auto& places = lobby.teams[team];
    const auto place = std::ranges::find(places, player);
    if (place == places.end()) return;
    auto& groups = lobby.flight_groups[team];
    const auto group = groups.begin() + (place - places.begin());
    std::shift_left(place, places.end(), 1);
    std::shift_left(group, groups.end(), 1);
    // The shift leaves the last element without a new value, so it is emptied by hand; otherwise a
    // full row would hold its last player twice.
    places.back() = 0;
    groups.back() = kNoGroup;
}

// Gives the player the team's first free place. Returns false when the team is full.
bool TakeFreePlace(std::size_t team, std::int32_t player)
{
    // Only the places that the mission grants are searched, since the row itself may be longer.
    const auto places = std::span(lobby.teams[team]).first(CountPlaces(team));
    const auto place = std::ranges::find(places, 0);
    if (place == places.end()) return false;
    *place = player;
    return true;
}

// The table has no gaps while teams are made (CompactPlayerTable).
std::span<const LobbyPlayer> GetPlayers()
{
    return std::span(lobby.players).first(static_cast<std::size_t>(CountPlayers()));
}

}  // namespace

bool IsEachForHimself()
{
    return pilot.selection.game_type == GameType::Melee &&
           std::ranges::none_of(selection.team_places, [](int places) { return places > 1; });
}

// Searches whole rows, but only of the teams in the selected mission. The id must not be 0,
// because that would match a free place.
int FindTeam(std::int32_t player)
{
    for (std::size_t team = 0; team < CountTeams(); ++team)
        if (std::ranges::find(lobby.teams[team], player) != lobby.teams[team].end())
            return static_cast<int>(team);
    return kNoTeam;
}

std::int32_t GetLeader(int team)
{
    return lobby.teams[team][0];
}

void PlaceInTeam(std::int32_t player, int team, std::size_t place)
{
    auto& places = lobby.teams[team];
    // An occupant is replaced on the spot, so nobody else moves. Everybody hears of the removal
    // before the new placing.
    if (const std::int32_t occupant = places[place]) {
        SendLobbyMessage(kToAll, LobbyMessage::PlayerTakenOut, occupant, kOutOfTeams);
    } else {
        // Filling from the front keeps the row free of gaps: asking for place 3 in {7, 9, 0, 0}
        // yields place 2, and that is the place sent.
        const auto free = std::ranges::find(places, 0);
        place = static_cast<std::size_t>(free - places.begin());
    }
    places[place] = player;
    SendLobbyMessage(kToAll, LobbyMessage::PlayerPlaced, player, team,
                     static_cast<std::int32_t>(place));
}

void RemoveFromTeams(std::int32_t player)
{
    // Goes through all rows of the table, also those beyond the teams of the selected mission.
    for (std::size_t team = 0; team < kLobbyTeams; ++team) LeaveTeam(team, player);
}

void InsertInTeam(std::int32_t player, int team, std::size_t place)
{
    auto& places = lobby.teams[team];
    if (std::ranges::find(places, player) != places.end()) return;
    const auto from = places.begin() + static_cast<std::ptrdiff_t>(place);
    // Inserting 5 at place 0 of {7, 9, 0} gives {5, 7, 9}. A free place is simply filled, without
    // a shift.
    if (*from) std::shift_right(from, places.end(), 1);  // no flight groups to move yet
    *from = player;
}

void ClearTeams()
{
    lobby.teams = {};
    SendLobbyMessage(kToAll, LobbyMessage::TeamsCleared);
}

void AssignTeamsInTurn()
{
    auto player = GetPlayers().begin();
    // Each round offers every team one player, and a full team is skipped. With 2 and 4 places,
    // five players go to teams 0, 1, 0, 1, 1. A round in which no team had room ends the deal, and
    // players may be left over.
    for (bool has_room = true; has_room;) {
        has_room = false;
        for (std::size_t team = 0; team < CountTeams(); ++team) {
            if (player == GetPlayers().end()) return;
            if (!TakeFreePlace(team, player->id)) continue;
            has_room = true;
            ++player;
        }
    }
}

void AssignTeamsRandomly()
{
    lobby.teams = {};
    const auto draw = [](std::size_t count) {
        return static_cast<std::size_t>(FrontRand()) % count;
    };
    std::vector<std::size_t> open_teams(CountTeams());
    std::iota(open_teams.begin(), open_teams.end(), 0);
    // A copy, because the draw reorders and shrinks it while the lobby's own table must keep its
    // order.
    std::vector<LobbyPlayer> waiting(GetPlayers().begin(), GetPlayers().end());
    while (!waiting.empty() && !open_teams.empty()) {
        // The drawn player is swapped to the back, where removal is cheap. If the drawn team
        // proves full, the player stays in the draw and only the team leaves it.
        std::swap(waiting[draw(waiting.size())], waiting.back());
        const std::size_t team = open_teams[draw(open_teams.size())];
        if (TakeFreePlace(team, waiting.back().id))
            waiting.pop_back();
        else
            std::erase(open_teams, team);
    }
    // Runs parallel to the player table: an entry is the player's id, or 0 if the teams had no
    // room for that player.
    TeamAssignedPlayers assigned{};
    std::ranges::transform(GetPlayers(), assigned.begin(), [](const LobbyPlayer& player) {
        return HasPlace(player.id) ? player.id : 0;
    });
    SendLobbyMessage(kToAll, LobbyMessage::TeamsDrawn, lobby.teams, assigned);
}

void SendTeamTable()
{
    SendGoOn(kToAll, LobbyMessage::TeamsFinal, lobby.teams);
}

bool AreTeamsComplete()
{
    // A team with nobody in it passes; only one with members behind an empty first place fails.
    const auto lacks_leader = [](const auto& places) {
        return places[0] == 0 && std::ranges::any_of(places, std::identity{});
    };
    return std::ranges::all_of(GetPlayers(), HasPlace, &LobbyPlayer::id) &&
           std::ranges::none_of(std::span(lobby.teams).first(CountTeams()), lacks_leader);
}

void CompactPlayerTable()
{
    // The partition is stable because AssignTeamsInTurn deals in table order.
    const auto unused =
        std::stable_partition(lobby.players.begin(), lobby.players.end(),
                              [](const LobbyPlayer& player) { return player.id != 0; });
    std::fill(unused, lobby.players.end(), LobbyPlayer{});
}

void DropDepartedTeamMembers()
{
    const TeamTable before = lobby.teams;  // whoever is removed changes the places of the others
    for (const auto& places : before)
        for (const std::int32_t player : places)
            if (player != 0 && !FindPlayer(player)) RemoveFromTeams(player);
}

void DropDepartedPlayers()
{
    for (LaunchSlot& slot : pilot.slots)
        if (!FindPlayer(slot.player_id)) slot.player_id = 0;
    DropDepartedTeamMembers();
}
