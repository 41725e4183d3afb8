// The front end's session with the other players of a game. Without one, sending and closing do
// nothing.
#pragma once

#include <cstdint>
#include <span>
#include <string>

struct SessionOpening {
    std::string pilot;
    int rank;
    std::string game;
    int network_type;     // settings.h
    std::string address;  // of the host to call; a host's own
    bool host;
};
bool OpenLobbySession(const SessionOpening& opening);  // false: it has told the player why

void CloseLobbySession();       // may have to ask and tell the player
void CloseLobbySessionQuiet();  // when the program ends

std::int32_t GetLobbyLocalId();
std::int32_t GetLobbyHostId();
bool SetPlayerReady(std::int32_t id);  // admits him to the game
void ClearPlayerReady(std::int32_t id);
int CountReadyPlayers();
void RefreshLobbyPlayers();  // who is there, after a flight
void SetLobbyPlayerRank(std::int32_t id, int rank);
bool FlightQuitReceived();    // the host has ended the last flight for everybody
bool HasLobbyPlayerJoined();  // and is not yet admitted

// Once a frame: sends what is due and takes in what has come. Nothing without a session.
void PumpFrontNetwork();

inline constexpr std::int32_t kToAll = 0;  // the sender included
void SendFrontNetMessage(std::int32_t to, std::span<const std::uint8_t> message);
bool IsFrontNetMessageQueued(std::uint8_t type);
