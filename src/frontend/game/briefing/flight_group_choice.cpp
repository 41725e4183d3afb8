/*
 * Keeps the table of which flight group each place in a team flies, and answers questions about it
 * from the mission's groups and the lobby's teams. A table entry counts only when it is a valid
 * index into the mission's groups, and the searches here also want a player in that place. Free
 * groups are worked out afresh from the table, so clearing an entry is enough to release its
 * group. Functions for the pilot's own team change the local table first and then send the change
 * to everybody; the others change it without a message.
 */
#include "frontend/game/briefing/flight_group_choice.h"

#include <algorithm>
#include <iterator>

#include "frontend/game/setup/mission_reader.h"
#include "frontend/shared/lobby_send.h"
#include "frontend/shared/selection.h"
#include "frontend/ui/front_shell.h"
#include "profile/pilot_record.h"

namespace {

// Keeps the order of the mission. The predicate returns an optional, so a group held by place 0
// still counts as taken.
std::vector<std::size_t> GetFreeGroups(std::size_t team)
{
    std::vector<std::size_t> groups = GetTeamGroups(team);
    std::erase_if(groups, [&](std::size_t group) { return FindGroupPlace(team, group); });
    return groups;
}

template <class Action>
void ForEachPlayer(std::size_t team, Action action)
{
    for (std::size_t place = 0; place < lobby.teams[team].size(); ++place)
        if (lobby.teams[team][place]) action(place);
}

// Gives free groups to the team's players who have none, and calls `assigned` with their places.
template <class Action>
void AssignFreeGroups(std::size_t team, Action assigned)
{
    const auto free = GetFreeGroups(team);
    auto next = free.begin();
    ForEachPlayer(team, [&](std::size_t place) {
        if (HasFlightGroup(team, place) || next == free.end()) return;
        lobby.flight_groups[team][place] = static_cast<std::int32_t>(*next++);
        assigned(place);
    });
}

}  // namespace

std::size_t GetOwnTeam()
{
    return static_cast<std::size_t>(pilot.selection.team);
}

// Stops at `kLobbyPlayers` groups, so later ones in the mission are left out.
std::vector<std::size_t> GetTeamGroups(std::size_t team)
{
    std::vector<std::size_t> found;
    const auto& groups = selection.mission.groups;
    for (std::size_t group = 0; group < groups.size() && found.size() < kLobbyPlayers; ++group)
        if (groups[group].player_group && groups[group].team == team) found.push_back(group);
    return found;
}

// The pointer leads into the mission's own list, which lets GetGroupToFly turn it into an index by
// subtraction.
const FlightGroupRecord* FindChosenGroup(std::int32_t player)
{
    for (std::size_t team = 0; team < kLobbyTeams; ++team)
        for (std::size_t place = 0; place < kLobbyPlayers; ++place)
            if (lobby.teams[team][place] == player && HasFlightGroup(team, place))
                return &selection.mission.groups[lobby.flight_groups[team][place]];
    return nullptr;
}

std::size_t GetGroupToFly(std::int32_t player)
{
    const FlightGroupRecord* first = selection.mission.groups.data();
    if (const FlightGroupRecord* group = FindChosenGroup(player))
        return static_cast<std::size_t>(group - first);
    // Players without a group share the free groups of all teams by rank: each takes the entry
    // whose index is the number of such players before him. If the first player has a group and
    // the next two have none, the third counts one and gets `free[1]`. Equal lobby tables thus
    // give equal answers without a message.
    std::vector<std::size_t> free;
    for (std::size_t team = 0; team < kLobbyTeams; ++team)
        std::ranges::copy(GetFreeGroups(team), std::back_inserter(free));
    std::size_t next = 0;
    for (const LobbyPlayer& other : lobby.players) {
        if (other.id == player) break;
        next += other.id && !FindChosenGroup(other.id);
    }
    if (next < free.size()) return free[next];
    return static_cast<std::size_t>(FindPlayerGroup(selection.mission) - first);
}

std::optional<std::size_t> FindGroupPlace(std::size_t team, std::size_t group)
{
    for (std::size_t place = 0; place < kLobbyPlayers; ++place)
        if (lobby.teams[team][place] && HasFlightGroup(team, place) &&
            static_cast<std::size_t>(lobby.flight_groups[team][place]) == group)
            return place;
    return {};
}

// A negative entry becomes a huge number in the cast, so one comparison rejects both ends.
bool HasFlightGroup(std::size_t team, std::size_t place)
{
    const auto group = static_cast<std::size_t>(lobby.flight_groups[team][place]);
    return group < selection.mission.groups.size();
}

void AssignFlightGroups()
{
    for (std::size_t team = 0; team < kLobbyTeams; ++team)
        AssignFreeGroups(team, [](std::size_t) {});
}

bool SetTeamGroups(std::size_t team, PerPlace<std::int32_t> groups)
{
    std::vector<std::size_t> free = GetTeamGroups(team);
    // Crossing each group off the list makes a second use of it fail like a foreign group. The
    // table is written after the whole row has passed.
    for (std::size_t place = 0; place < groups.size(); ++place) {
        if (!lobby.teams[team][place]) groups[place] = kNoGroup;  // its player has just left
        if (groups[place] != kNoGroup && !std::erase(free, static_cast<std::size_t>(groups[place])))
            return false;
    }
    lobby.flight_groups[team] = groups;
    return true;
}

// Does not look for another holder of the group; the caller must release that one first.
void ChooseFlightGroup(std::size_t place, std::int32_t group)
{
    const std::size_t team = GetOwnTeam();
    lobby.flight_groups[team][place] = group;
    SendLobbyMessage(kToAll, LobbyMessage::GroupChosen, pilot.selection.team,
                     static_cast<std::int32_t>(place), group);
}

void ChooseFlightGroupsRandomly()
{
    const std::size_t team = GetOwnTeam();
    lobby.flight_groups[team].fill(kNoGroup);
    ForEachPlayer(team, [&](std::size_t place) {
        // Listed again for each player, since the previous draw took a group. The check for an
        // empty list also prevents a division by zero.
        const auto free = GetFreeGroups(team);
        if (free.empty()) return;
        const auto drawn = static_cast<std::size_t>(FrontRand()) % free.size();
        lobby.flight_groups[team][place] = static_cast<std::int32_t>(free[drawn]);
    });
    SendLobbyMessage(kToAll, LobbyMessage::GroupsDrawn, pilot.selection.team,
                     lobby.flight_groups[team]);
}

void AssignFlightGroupsInTeam()
{
    AssignFreeGroups(GetOwnTeam(), [](std::size_t place) {
        SendLobbyMessage(kToAll, LobbyMessage::GroupFilled, pilot.selection.team,
                         static_cast<std::int32_t>(place),
                         lobby.flight_groups[GetOwnTeam()][place]);
    });
}

void ClearFlightGroupChoices()
{
    lobby.flight_groups[GetOwnTeam()].fill(kNoGroup);
    SendLobbyMessage(kToAll, LobbyMessage::GroupsCleared, pilot.selection.team);
}

// A team without players counts as ready.
bool AreOwnTeamFlightGroupsChosen()
{
    bool chosen = true;
    ForEachPlayer(GetOwnTeam(), [&](std::size_t place) {
        chosen = chosen && HasFlightGroup(GetOwnTeam(), place);
    });
    return chosen;
}
