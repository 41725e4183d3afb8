// Several ends of one session in one program, over a network of the test.
#pragma once

#include <gtest/gtest.h>
#include <memory>
#include <string>
#include <vector>

#include "net/lobby_session.h"
#include "net/network.h"
#include "support/test_network.h"

// Owns a copy of the content, so it can be compared long after the message itself is gone.
struct Heard {
    std::int32_t from, type;
    std::vector<std::uint8_t> content;
    friend bool operator==(const Heard&, const Heard&) = default;
};

// The size must be at least 4, since the type fills the first four bytes. The others depend on
// position, size and type, so mixed-up or shifted content shows: byte 4 of a message of type 1 and
// size 6 is 28 + 6 + 1 = 35.
inline std::vector<std::uint8_t> MakeMessage(std::int32_t type, std::size_t size = 4)
{
    std::vector<std::uint8_t> message(size);
    for (std::size_t i = 4; i < size; ++i)
        message[i] = static_cast<std::uint8_t>(i * 7 + size + static_cast<std::size_t>(type));
    std::memcpy(message.data(), &type, 4);
    return message;
}

// Empty when the time runs out first.
inline std::optional<NetMessage> AwaitLobbyMessage(std::uint32_t seconds)
{
    std::optional<NetMessage> message;
    WaitUntil([&] { return (message = ReceiveFrontNetMessage()).has_value(); }, seconds * 1000);
    return message;
}

struct End {
    explicit End(const TransportRules& rules) { transport.Reset(rules); }
    void Listen()
    {
        // Takes whatever has come in. The host's session state is handed back to the transport and
        // recorded like any other message.
        while (const auto message = transport.GetNextNetMessage()) {
            if (message->type == kSessionState && message->from == session.HostId())
                transport.TakeSessionState(*message);
            std::vector<std::uint8_t> content(message->content.begin(), message->content.end());
            (message->from == kFromSession ? notices : heard)
                .push_back({message->from, message->type, std::move(content)});
        }
    }
    std::int32_t Id() const { return session.LocalId(); }
    int CountNotices(SessionNotice::Kind kind) const
    {
        return static_cast<int>(std::ranges::count(notices, kind, &Heard::type));
    }

    // The transport keeps to this session, so the session has to be declared before it and outlive
    // it.
    Session session;
    Transport transport{session};
    std::vector<Heard> heard, notices;
};

class Ends {
public:
    explicit Ends(int guests, const TransportRules& rules = kMenuRules, unsigned seed = 1)
        : network(seed), rules_(rules)
    {
        // The host must be the first end, because Join takes the port from ends[0].
        EXPECT_TRUE(Add().session.Host("A game", {"Host", "0"}, 0));
        for (int guest = 1; guest <= guests; ++guest) {
            Join("Guest " + std::to_string(guest));
            // Each guest gets time to be let in before the next one asks, so they enter in order.
            Run(50);
            EXPECT_TRUE(ends.back()->session.IsOpen());
        }
        Run(50);
    }
    End& Add() { return *ends.emplace_back(std::make_unique<End>(rules_)); }
    End& Join(const std::string& name)
    {
        End& guest = Add();
        EXPECT_TRUE(
            guest.session.Join({platform::kThisMachine, ends[0]->session.Port()}, 0, {name, "1"}));
        return guest;
    }
    End& operator[](std::size_t end) { return *ends[end]; }

    void Run(int milliseconds)
    {
        for (; milliseconds > 0; --milliseconds) {
            platform::SleepMs();
            // A test may empty a place to make an end vanish, and the others keep their indices.
            for (const auto& end : ends)
                if (end) end->Listen();
        }
    }

    // Declared before the ends, so that it is there before the first session and goes after the
    // last.
    TestNetwork network;
    std::vector<std::unique_ptr<End>> ends;

private:
    TransportRules rules_;
};
