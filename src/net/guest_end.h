// A guest's end of a session: it calls the host, and then keeps the one link. It goes on calling
// until the host answers or the end is closed.
#pragma once

#include "net/session_end.h"

class GuestEnd : public SessionEnd {
public:
    // Calls all of the host's addresses and uses the first one that answers.
    GuestEnd(std::unique_ptr<Carrier> carrier, std::span<const platform::NetAddress> host,
             std::uint32_t instance, const SessionPlayer& self);

    // Ends the session because the host has sent something malformed.
    void Cut();

private:
    void TakeDatagram(const platform::Datagram& datagram) override;
    void TakeOwnBody(Bytes body) override;
    void SendWhatIsDue() override;
    void EndWhatIsOver() override;
    const Link* FindLinkTo(std::int32_t player) override;
    bool HasUnacknowledged() const override;
    void EndAll() override;

    void Call();
    void TakeChallenge(const platform::Datagram& datagram);
    void TakeAccept(const platform::Datagram& datagram);
    void TakeBody(Bytes body);

    std::vector<platform::NetAddress> addresses_;
    std::uint32_t instance_;
    SessionPlayer self_;
    std::uint32_t ticket_ = platform::MakeRandomNumber();
    platform::KeyPair keys_ = platform::MakeKeyPair();

    std::optional<std::uint32_t> last_call_;
    struct Invitation {
        platform::NetAddress from;
        JoinDatagram join;
        int tries;
    };
    std::optional<Invitation> invitation_;
    std::optional<Hop> hop_;
    bool is_over_ = false;
};
