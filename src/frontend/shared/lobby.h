// Who takes part in a game before it starts: the players, their teams, flight groups and craft.
// Among several machines the host decides and announces, and the tables follow the host's messages.
// Alone, the player is entry 0, with id 1, and nothing is sent.
#pragma once

#include <array>
#include <cstdint>
#include <string>
#include <vector>

inline constexpr std::size_t kLobbyPlayers = 8, kLobbyTeams = 10;
inline constexpr std::int32_t kSoloPlayerId = 1;

struct LobbyPlayer {
    char name[14];
    std::int32_t id;  // 0: no player
    std::int32_t rank;

    // What the player flies. A flight group can offer alternatives to its own craft and load.
    std::int32_t explicit_craft;  // a type that the group does not name itself; 0: none
    std::int32_t craft_choice;    // the index of an alternative; -1: the group's own craft
    // Each the index of an alternative + 1; 0: the group's own.
    std::int32_t warhead_choice, beam_choice, countermeasure_choice;
};

// A team has a place for every player.
template <class T>
using PerPlace = std::array<T, kLobbyPlayers>;
// Ids of players by team; 0: a free place. The first place is the leader's.
using TeamTable = std::array<PerPlace<std::int32_t>, kLobbyTeams>;

// Flight groups of the mission, by the places of the TeamTable.
using FlightGroupChoiceTable = std::array<PerPlace<std::int32_t>, kLobbyTeams>;
inline constexpr std::int32_t kNoGroup = -1;
inline constexpr FlightGroupChoiceTable kNoGroups = [] {
    FlightGroupChoiceTable table{};
    for (auto& team : table) team.fill(kNoGroup);
    return table;
}();

// Says for each entry of the players whether that player is ready to fly.
using LobbyReadyTable = std::array<bool, kLobbyPlayers>;

struct MovieWatcher {
    std::int32_t id;  // 0: nobody
    bool done;        // the player has skipped the film or seen its end
};
using MovieSyncTable = std::array<MovieWatcher, kLobbyPlayers>;

enum class ChatTabMode { All, Team };  // who gets what is typed
enum class LobbyMessage : std::int32_t;

// A game as its host describes it, also to those who only look at it.
struct LobbySessionInfo {
    static constexpr std::int32_t kNoMission = -1;

    std::int32_t type = 0, mission = kNoMission;
    std::int32_t free_places = 0;
    // True once the host has answered the question. The fields below hold that answer.
    bool answered = false;
    std::int32_t version = 0;
    bool in_flight = false;
    bool needs_password = false;  // in a joined game as its options say
};

// The standing of a battle that the host can take up again.
struct LobbyBattleStanding {
    std::int32_t stored;     // 1: there is one
    std::int32_t continues;  // 1: the host takes it up
    std::int32_t missions;   // flown so far
    std::int32_t tovan_wins, kelmarin_wins;
};

struct GameStart {
    std::int32_t mission, game_type;
    std::int32_t in_sequence;     // 1: it is part of a tournament, battle or campaign
    std::int32_t sequence_value;  // how many missions that has, or the wins that end a battle
};

struct Lobby {
    bool host = false;     // this machine has opened the game, or plays alone
    bool started = false;  // the game has left its set-up screen, and nobody can join
    // This machine has said "go on" and waits to hear it. Meanwhile the players stay as they are,
    // so that all machines come to the next screen with the same tables.
    bool said_go_on = false;

    std::array<LobbyPlayer, kLobbyPlayers> players{};
    LobbyReadyTable ready{};
    TeamTable teams{};
    FlightGroupChoiceTable flight_groups = kNoGroups;

    // The local player's index among the launch slots (pilot_record.h), once they are built.
    std::size_t own_slot = 0;

    std::int32_t dragged_player = 0;            // the id that this machine's mouse drags; 0: none
    std::vector<std::int32_t> dragged_players;  // the ids that any player drags

    // The host notes here the sender of each wrong password.
    std::vector<std::int32_t> wrong_passwords;

    // Among several machines:
    LobbySessionInfo game;
    LobbyBattleStanding battle{};
    GameStart start{};
    std::string chat;                   // lines, each begins with a colour
    std::vector<std::int32_t> arrived;  // players who have reached the craft screen
    std::int32_t time_left = 0;         // milliseconds of the host's countdown
    std::int32_t chosen_mission = 0;    // the id of a battle's next mission
    // For so many frames the host cannot start the game yet.
    int frames_until_start = 0;
    ChatTabMode chat_tab = ChatTabMode::All;
    MovieSyncTable watchers{};
    // True from the start of a shared film until the host ends it for all.
    bool film_runs = false;
    // The codes of the messages that came while the screen was hidden, each once.
    std::vector<LobbyMessage> unread;
    // The player has just left a game or was refused. The list of games is still there.
    bool comes_back = false;
    // From the launch on the menus take no messages: those that wait are for the flight.
    bool launched = false;
};
extern Lobby lobby;

// Makes the pilot the only player.
void EnterAlone(std::int32_t id);
// Counts the players who are admitted to the game.
int CountPlayers();
// Returns the id of the player at this machine.
std::int32_t GetOwnPlayerId();
