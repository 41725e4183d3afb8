// The part of a session that faces the line: the host's end or a guest's. It is served by a thread
// of its own, or under the manual clock whenever the game looks for packets.
//
// The game speaks to both kinds alike, in the bodies of session_wire.h: it sends what a guest sends
// and receives what a guest receives. Nothing here waits.
#pragma once

#include <mutex>

#include "net/carrier.h"
#include "net/link.h"

class SessionEnd {
public:
    explicit SessionEnd(std::unique_ptr<Carrier> carrier);
    virtual ~SessionEnd() = default;

    // Takes a bounded number of datagrams and sends what is due. Only one thread may call it.
    void Serve();

    void Send(Bytes body);
    // Replaces `body` with the oldest body that waits for the game, or returns false when none
    // waits. An empty body says that the session is over.
    bool Receive(std::vector<std::uint8_t>& body);
    bool IsAllAcknowledged();
    LinkCounters GetCounters(std::int32_t player);
    void Close();  // only after the last Serve

    const Carrier& GetCarrier() const { return *carrier_; }

protected:
    // Holds the end against the other thread, and brings now_ up to date.
    std::unique_lock<std::mutex> Enter();

    // These run with the end held.
    virtual void TakeDatagram(const platform::Datagram& datagram) = 0;
    virtual void TakeOwnBody(Bytes body) = 0;  // from the game on this machine
    virtual void SendWhatIsDue() = 0;
    virtual void EndWhatIsOver() = 0;  // runs after all that has come was read
    virtual const Link* FindLinkTo(std::int32_t player) = 0;  // null: none leads there
    virtual bool HasUnacknowledged() const = 0;
    virtual void EndAll() = 0;

    struct Hop {
        platform::NetAddress address;
        platform::IpAddress called;
        Link link;
    };
    void Transmit(Hop& hop);
    void SayFarewell(Hop& hop);

    void PostToGame(Bytes body);
    std::size_t CountPosted() const { return inbox_.Size(); }
    static constexpr std::size_t kMostPosted = 16'384;  // beyond it, packets and names are dropped

    std::unique_ptr<Carrier> carrier_;
    std::uint32_t now_;

private:
    std::mutex mutex_;
    Ring<std::vector<std::uint8_t>> inbox_;
};
