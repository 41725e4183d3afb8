// The host's end of a session: it answers searches, lets guests in, keeps the list of players and
// passes on what the guests send each other.
//
// A caller gets no place, and costs no key agreement, before a cookie that was sent to the caller's
// address has come back. Datagrams of no known link are never answered.
#pragma once

#include <deque>
#include <list>
#include <map>

#include "net/session_end.h"

inline constexpr std::uint32_t kCookiePeriod = 8000;  // milliseconds; cookies last into the next

class HostEnd : public SessionEnd {
public:
    HostEnd(std::unique_ptr<Carrier> carrier, std::string_view game, const SessionPlayer& self,
            std::size_t most_players);

    // Session (session.h) describes these three.
    void Remove(std::int32_t id, std::uint32_t delay);
    void ListenOnlyTo(std::optional<std::vector<std::int32_t>> ids);
    bool SpendPasswordTry(std::int32_t id);

private:
    enum class Stage : std::uint8_t {
        Entering,  // has a link, but has not told its names
        Present,
        Leaving,  // is out of the list, and still gets what was sent before
    };
    struct Guest {
        Hop hop;
        std::uint32_t ticket;
        platform::Key host_key;  // the host's public key for this link
        Allowance roll_calls;    // limits them while nobody listens to this guest
        Allowance renamings;
        Stage stage = Stage::Entering;
        std::optional<std::uint32_t> stage_end{};
        SessionPlayer player{};
        std::map<std::int32_t, Allowance> senders{};  // what other guests may send to this one
    };
    // What an address may still do. It outlasts the links, so that calling again gains nothing.
    struct Caller {
        platform::IpAddress machine;
        Allowance links, password_seconds;
    };

    void TakeDatagram(const platform::Datagram& datagram) override;
    void TakeOwnBody(Bytes body) override;
    void SendWhatIsDue() override;
    void EndWhatIsOver() override;
    const Link* FindLinkTo(std::int32_t player) override;
    bool HasUnacknowledged() const override;
    void EndAll() override;

    void AnswerFind(const platform::Datagram& datagram);
    void AnswerHello(const platform::Datagram& datagram);
    void AnswerJoin(const platform::Datagram& datagram);
    platform::Cookie MakeCookie(const platform::NetAddress& caller, std::uint32_t ticket,
                                const platform::Key& public_key, std::uint32_t period) const;
    bool IsCookieGood(const platform::NetAddress& caller, const JoinDatagram& join) const;
    bool IsFull() const;
    bool HasRoomFor(const platform::IpAddress& caller) const;
    Guest* FindGuest(const platform::NetAddress& address, std::uint32_t ticket);
    Guest* FindPlayer(std::int32_t id);  // null: nobody in the list has this id
    Caller& FindOrAddCaller(const platform::IpAddress& machine);

    bool TakeBody(Guest& guest, Bytes body);  // false: the body is malformed
    bool IsListenedTo(const Guest& guest) const;
    bool TrySpendPacket(Guest& receiver, std::int32_t from);
    void PassOn(std::int32_t from, std::int32_t to, Bytes packet);
    void Rename(SessionPlayer& player, const SessionPlayer& names);
    void Enlist(Guest& guest, const SessionPlayer& names);
    void Dismiss(Guest& guest);
    Bytes MakeWelcome(std::int32_t id);
    void TellAll(BodyKind news, const SessionPlayer& player);

    SessionText game_{};
    SessionPlayer self_;
    std::size_t most_players_;
    std::uint32_t instance_ = platform::MakeRandomNumber();
    platform::Key cookie_key_ = platform::MakeRandomKey();
    std::list<Guest> guests_;
    std::deque<Caller> callers_;
    std::int32_t last_id_ = kHostId;
    std::optional<std::vector<std::int32_t>> listened_to_;
    ByteWriter out_;
};
