// The session of a game: who takes part, and how a packet gets from one player to another.
//
// The host keeps the list of players. Guests talk to him alone, and he passes on what they send
// each other: so everybody must be able to reach only him. What comes is taken only from the
// address and with the key that belong to its sender. Packets may get lost, come twice or overtake
// each other (transport.h makes up for that); the list of players mends itself.
//
// Nothing here waits. Receive does all that is due and must be called again and again.
#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <span>
#include <string>
#include <string_view>

#include "base/bytes.h"
#include "net/session_wire.h"
#include "platform/datagram.h"

inline constexpr std::uint16_t kGamePort = 24716;
inline constexpr std::size_t kMostSessionPlayers = 32;
inline constexpr std::size_t kLargestPacket = 1021;
inline constexpr std::uint32_t kLongestSessionSilence = 60'000;  // milliseconds

// Where a packet may go, besides one player. Players' ids count from 1 and are never given twice.
inline constexpr std::int32_t kEverybody = 0, kGameGroup = 0x7FFFFFFF;

struct SessionPlayer {  // as it goes over the wire
    std::int32_t id;
    char tag[16];  // what the game tells the others of him
    char name[16];
};
static_assert(sizeof(SessionPlayer) == 36);

// What the session itself has to say comes as a packet from nobody. When the host leaves, his
// guests hear it of everybody: the session is over.
inline constexpr std::int32_t kFromSession = 0;
struct SessionNotice {
    enum Kind : std::int32_t { PlayerJoined = 3, PlayerLeft = 5, PlayerRenamed = 259 };
    Kind kind;
    SessionPlayer player;
};

struct SessionPacket {
    std::int32_t from;
    std::span<const std::uint8_t> bytes;  // until the next call
};

class Session {
public:
    struct Self {
        std::string_view name, tag;
    };
    bool Host(std::string_view game, const Self& self, std::uint16_t port = kGamePort);
    // Asks to be let in until IsOpen(). The instance is a found session's (session_search.h);
    // 0 takes the game that the host has.
    bool Join(const platform::NetAddress& host, std::uint32_t instance, const Self& self);
    void Close();  // leaves the others, or sends them away

    bool IsOpen() const { return state_ == State::Open || state_ == State::Over; }
    bool IsOver() const { return state_ == State::Over; }  // the host has gone
    bool IsHost() const { return IsOpen() && local_id_ == host_id_; }
    std::int32_t LocalId() const { return local_id_; }
    std::int32_t HostId() const { return host_id_; }
    std::string_view Game() const { return game_; }
    std::uint16_t Port() const { return socket_.Port(); }

    bool IsPlayer(std::int32_t id) const;
    std::vector<SessionPlayer> Players() const;  // in the order in which they came
    void Rename(const Self& self);

    // To everybody or to the group: to all others. False: it cannot be on its way.
    bool Send(std::int32_t to, std::span<const std::uint8_t> packet);
    std::optional<SessionPacket> Receive();

private:
    enum class State : std::uint8_t { Closed, Joining, Open, Over };
    enum class Stage : std::uint8_t { Free, Invited, Present, Gone };
    struct Member {
        Stage stage = Stage::Free;
        bool announced = false, renamed = false;  // to the layer above
        SessionPlayer player{};

        // The host's:
        platform::NetAddress address{};
        std::uint32_t ticket = 0;  // the number with which he has asked to be let in
        std::uint32_t key = 0;
        std::uint32_t last_heard = 0;
    };
    struct Message {
        SessionMessage kind;
        std::uint32_t key;
        platform::NetAddress from;
        ByteReader content;
    };
    using Received = std::optional<SessionPacket>;

    bool Start(std::uint16_t port, const Self& self);
    void SetSelf(const Self& self);
    Member* FindFreePlace();
    Member* FindMember(std::int32_t id);
    void Enter(Member& place, const SessionPlayer& player);
    void Leave(Member& member);
    Received TakeNotice();
    Received Take(const platform::Datagram& datagram);
    ByteWriter& Begin(SessionMessage kind, std::uint32_t key);
    void SendPacket(const platform::NetAddress& to, std::uint32_t key, std::int32_t from,
                    std::int32_t addressee, std::span<const std::uint8_t> packet);

    // session_host.cpp
    void TendGuests(std::uint32_t now);
    Received TakeAsHost(Message& message);
    void AnswerSearch(const Message& search);
    void AnswerJoin(Message& join);
    void AnswerAlive(Member& guest, ByteReader& content);
    Received TakeGuestsPacket(const Member& guest, ByteReader& content);
    void PassOn(std::int32_t from, std::int32_t to, std::span<const std::uint8_t> packet);
    void SendPlayers(const Member& guest);
    void TellPlayers();

    // session_guest.cpp
    void TendHost(std::uint32_t now);
    Received TakeAsGuest(Message& message);
    void TakeWelcome(Message& welcome);
    void TakePlayers(ByteReader& content);
    Received TakeHostsPacket(ByteReader& content);
    void EndSession();

    State state_ = State::Closed;
    platform::DatagramSocket socket_;
    std::string game_;
    std::uint32_t instance_ = 0;
    std::int32_t local_id_ = 0, host_id_ = 0;
    std::array<Member, kMostSessionPlayers> members_{};
    std::int32_t list_number_ = 0;  // grows with every change of the players
    std::int32_t last_id_ = 0;      // that the host has given

    // A guest's:
    platform::NetAddress host_address_{};
    SessionPlayer self_{};
    std::uint32_t ticket_ = 0, key_ = 0, last_heard_ = 0, last_sent_ = 0;

    ByteWriter out_;
    std::array<std::uint8_t, 1500> in_{};
    SessionNotice notice_{};
};
