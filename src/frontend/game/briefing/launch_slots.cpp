#include "frontend/game/briefing/launch_slots.h"

#include <algorithm>

#include "base/bytes.h"
#include "frontend/game/briefing/flight_group_choice.h"
#include "frontend/game/craft/craft_choice.h"
#include "frontend/game/setup/sequences.h"
#include "frontend/shared/selection.h"
#include "net/lobby_session.h"
#include "profile/pilot_files.h"
#include "profile/pilot_record.h"
#include "profile/settings.h"
#include "world/objects/type_tables.h"

namespace {

constexpr std::int32_t kGroupsOwn = -1;  // no choice: the player flies what the group has

void ClearChoices(LaunchSlot& slot)
{
    slot.explicit_craft = 0;
    slot.craft_choice = slot.warhead_choice = slot.beam_choice = slot.countermeasure_choice =
        kGroupsOwn;
}

void ClearSlotResults(LaunchSlot& slot)
{
    slot.score = slot.kills = slot.shared_kills = slot.assists = slot.losses = 0;
    slot.left = 0;
}

// ---- Who flies what

const FlightGroupRecord& GetFlightGroup(const LaunchSlot& slot)
{
    return selection.mission.groups[slot.flight_group];
}

// Returns the craft that the flight group has for the slot's choice, or 0.
std::uint8_t GetChosenCraft(const LaunchSlot& slot)
{
    const auto& choices = GetFlightGroup(slot).craft_choices;
    const auto choice = static_cast<std::size_t>(slot.craft_choice);
    return choice < std::size(choices) ? choices[choice] : 0;
}

void FillSlot(LaunchSlot& slot, const LobbyPlayer& player)
{
    SetText(slot.name, GetText(player.name).substr(0, kPilotNameLength));
    slot.player_id = player.id;
    slot.rank = player.rank;
    ClearSlotResults(slot);

    slot.explicit_craft = player.explicit_craft;
    slot.craft_choice = player.craft_choice;
    // The lobby counts these from 1, and has 0 for the group's own.
    slot.warhead_choice = player.warhead_choice - 1;
    slot.beam_choice = player.beam_choice - 1;
    slot.countermeasure_choice = player.countermeasure_choice - 1;

    slot.flight_group = static_cast<std::int32_t>(GetGroupToFly(player.id));
    if (!slot.explicit_craft && !GetChosenCraft(slot)) slot.craft_choice = kGroupsOwn;
}

// ---- What a sequence remembers of its players

bool HasPlayers(std::size_t team)
{
    const auto places = static_cast<std::size_t>(selection.team_places[team]);
    const auto taken = std::span(lobby.teams[team]).first(places);
    return std::ranges::any_of(taken, [](std::int32_t player) { return player != 0; });
}

// The teams of the first mission fly the whole tournament. A single team of players meets computer
// pilots, as in every melee.
void EnterTournament(int players)
{
    TournamentState& tournament = pilot.tournament;
    int teams_of_players = 0;
    for (std::size_t team = 0; team < kLobbyTeams; ++team) teams_of_players += HasPlayers(team);
    const bool with_computers = IsSolo() || settings.ai_opponents || teams_of_players == 1;
    for (std::size_t team = 0; team < kLobbyTeams; ++team) {
        const bool takes_part = HasPlayers(team);
        const bool has_groups = selection.team_places[team] > 0;
        tournament.entries[team].presence = takes_part || (with_computers && has_groups)
                                                ? TournamentEntry::kPresent
                                                : TournamentEntry::kAbsent;
    }
    tournament.player_count = players;
    tournament.team_count = with_computers ? selection.teams : teams_of_players;
}

void NotePlayersInSequence(int players)
{
    if (IsMemberOf(GameType::Battle)) pilot.battle.player_count = players;
    if (IsMemberOf(GameType::Campaign)) pilot.campaign.player_count = players;
    if (IsMemberOf(GameType::Tournament) && pilot.tournament.member_index == 0)
        EnterTournament(players);
}

// ---- The career

// Melees are flown for the side that has built the craft.
Faction::Code GetCraftFaction(const LaunchSlot& slot)
{
    int craft = slot.explicit_craft;
    if (!craft) craft = GetChosenCraft(slot);
    if (!craft) craft = GetFlightGroup(slot).craft_code;
    return IsTovanCraftCode(craft) ? Faction::Tovan : Faction::Kelmarin;
}

void ChooseCareer(const LaunchSlot& own_slot)
{
    if (!IsMelee(pilot.selection.game_type)) {
        pilot.career_faction = GetFlightGroup(own_slot).iff ? Faction::Kelmarin : Faction::Tovan;
        return;
    }
    pilot.career_faction = GetCraftFaction(MustFlyLikeHost() ? pilot.slots[0] : own_slot);
    const bool is_tovan = pilot.career_faction == Faction::Tovan;
    // The other career is in no sequence now.
    pilot.careers[is_tovan ? Faction::Kelmarin : Faction::Tovan].selection.sequence_flag = 0;
}

// Alone, the career takes over only the missions of the kind that is flown, and no campaign.
void RememberSelection()
{
    using enum GameType::Code;
    SavedSelection& alone = pilot.Career().selection;
    SavedSelection& together = pilot.careers[kMultiplayerCareer].selection;
    if (!IsSolo()) {
        SaveSelection(together);
        for (const Faction::Code faction : {Faction::Tovan, Faction::Kelmarin})
            pilot.careers[faction].selection.sequence_flag = 0;
        return;
    }
    const auto before = alone.mission_id;
    SaveSelection(alone);
    const std::int32_t type = GetSequenceType(pilot.selection.game_type);
    for (const GameType::Code other : {Training, Melee, Tournament, Combat, Battle, Campaign}) {
        const bool belongs = GetSequenceType(other) == type && other != Campaign;
        if (!belongs) alone.mission_id[other] = before[other];
    }
    together.sequence_flag = 0;
}

}  // namespace

