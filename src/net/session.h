// The session of a game: who takes part, and how a packet gets from one player to another.
//
// The host keeps the list of players. Guests talk to the host alone, who passes on what they send
// each other, so only the host must be within everybody's reach. Each hop is a sealed link that
// loses nothing and keeps the order (link.h), and the link says who has sent a packet.
//
// This is the game's view, for the game's thread: it changes only in Receive, in step with the
// packets. The line is served beside it (session_end.h). Nothing here waits.
#pragma once

#include <cstdint>
#include <deque>
#include <memory>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <thread>

#include "net/link_statistics.h"
#include "net/session_wire.h"
#include "platform/datagram.h"

class Carrier;
class SessionEnd;

// Players of different versions cannot play together, so the menus and the flight send this number.
// Raise it for each release that changes a message, or what a step of the world depends on: its
// code, the type tables, the plans, the missions.
inline constexpr std::int32_t kGameVersion = 101;

inline constexpr std::uint16_t kGamePort = 24716;
inline constexpr std::size_t kMostSessionPlayers = 32;

// What the session itself has to say comes as a packet from nobody. When the host leaves, each
// guest gets a PlayerLeft for every other player, and the session is over.
inline constexpr std::int32_t kFromSession = 0;
struct SessionNotice {
    enum Kind : std::int32_t { PlayerJoined, PlayerLeft, PlayerRenamed };
    Kind kind;
    SessionPlayer player;
};

struct SessionPacket {
    std::int32_t from;
    Bytes bytes;  // valid until the next Receive
};

class Session {
public:
    Session();
    ~Session();  // leaves without telling anybody, as a crash does

    struct Self {
        std::string_view name, tag;
    };
    // Host and Join fail without a carrier.
    bool Host(std::unique_ptr<Carrier> carrier, std::string_view game, const Self& self,
              std::size_t most_players);
    // Begins to call the host, which goes on while IsJoining(). `instance` is that of a found
    // session (session_search.h); 0 takes whichever game the host has.
    bool Join(std::unique_ptr<Carrier> carrier, std::span<const platform::NetAddress> host,
              std::uint32_t instance, const Self& self);
    // These two do the same over the network. Only tests use them.
    bool Host(std::string_view game, const Self& self, std::uint16_t port = kGamePort);
    bool Join(const platform::NetAddress& host, std::uint32_t instance, const Self& self);
    // Leaves the others, or sends them away. What is unacknowledged may get lost.
    void Close();
    bool IsAllAcknowledged() const;

    bool IsJoining() const { return state_ == State::Joining; }
    bool IsOpen() const { return state_ == State::Open || state_ == State::Over; }
    bool IsOver() const { return state_ == State::Over; }    // the host has gone
    bool HasLineBroken() const { return has_line_broken_; }  // a cable or call, during the join
    bool IsHost() const { return local_id_ == kHostId; }
    std::int32_t LocalId() const { return local_id_; }
    std::int32_t HostId() const { return IsOpen() ? kHostId : 0; }
    std::string_view Game() const { return game_; }
    std::uint16_t Port() const;

    bool IsPlayer(std::int32_t id) const;
    std::vector<SessionPlayer> Players() const { return players_; }  // in the order of their coming
    void Rename(const Self& self);
    // Tells how much this end has sent to a guest or the host, and how much of it the line has
    // lost. The link repairs that.
    LinkCounters GetCounters(std::int32_t id) const;

    // Only the host may use the next three. Remove cuts a guest's link after `delay` milliseconds;
    // the guest still gets what was sent before.
    void Remove(std::int32_t id, std::uint32_t delay = 0);
    // What guests outside the list send is neither received nor passed on. Without a list everybody
    // is heard.
    void ListenOnlyTo(std::optional<std::vector<std::int32_t>> ids);
    // Counts a try at the password against the guest's address, which has 16 and then one every 10
    // s, however often it connects. Returns false when no try is left or the guest has gone.
    bool SpendPasswordTry(std::int32_t id);

    // Sends to a player, or with kEverybody to all others. Returns false when the packet cannot be
    // sent.
    bool Send(std::int32_t to, Bytes packet);
    std::optional<SessionPacket> Receive();

private:
    enum class State : std::uint8_t { Closed, Joining, Open, Over };

    void Start(std::unique_ptr<SessionEnd> end);
    bool FetchBody();
    bool TakeNews(BodyKind kind, ByteReader& content);  // false: the body is malformed
    bool TakeWelcome(ByteReader& content);
    bool AddPlayer(const SessionPlayer& player);
    void EndSession();

    State state_ = State::Closed;
    bool has_line_broken_ = false;
    std::string game_;
    std::int32_t local_id_ = 0;
    std::vector<SessionPlayer> players_;
    std::deque<SessionNotice> notices_;

    ByteWriter out_;
    std::vector<std::uint8_t> body_;
    SessionNotice notice_{};

    std::unique_ptr<SessionEnd> end_;
    std::jthread server_;  // serves end_, which must outlive it
};
