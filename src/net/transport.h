// Messages between players that arrive once, whole and in the order in which their sender has sent
// them, even over a session that loses packets, as ours does when the game reads too little.
//
// A message is a 32-bit type of 0 to 127 and its content, together at most 512 bytes. Each packet
// repeats the message before it; what is missing nevertheless the receiver asks for, and gives up
// in the end. Menus and flight share the one transport of the program and treat it by different
// rules. Nothing here waits: GetNextNetMessage does what is due.
#pragma once

#include <vector>

#include "net/link_statistics.h"
#include "net/packet.h"
#include "net/session.h"

// The transport's own messages. Those of the flight count up to 50, of the menus from 58 on.
enum TransportMessage : std::uint8_t {
    kHello = 13,         // a flight engine has come
    kPlayerCount = 14,   // of the host's table, which follows:
    kPlayerEntry = 15,   // index, entry
    kFrameRequest = 51,  // for a server frame that is missing: its tick and sequence
    kAnswer = 54,        // to the host's kKeepAlive: his time, delivered, losses, requests
    kKeepAlive = 55,     // the next numbers that are expected of each channel; the sender's time
    kRequest = 56,       // for a message that is missing: sequence, channel
    kInFlight = 58,      // the host flies: mission clock, version, 0
    kSessionState = 59,  // to a new player: players, peers, host's time and what he has had of whom
    kHostLost = 70,      // never sent: what a guest hears of himself when the host has gone
    kPlayerLost = 71,    // never sent: what the host hears of a player who has gone silent
    kSilence = 91,       // and what he tells him
};
inline constexpr std::size_t kMostPeers = 40, kQueueSize = 1024;

// The flight's messages that the transport treats in a way of their own.
inline constexpr std::uint8_t kInput = 1;        // may overtake others in the asynchronous mode
inline constexpr std::uint8_t kServerFrame = 2;  // kept longer than others: the world hangs on it
inline constexpr std::uint8_t kHostLeaves = 8, kDropPlayer = 21;  // outlast DropQueued
inline constexpr std::uint32_t kFrameMark = 0x80000000;  // in a frame's tick: compare the worlds

template <std::uint8_t type>
inline constexpr std::array<std::uint8_t, 4> kBareMessage{type};

struct TransportRules {
    int first_type;    // what lies below comes too late, from the other half of the game
    bool sends_twice;  // an empty message after each one carries it again at once
    int settling;      // messages of a player until his losses count
    int most_missing;  // messages of a player that are looked after in one call
    bool patient;      // each request for a message waits twice as long as the last
    int most_requests, most_frame_requests;
    bool drops_guests;    // to make room for the host's messages
    bool tells_counters;  // a guest answers the host's keep-alives with them
};
inline constexpr TransportRules kMenuRules{.first_type = 51,
                                           .sends_twice = true,
                                           .settling = 21,
                                           .most_missing = 1000,
                                           .patient = false,
                                           .most_requests = 20,
                                           .most_frame_requests = 20,
                                           .drops_guests = false,
                                           .tells_counters = true};
inline constexpr TransportRules kFlightRules{.first_type = 0,
                                             .sends_twice = false,
                                             .settling = 0,
                                             .most_missing = 25,
                                             .patient = true,
                                             .most_requests = 3,
                                             .most_frame_requests = 5,
                                             .drops_guests = true,
                                             .tells_counters = false};

struct NetMessage {
    std::int32_t from;  // a player, or kFromSession: the type is a notice's kind, the content its
                        // player
    std::int32_t type;
    Bytes content;  // until the next call
};

class Transport {
public:
    explicit Transport(Session& session);
    void Reset(const TransportRules& rules);  // for a new session
    void SetRules(const TransportRules& rules) { rules_ = rules; }

    // To a player or kEverybody. Who sends to all hears it too, and he may write to
    // himself. False: it cannot be on its way.
    bool Send(std::int32_t to, Bytes message);
    bool SendNetControl(std::int32_t to, Bytes message);  // at once, once, and perhaps never there

    void ReceiveNetPackets();  // queues what has come
    void SendRraToPeers();     // sends a keep-alive to each peer that has been quiet for a while
    std::optional<NetMessage> GetNextNetMessage();  // does both first

    bool IsQueued(std::int32_t type) const;  // from a player
    bool IsQueued(SessionNotice::Kind notice) const;
    std::size_t CountQueued() const { return queue_.size(); }
    // Nobody waits for what is missing afterwards. The news that somebody has gone is kept.
    void DropQueued();
    void DropQueuedOfGuests();
    void DropQueuedBeyond(std::int32_t player, std::size_t most);  // all, if the player has more
    // A message that the player has not sent, after all that the player has. It takes no number.
    void QueueAs(std::int32_t player, std::uint8_t type);

    // What the host has had of everybody, for a player who has just come, and what he makes of it.
    void SendSessionState(std::int32_t to, int players);
    bool TakeSessionState(const NetMessage& state);

    std::uint32_t LastHeard(std::int32_t player);  // by the clock; at first when it was asked
    void MarkAsHeard(std::int32_t player);
    void MarkAllAsHeard();
    LinkCounters GetCounters(std::int32_t player) const;
    void RemovePlayer(std::int32_t player);
    void RemoveAbsentPlayers();  // those that the session does not list

