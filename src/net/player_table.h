// The players of a flight, by their place in the session's table, which is their slot everywhere. A
// player who leaves keeps the place.
#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <string_view>

constexpr int kMostNetPlayers = 8;

struct NetPlayerEntry {  // as it goes over the wire
    char tag[16];        // rank + 1 as a character; in a flight alone, the seat's launch text
    char name[16];
    std::int32_t id;
    std::int32_t present;  // in the menus: admitted to the game
};
static_assert(sizeof(NetPlayerEntry) == 40);

struct NetworkStart {  // what the launch line says of the session
    std::string launch_text{}, pilot_name{};
    bool host = true;
    int player_count = 1;
    bool in_progress = false;  // the others fly already: a guest waits for no table
};
// Takes the session over from the menus, and returns false when that fails. With other players it
// returns when the flight engines of all have come and know each other's places.
bool TakeOverNetwork(const NetworkStart& start);
void GiveBackNetwork();  // gives the session back to the menus

std::span<const NetPlayerEntry> GetNetPlayerTable();
int GetNetPlayerCount();                        // at least 1
bool IsNetPlayerPresent(int player);            // still in the session
int CountActivePlayers();                       // those who have not left
int FindNetPlayer(std::int32_t id);             // kMostNetPlayers: not in the table
std::string_view GetNetPlayerName(int player);  // empty without such a player
bool HasMissionSeat(std::int32_t id);           // true: the player has a seat in the mission

std::int32_t GetLocalPlayerId();
std::int32_t GetHostPlayerId();
bool IsNetHost();

// These two apply the session's notices to the table.
struct SessionPlayer;
void RenameNetPlayer(const SessionPlayer& player);
void MarkNetPlayerGone(std::int32_t id);
