// The menus' session with the other players of a game. Without one there is nobody, and sending and
// closing do nothing.
//
// A player in the session need not take part in the game: a visitor may be looking at it, or wait
// to be admitted. The host admits players, and everybody keeps a mark for each of them.
#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <string>

#include "net/player_table.h"
#include "net/session_search.h"
#include "net/transport.h"

struct SessionOpening {
    std::string pilot;
    int rank;
    std::string game;
    int network_type;  // settings.h
    // The host's address or telephone number. Over TCP/IP the host itself uses only the port.
    std::string address;
    bool host;
    std::optional<FoundSession> found{};  // a session to join in place of an address
};
// Returns when the session is open; a host with a modem waits for the call. Returns false when the
// player has given up or has been told why it failed. A found session that cannot be joined brings
// no message, because its row in the list shows it.
bool OpenLobbySession(const SessionOpening& opening);

bool IsLobbySessionOpen();

// The first two wait until the others have got the last messages. Over TCP/IP everybody must answer
// within 10 s, or the program ends (reports.h).
void CloseLobbySession();
void CloseLobbySessionQuiet();        // never restarts the program
void CloseLobbySessionNoHandshake();  // waits only for a modem to hang up

// ---- lobby_players.cpp: messages

// Sends what is due and takes in what has come. The menus call it once a frame.
void PumpFrontNetwork();

inline constexpr std::int32_t kToAll = kEverybody;  // the sender included
void SendFrontNetMessage(std::int32_t to, std::span<const std::uint8_t> message);
std::optional<NetMessage> ReceiveFrontNetMessage();

// ---- lobby_players.cpp: players

std::span<const NetPlayerEntry> GetLobbyPlayerTable();   // the local player comes first
const NetPlayerEntry* FindLobbyPlayer(std::int32_t id);  // null: the player has left
int GetLobbyPlayerRank(const NetPlayerEntry& player);
// Tells everybody the local player's name and rank.
void SetLobbyPlayerName(std::string_view name, int rank);
// Reads anew from the session who is there, as is needed after a flight.
void RefreshLobbyPlayers();
// Makes the transport forget the players who have left. The menus call it before a flight.
void ForgetAbsentPeers();
// The host cuts a player's link after `delay` milliseconds. What was sent before still arrives.
void RemoveLobbyPlayer(std::int32_t id, std::uint32_t delay = 0);
// The host asks before it compares a password. Returns false, and cuts the player's link, when the
// player's address has tried too often.
bool AllowPasswordTry(std::int32_t id);

bool IsLobbyHost();
std::int32_t GetLobbyLocalId();
std::int32_t GetLobbyHostId();

// Admits the player to the game. Returns false when the player is not in the session.
bool AdmitPlayer(std::int32_t id);
void ClearAdmission(std::int32_t id);
void ClearAllAdmissions();
bool IsAdmitted(std::int32_t id);
bool IsVisitor(std::int32_t id);  // another player whom the host has not admitted
int CountAdmittedPlayers();
// Tells whether an admitted player has left since the last call.
bool TakeNewsOfLeaving();
// Takes in what has come, and tells whether the notice of a new player waits in the queue, or may
// wait in a very long one.
bool HasLobbyPlayerJoined();

// ---- lobby_players.cpp: how good the lines are. The host measures it and tells the guests.

int GetPeerPing(std::int32_t id);  // milliseconds there and back; 0: not known
void SetPeerPing(std::int32_t id, int milliseconds);
LinkCounters GetPeerCounters(std::int32_t id);
void SetPeerCounters(std::int32_t id, const LinkCounters& counters);
int GetPeerLossRate(std::int32_t id);  // in hundredths of a percent