    void SetFrameStep(int ticks) { frame_step_ = ticks; }  // between two server frames
    void ForgetServerFrames() { frames_.Clear(); }

    LinkStatistics links;

private:
    struct Stored {
        std::int32_t player = 0;  // who has sent it, or to whom it went
        std::uint16_t size = 0;   // 0: empty
        std::uint8_t sequence = 0;
        Channel channel = Channel::Broadcast;
        std::array<std::uint8_t, kLargestMessage> bytes;
        Bytes Message() const { return {bytes.data(), size}; }
        std::int32_t Type() const { return ByteReader(Message()).Read<std::int32_t>(); }
    };
    struct Queued : Stored {
        std::int32_t place = 0;  // in the order of its channel, counted on for ever
        bool late = false;       // others of its channel have overtaken it
        std::int32_t follows =
            0;  // not 0: it has no place, and waits for this player's earlier ones
        std::uint8_t requests = 0;
        std::uint32_t request_time = 0;  // for what is missing before it
    };
    template <std::size_t N>
    struct History {
        std::array<Stored, N> entries{};
        std::size_t next = 0;
        void Add(const Stored& message)
        {
            entries[next] = message;
            next = (next + 1) % N;
        }
        void Clear()
        {
            for (Stored& entry : entries) entry.size = 0;
        }
        // The newest one that fits: numbers come again.
        template <class Fits>
        const Stored* Find(const Fits& fits) const
        {
            for (std::size_t i = 0; i < N; ++i) {
                const Stored& entry = entries[(next + N - 1 - i) % N];
                if (entry.size && fits(entry)) return &entry;
            }
            return nullptr;
        }
    };
    struct Outgoing {  // of a channel
        std::uint8_t next = 0;
        std::uint8_t previous_type = kNothing;
        std::uint16_t previous_size = 0;
        std::array<std::uint8_t, kLargestContent> previous;
    };
    struct Incoming {  // places
        std::int32_t delivered = -1, highest = -1;
    };
    struct Peer {
        std::int32_t id = 0;
        std::array<Incoming, kChannels> incoming{};
        Outgoing outgoing{};
        std::uint32_t last_delivery = 0, last_heard = 0;
        LinkCounters counters{};
        bool has_left = false;
    };
    struct Visit {  // of one search for the next message, to each peer's messages
        std::array<std::int32_t, kChannels> place{};
        int examined = 0, missing = 0;
    };
    enum class Verdict : std::uint8_t { Waits, Removed, Delivered };

    // transport_send.cpp
    bool SendSequenced(std::int32_t to, Bytes message);
    Channel ChooseChannel(std::int32_t to, std::int32_t type) const;
    void ResendNetMessage(std::int32_t to, const Stored& message);
    void ResendOrFill(std::int32_t to, Channel channel, std::uint8_t sequence,
                      const Stored* message);
    void AnswerRequest(Peer& peer, ByteReader& request);
    void AnswerFrameRequest(Peer& peer, ByteReader& request);
    void AnswerKeepAlive(Peer& peer, ByteReader& content);
    void Request(const Queued& after, std::int32_t place);

    // transport_receive.cpp
    void ReceiveUpTo(std::size_t queued);
    void TakeNotice(Bytes bytes);
    void Take(Peer& peer, const Packet& packet);
    void TakeMessage(Peer& peer, const Packet& packet);
    bool IsAwaited(const Peer& peer, Channel channel, std::int32_t place) const;
    void CountLoss(Peer& peer);
    Queued* Queue(std::int32_t from, Channel channel, std::int32_t place, bool late,
                  std::int32_t type,
                  Bytes content);  // none: there is no room
    void QueueOwnCopy(Channel channel, std::uint8_t type, Bytes content);
    void DropQueuedOf(Peer& peer);
    bool IsQueueFull() const;
    Peer* FindPeer(std::int32_t id);
    const Peer* FindPeer(std::int32_t id) const;
    Peer* GetNetPeerSlot(std::int32_t id);  // or finds it; none: there is no room

    // transport_order.cpp
    bool DeliverNext();
    Verdict Examine(std::size_t at);
    Verdict ExamineUnnumbered(std::size_t at);
    Verdict LookAfterGap(std::size_t at, Peer& peer, Visit& visit);
    bool IsRequestDue(const Queued& after, std::uint32_t now) const;
    int MostRequests(const Queued& after) const;
    Verdict DeliverFirst(std::size_t at, std::int32_t first, Peer& peer);
    std::optional<std::size_t> FindLate(const Queued& like, std::int32_t place) const;
    Verdict Deliver(std::size_t at, Peer& peer);
    Verdict Remove(std::size_t at);
    bool DeliverByForce();

    Session& session_;
    TransportRules rules_ = kMenuRules;
    Outgoing broadcast_{}, group_{};
    std::vector<Peer> peers_;
    std::vector<Visit> visits_;
    std::vector<Queued> queue_;
    History<1024> sent_{};  // of some seconds in a flight of eight
    History<256> frames_{};
    int frame_step_ = 0;

    Queued delivered_{};
    ByteWriter packet_;
};
