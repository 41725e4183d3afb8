// The game that is being set up, alone or with others, from the menu bar's buttons to its end. The
// host decides and announces; everybody else follows his messages.
#pragma once

#include <array>
#include <cstdint>

enum class PlayMode { Home = 0, Solo = 2, Join = 3, Host = 4 };

struct LobbyPlayer {
    char name[14];
    std::int32_t id;  // 0: no player
    std::int32_t rank;
};

struct GameSetup {
    PlayMode play_mode = PlayMode::Home;
    bool under_way = false;       // leaving asks first
    bool quick_fly = false;       // every choice is left as it is
    bool connection_open = true;  // the way to the others can still be chosen

    std::array<LobbyPlayer, 8> players{};  // alone: the one
    bool host = false;                     // this machine has opened the game
    bool started = false;                  // it has left its set-up screen, and nobody can join
    bool stopped = false;                  // back to the set-up screen, or out of the game
};
extern GameSetup game_setup;
