// Messages between players that arrive once, whole and in the order in which their sender has sent
// them, even over a session that loses packets, as ours does when the game reads too little.
//
// A message is a 32-bit type of 0 to 127 and its content, together at most 512 bytes. Each packet
// repeats the message before it. The receiver asks for what is still missing, and gives it up in
// the end. Menus and flight share the one transport of the program and treat it by different rules.
// Nothing here waits: GetNextNetMessage does what is due.
#pragma once

#include <vector>

#include "net/allowance.h"
#include "net/link_statistics.h"
#include "net/packet.h"
#include "net/session.h"

// The transport's own messages. The flight's types go up to 50, and from 60 to 63; the menus' begin
// at 58.
enum TransportMessage : std::uint8_t {
    kHello = 13,         // a player's flight engine has started
    kPlayerCount = 14,   // the number of entries in the host's table
    kPlayerEntry = 15,   // an index and that entry of the table
    kFrameRequest = 51,  // for a server frame that is missing: its tick and sequence
    kAnswer = 54,        // answers the host's kKeepAlive: its time, delivered, losses, requests
    kKeepAlive = 55,     // the next numbers that are expected of each channel; the sender's time
    kRequest = 56,       // for a message that is missing: sequence, channel
    kInFlight = 58,      // the host flies: mission clock, version, 0
    kSessionState = 59,  // to a new player: players, peers, the host's time, each peer's numbers
    kHostLost = 70,      // stays here: a guest queues it when the host has gone
    kPlayerLost = 71,    // stays here: the host queues it for a player who has gone silent
    kSilence = 91,       // from the host to a player whom it drops for silence
};
inline constexpr std::size_t kQueueSize = 1024;
inline constexpr std::size_t kNearlyFull = kQueueSize - 1;  // a packet can bring two messages

// The flight's messages that the transport treats specially.
inline constexpr std::uint8_t kInput = 1;        // may overtake others in the asynchronous mode
inline constexpr std::uint8_t kServerFrame = 2;  // kept longer than others: the world needs it
inline constexpr std::uint8_t kHostLeaves = 8, kDropPlayer = 21;  // outlast DropQueued
// After a server frame whose tick has this bit, all machines compare their worlds.
inline constexpr std::uint32_t kFrameMark = 0x80000000;

template <std::uint8_t type>
inline constexpr std::array<std::uint8_t, kTypeSize> kBareMessage{type};

struct TransportRules {
    int first_type;    // lower types are dropped: they are left over from a flight
    bool sends_twice;  // an empty message after each one carries it again at once
    int most_missing;  // missing messages of a player that one call looks after
    bool patient;      // each request for a message waits twice as long as the last
    int most_repeats, most_frame_repeats;  // of a request for a message
    bool drops_guests;    // guests' messages give way to the host's in a full queue
    bool tells_counters;  // a guest answers the host's keep-alives with its LinkCounters
};
inline constexpr TransportRules kMenuRules{.first_type = 51,
                                           .sends_twice = true,
                                           .most_missing = 1000,
                                           .patient = false,
                                           .most_repeats = 20,
                                           .most_frame_repeats = 20,
                                           .drops_guests = false,
                                           .tells_counters = true};
inline constexpr TransportRules kFlightRules{.first_type = 0,
                                             .sends_twice = false,
                                             .most_missing = 25,
                                             .patient = true,
                                             .most_repeats = 3,
                                             .most_frame_repeats = 5,
                                             .drops_guests = true,
                                             .tells_counters = false};

struct NetMessage {
    // The sender is a player or kFromSession. From the session, `type` is a notice's kind and
    // `content` its player.
    std::int32_t from;
    std::int32_t type;
    Bytes content;  // valid until the next call
};

class Transport {
public:
    explicit Transport(Session& session);
    void Reset(const TransportRules& rules);  // for a new session
    void SetRules(const TransportRules& rules) { rules_ = rules; }

    // Sends to a player, who may be the sender, or to kEverybody, which includes the sender.
    // Returns false when the message cannot be sent.
    bool Send(std::int32_t to, Bytes message);
    // Sends at once and outside the numbering. Such a message is never repeated.
    bool SendNetControl(std::int32_t to, Bytes message);

    void ReceiveNetPackets();  // queues what has come
    void SendDueKeepAlives();  // sends a keep-alive to each peer that has been quiet for a while
    std::optional<NetMessage> GetNextNetMessage();  // calls the two above first

    bool IsQueued(SessionNotice::Kind notice) const;
    std::size_t CountQueued() const { return queue_.size(); }
    // These drop queued messages, and nobody waits for missing ones afterwards. The news that
    // somebody has gone is kept.
    void DropQueued();
    void DropQueuedOfGuests();
    // Drops all messages of the player when more than `most` are queued.
    void DropQueuedBeyond(std::int32_t player, std::size_t most);
    // Queues a message as if the player had sent it, after the player's others. It takes no
    // number.
    void QueueAs(std::int32_t player, std::uint8_t type);

    // The host tells a new player at which numbers everybody's messages stand, and that player goes
    // on from there. The menus also send how many players there are, which nobody reads.
    void SendSessionState(std::int32_t to, int players = 0);
    bool TakeSessionState(const NetMessage& state);

