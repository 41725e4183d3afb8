// The menus' session with the other players of a game. Without one there is nobody, and sending and
// closing do nothing.
//
// Who is in the session need not take part in the game: he may be looking at it, or wait to be
// admitted. The host admits players, and everybody keeps a mark for each of them.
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
    // The address or telephone number of the host. A host uses only the port, if it names one.
    std::string address;
    bool host;
    std::optional<FoundSession> found{};  // to join in place of an address
};
// Returns when it is open; a host with a modem waits for the call. False: the player has given up,
// or has been told why. Of a found session its row in the list tells.
bool OpenLobbySession(const SessionOpening& opening);

bool IsLobbySessionOpen();

// Both wait until the others have the last words. Over TCP/IP everybody must answer within 10 s, or
// the program ends (reports.h).
void CloseLobbySession();
void CloseLobbySessionQuiet();
void CloseLobbySessionNoHandshake();  // at once, but for a modem's hanging up

// ---- Messages

// Once a frame: sends what is due and takes in what has come.
void PumpFrontNetwork();

inline constexpr std::int32_t kToAll = kEverybody;  // the sender included
void SendFrontNetMessage(std::int32_t to, std::span<const std::uint8_t> message);
std::optional<NetMessage> ReceiveFrontNetMessage();
bool IsFrontNetMessageQueued(std::uint8_t type);  // also true when too many are queued to look

// ---- Players

std::span<const NetPlayerEntry> GetLobbyPlayerTable();   // first who plays here
const NetPlayerEntry* FindLobbyPlayer(std::int32_t id);  // none: he has left
int GetLobbyPlayerRank(const NetPlayerEntry& player);
void SetLobbyPlayerName(std::string_view name, int rank);  // of who plays here, for all to see
void RefreshLobbyPlayers();                                // who is there, after a flight
void CompactFrontNetPeers();  // before a flight: the transport forgets those who have left
// The host cuts a player's link after so many milliseconds. What was sent before still arrives.
void RemoveLobbyPlayer(std::int32_t id, std::uint32_t delay = 0);
// The host asks before it compares a password. False: the player's address has tried too often, and
// the player's link is cut.
bool AllowPasswordTry(std::int32_t id);

bool IsLobbyHost();
std::int32_t GetLobbyLocalId();
std::int32_t GetLobbyHostId();

bool SetPlayerReady(std::int32_t id);  // admits him to the game; false: he isn't there
void ClearPlayerReady(std::int32_t id);
void ClearAllReadyFlags();
bool IsPlayerReady(std::int32_t id);
int CountReadyPlayers();
bool HasReadyPlayerLeft();    // since the last question
bool HasLobbyPlayerJoined();  // and nobody has taken notice yet

// ---- How good the lines are. The host knows; his guests keep what he tells them.

int GetPeerPing(std::int32_t id);  // milliseconds there and back; 0: not known
void SetPeerPing(std::int32_t id, int milliseconds);
LinkCounters GetPeerCounters(std::int32_t id);
void SetPeerCounters(std::int32_t id, const LinkCounters& counters);
int GetPeerLossRate(std::int32_t id);  // in hundredths of a percent
