/*
 * Packs the host's view of the game into messages for one player or for all. UpdatePlayers first
 * brings the lobby's table in line with the session's admissions, and the writers then read that
 * table. The full settings go out as several messages: the head with the players, then craft
 * choices or a stored battle where they apply, then the options. The final choices build on the
 * same settings and add the flight groups.
 */
#include "frontend/game/lobby/lobby_messages.h"

#include <algorithm>

#include "frontend/game/briefing/flight_group_choice.h"
#include "frontend/game/lobby/lobby_wire.h"
#include "frontend/game/setup/sequences.h"
#include "frontend/game/setup/team_tables.h"
#include "frontend/shared/lobby_send.h"
#include "frontend/shared/selection.h"
#include "profile/pilot_record.h"
#include "profile/settings.h"

namespace {

constexpr std::int32_t kPlaces = kLobbyPlayers;

// The session knows who is admitted, the lobby in which order they stand and what they fly. Those
// who stay keep their order, so that all machines have the same.
void UpdatePlayers()
{
    // Once the host has said "go on", the table stays as it is, so that nobody shifts place while
    // the screens change.
    if (lobby.said_go_on) return;
    bool has_left = false;
    for (LobbyPlayer& player : lobby.players) {
        if (player.id == 0 || IsAdmitted(player.id)) continue;
        player = {};
        has_left = true;
    }
    // Closing the gaps first keeps the order of those who stay and leaves the empty entries at the
    // end for newcomers.
    CompactPlayerTable();
    for (const NetPlayerEntry& entry : GetLobbyPlayerTable()) {
        if (!entry.present) continue;
        // A known player keeps the entry, and a newcomer takes the first one with id 0. When
        // neither exists the table is full and the pass ends.
        auto player = std::ranges::find(lobby.players, entry.id, &LobbyPlayer::id);
        if (player == lobby.players.end())
            player = std::ranges::find(lobby.players, 0, &LobbyPlayer::id);
        if (player == lobby.players.end()) break;
        if (player->id == 0) *player = MakeLobbyPlayer(entry.id);
        player->rank = std::clamp(GetLobbyPlayerRank(entry), 0, kHighestRank);
    }
    if (!has_left) return;
    // A departure voids everybody's ready mark and clears the teams of those who left. A mere
    // arrival does neither.
    lobby.ready = {};
    DropDepartedTeamMembers();
}

void WriteHead(ByteWriter& bytes, LobbyMessage message)
{
    const std::int32_t players = CountPlayers();
    LobbyGameHead head{.type = pilot.selection.game_type,
                       .mission = GetSelectedMissionId(),
                       .places = lobby.started ? players : kPlaces,  // nobody can join any more
                       .players = players};
    SetText(head.name, GetText(pilot.selection.game_name));
    bytes.Write(message);
    bytes.Write(head);
}

template <class Write>
void WritePlayers(const Write& write)
{
    for (const LobbyPlayer& player : lobby.players)
        if (player.id) write(LobbyPlayerLine{player.id, player.rank, GetPeerPing(player.id)});
}

// Unlike WritePlayers, this writes the empty entries too. No id is written beside the choices, so
// their position in the table tells whose they are.
void WriteCraftChoices(ByteWriter& bytes)
{
    for (const LobbyPlayer& player : lobby.players) bytes.Write(GetCraftChoices(player));
}

void SendAllChoices(std::int32_t to)
{
    ByteWriter bytes;
    bytes.Write(LobbyMessage::AllCraftChoices);
    WriteCraftChoices(bytes);
    SendFrontNetMessage(to, bytes.Bytes());
}

void SendStoredBattle(std::int32_t to)
{
    // Stays all zero when no battle is stored, and is sent even then. The wins are counted with
    // Kelmarin first but sent with Tovan first.
    LobbyBattleStanding standing{};
    if (const BattleRecord* stored = FindStoredBattle()) {
        const auto [kelmarin, tovan] = CountBattleWins(stored->state);
        standing = {1, settings.continue_stored, stored->state.mission_counter, tovan, kelmarin};
    }
    SendLobbyMessage(to, LobbyMessage::StoredBattle, standing);
}

}  // namespace

void SendGameSettings(std::int32_t to)
{
    if (!IsLobbyHost()) return;
    // Has to come before WriteHead, which counts the players in the table.
    UpdatePlayers();
    ByteWriter bytes;
    WriteHead(bytes, LobbyMessage::GameSettings);
    WritePlayers([&bytes](const LobbyPlayerLine& player) { bytes.Write(player); });
    SendFrontNetMessage(to, bytes.Bytes());
    // Craft choices matter only after the start, and a stored battle only before it.
    if (lobby.started)
        SendAllChoices(to);
    else if (pilot.selection.game_type == GameType::Battle)
        SendStoredBattle(to);
    SendGameOptions(to);
}

void SendPlayerList(std::int32_t to)
{
    if (!IsLobbyHost()) return;
    UpdatePlayers();
    ByteWriter bytes;
    bytes.Write(LobbyMessage::Players);
    bytes.Write(kPlaces);
    bytes.Write(std::int32_t{CountPlayers()});
    WritePlayers([&bytes](const LobbyPlayerLine& player) { bytes.Write(player); });
    SendFrontNetMessage(to, bytes.Bytes());
}

void SendLinkCounters()
{
    if (!IsLobbyHost()) return;
    ByteWriter bytes;
    WriteHead(bytes, LobbyMessage::LinkCounters);
    WritePlayers([&bytes](const LobbyPlayerLine& player) {
        bytes.Write(player);
        bytes.Write(GetPeerCounters(player.id));
    });
    SendFrontNetMessage(kToAll, bytes.Bytes());
}

void SendFinalCraftChoices()
{
    // This also updates the player table, on which the flight groups are then assigned. The groups
    // are sent as single bytes after all craft choices.
    SendGameSettings(kToAll);
    AssignFlightGroups();
    ByteWriter bytes;
    bytes.Write(LobbyMessage::CraftFinal);
    WriteCraftChoices(bytes);
    for (const auto& groups : lobby.flight_groups)
        for (const std::int32_t group : groups) bytes.Write(static_cast<std::uint8_t>(group));
    SendFrontNetMessage(kToAll, bytes.Bytes());
}
