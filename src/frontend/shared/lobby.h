// Who takes part in a game before it starts: the players, their teams, flight groups and craft.
// Among several machines the host decides and announces, and the tables follow his messages. Alone,
// the player is entry 0, with id 1, and nobody is told anything.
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

    // What he flies, of the choices that his flight group offers:
    std::int32_t explicit_craft;  // a craft type that the group does not name itself; 0: none
    std::int32_t craft_choice;    // an alternative; -1: the group's own
    std::int32_t warhead_choice, beam_choice, countermeasure_choice;  // + 1; 0: the group's own
};

template <class T>
using PerPlace = std::array<T, 8>;
using TeamTable = std::array<PerPlace<std::int32_t>, kLobbyTeams>;

// A game as its host describes it, also to those who only look at it.
struct AnnouncedGame {
    static constexpr std::int32_t kNoMission = -1, kVersion = 101;

    std::int32_t type = 0, mission = kNoMission;
    std::int32_t free_places = 0;
    bool answered = false;  // the host, to the question for the rest:
    std::int32_t version = 0;
    bool needs_password = false, in_flight = false;
};

// How a battle stands that the host can take up again.
struct BattleStanding {
    std::int32_t stored, continues, missions;
    std::int32_t tovan_wins, kelmarin_wins;
};

struct GameStart {
    std::int32_t mission, game_type;
    std::int32_t in_sequence, sequence_value;  // its missions, or the wins that end a battle
};

struct Lobby {
    bool host = false;     // this machine has opened the game; so has who plays alone
    bool started = false;  // the game has left its set-up screen, and nobody can join
    bool stopped = false;  // back from a later screen: what was chosen there stays

    std::array<LobbyPlayer, kLobbyPlayers> players{};
    std::array<std::int32_t, kLobbyPlayers> ready{};  // by player: he has chosen his craft

    // Ids of players by team; 0: a free place. The first place is the leader's.
    TeamTable teams{};
    std::array<std::int32_t, kLobbyPlayers> assigned{};  // ids of those who have a place; 0: free
    // Flight groups of the mission, by the same places. Anything but a group's index: none.
    TeamTable flight_groups{};

    // Of the launch slots (pilot_record.h). Valid once they are built.
    std::size_t own_slot = 0;

    std::int32_t dragged_player = 0;            // by the mouse of this machine; 0: none
    std::vector<std::int32_t> dragged_players;  // by anybody

    std::vector<std::int32_t> wrong_passwords;  // the host's: for each one, who has tried it

    // Among several machines:
    AnnouncedGame game;
    BattleStanding battle{};
    GameStart start{};
    std::string chat;                   // lines, each begins with a colour
    std::vector<std::int32_t> arrived;  // players who choose their craft
    std::int32_t value = 0;             // of the last message that was about one number
    int admission_frames = 0;           // until a player who was let in knows the game
};
extern Lobby lobby;

void EnterAlone(std::int32_t id);  // the pilot becomes the only player
int CountPlayers();                // who are admitted to the game
std::int32_t GetLocalPlayer();     // the id of who plays at this machine