void ResetLaunchSlots()
{
    pilot.slots = {};
    pilot.teams = {};
    std::ranges::for_each(pilot.slots, ClearChoices);
}

void BuildLaunchSlots()
{
    ClearLaunchResults();
    pilot.results.score = 0;
    lobby.own_slot = 0;
    AssignFlightGroups();
    int players = 0;
    for (std::size_t i = 0; i < kLobbyPlayers; ++i) {
        const LobbyPlayer& player = lobby.players[i];
        if (player.id == 0) {
            pilot.slots[i].player_id = pilot.slots[i].flight_group = 0;  // of an earlier mission
            continue;
        }
        FillSlot(pilot.slots[i], player);
        if (player.id == GetOwnPlayerId()) lobby.own_slot = i;
        ++players;
    }
    NotePlayersInSequence(players);
    ChooseCareer(pilot.slots[lobby.own_slot]);
    RememberSelection();
    ForgetAbsentPeers();
}

void ClearLaunchResults()
{
    // A game that is flown again keeps its score. The ranks stay, for a tournament writes them only
    // in its first mission.
    const LaunchResults before = pilot.results;
    pilot.results = {};
    pilot.results.score = before.score;
    pilot.results.group_rank = before.group_rank;
    pilot.teams = {};
    std::ranges::for_each(pilot.slots, ClearSlotResults);
    // The training course is not scored, so without this its debriefing would show the promotion
    // and the awards of the flight before.
    pilot.promotion_flag = 0;
    for (CareerBlock& career : pilot.careers)
        career.last_melee_award = career.last_tournament_award = career.last_mission_award =
            career.last_battle_award = 0;
}

void ClearLaunchChoices()
{
    std::ranges::for_each(pilot.slots, ClearChoices);
    std::ranges::for_each(pilot.slots, ClearSlotResults);
}