    // Returns when the player was last heard, in milliseconds of platform::NowMs. A player who has
    // not been heard yet counts from the first call.
    std::uint32_t LastHeard(std::int32_t player);
    void MarkAsHeard(std::int32_t player);
    void MarkAllAsHeard();
    void RemovePlayer(std::int32_t player);
    void RemoveAbsentPlayers();  // those that the session does not list

    void SetFrameStep(int ticks) { frame_step_ = ticks; }  // between two server frames
    void ForgetServerFrames() { frames_.Clear(); }

    LinkStatistics links;

private:
    struct Stored {
        std::int32_t player = 0;  // the sender or the receiver
        std::uint16_t size = 0;   // 0: empty
        std::uint8_t sequence = 0;
        Channel::Code channel = Channel::Broadcast;
        std::array<std::uint8_t, kLargestMessage> bytes;
        Bytes Message() const { return {bytes.data(), size}; }
        std::int32_t Type() const { return ByteReader(Message()).Read<std::int32_t>(); }
        Bytes Content() const { return Message().subspan(kTypeSize); }
    };
    struct Queued : Stored {
        std::int32_t place = 0;  // in the endless count of its channel
        bool late = false;       // others of its channel have overtaken it
        // When not 0, the entry has no place and waits for this player's earlier messages.
        std::int32_t follows = 0;
        std::uint8_t requests = 0;
        std::uint32_t request_time = 0;  // of the last request for what is missing before it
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
        // Returns the newest entry that fits, because sequence numbers come again.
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
    struct Outgoing {  // what one channel has sent
        std::uint8_t next = 0;
        std::uint8_t previous_type = kNothing;
        std::uint16_t previous_size = 0;
        std::array<std::uint8_t, kLargestContent> previous;
    };
    struct Incoming {  // places in the order of one channel
        std::int32_t delivered = -1, highest = -1;
    };
    struct Peer {
        std::int32_t id = 0;
        std::array<Incoming, kChannels> incoming{};
        Outgoing outgoing{};
        std::uint32_t quiet_since = 0;  // the last delivery, or keep-alive sent for lack of one
        std::uint32_t last_heard = 0;
        Allowance replies;  // to what this player asks for or lacks
        bool has_left = false;
    };
    struct Visit {  // how far one search for the next message has come in a peer's messages
        std::array<std::int32_t, kChannels> examined_to{};
        int examined = 0, missing = 0;
    };
    enum class Verdict : std::uint8_t { Waits, Removed, Delivered };

    // transport_send.cpp
    bool SendSequenced(std::int32_t to, Bytes message);
    Channel::Code ChooseChannel(std::int32_t to, std::int32_t type) const;
    void ResendNetMessage(std::int32_t to, const Stored& message);
    void ResendOrFill(std::int32_t to, Channel::Code channel, std::uint8_t sequence,
                      const Stored* message);
    const Stored* FindSent(std::int32_t to, Channel::Code channel, std::int32_t sequence) const;
    void AnswerRequest(Peer& peer, ByteReader& request);
    void AnswerFrameRequest(Peer& peer, ByteReader& request);
    void AnswerKeepAlive(Peer& peer, ByteReader& content);
    void Request(Peer& from, const Queued& after, std::int32_t place);

    // transport_receive.cpp
    void ReceiveUpTo(std::size_t queued);
    void TakeNotice(Bytes bytes);
    void Take(Peer& peer, const Packet& packet);
    void TakeMessage(Peer& peer, const Packet& packet);
    bool IsAwaited(const Peer& peer, Channel::Code channel, std::int32_t place) const;
    // Returns null when the queue has no room.
    static constexpr std::int32_t kNoPlace = 0;
    static constexpr bool kInTurn = false, kLate = true;
    Queued* Queue(std::int32_t from, Channel::Code channel, std::int32_t place, bool late,
                  std::int32_t type, Bytes content);
    void QueueOwnCopy(Channel::Code channel, std::uint8_t type, Bytes content);
    void DropQueuedOf(Peer& peer);
    bool IsQueueFull() const;
    Peer* FindPeer(std::int32_t id);
    Peer* FindOrAddPeer(std::int32_t id);  // null: there is no room

    // transport_order.cpp
    bool DeliverNext();
    Verdict Examine(std::size_t at);
    Verdict ExamineUnnumbered(std::size_t at);
    Verdict LookAfterGap(std::size_t at, Peer& peer, Visit& visit);
    bool IsRequestDue(const Queued& after, std::uint32_t now) const;
    int MostRepeats(const Queued& after) const;
    Verdict DeliverFirst(std::size_t at, std::int32_t first, Peer& peer);
    std::optional<std::size_t> FindLate(const Queued& like, std::int32_t place) const;
    Verdict Deliver(std::size_t at, Peer& peer);
    Verdict Remove(std::size_t at);
    bool DeliverByForce();

    Session& session_;
    TransportRules rules_ = kMenuRules;
    Outgoing broadcast_{}, unordered_{};
    std::vector<Peer> peers_;
    std::vector<Visit> visits_;
    std::vector<Queued> queue_;
    History<1024> sent_{};  // holds some seconds of a flight of eight
    History<256> frames_{};
    int frame_step_ = 0;

    Queued delivered_{};
    ByteWriter packet_;
};
