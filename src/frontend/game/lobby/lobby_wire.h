// Records of the lobby's messages, for those who write and read them.
#pragma once

#include <array>
#include <cstdint>

#include "frontend/shared/lobby.h"
#include "profile/pilot_record.h"

// What GameSettings and Lines begin with. A LobbyPlayerLine for each player follows, in Lines with
// that player's LinkCounters after it.
struct LobbyGameHead {
    std::array<char, sizeof(GameSelection::game_name)> name{};
    std::int32_t unused = 0, type = 0, mission = 0;
    std::int32_t places = 0, players = 0;
};
static_assert(sizeof(LobbyGameHead) == 52);
struct LobbyPlayerLine {
    std::int32_t id, rank, ping;
};

// lobby_receiver.cpp: Makes a player with the name that the session knows, who flies what the
// mission gives.
LobbyPlayer MakeLobbyPlayer(std::int32_t id);

// For each entry of the players: the id if that player has a place in a team, or else 0.
using TeamAssignedPlayers = std::array<std::int32_t, kLobbyPlayers>;

// Explicit craft, alternative, warhead, beam, countermeasure.
using CraftChoices = std::array<std::int32_t, 5>;

inline CraftChoices GetCraftChoices(const LobbyPlayer& player)
{
    return {player.explicit_craft, player.craft_choice, player.warhead_choice, player.beam_choice,
            player.countermeasure_choice};
}

inline void SetCraftChoices(LobbyPlayer& player, const CraftChoices& choices)
{
    player.explicit_craft = choices[0];
    player.craft_choice = choices[1];
    player.warhead_choice = choices[2];
    player.beam_choice = choices[3];
    player.countermeasure_choice = choices[4];
}
