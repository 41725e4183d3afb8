#include "net/session.h"

#include "net/session_search.h"
#include "support/damage.h"
#include "tests/net/ends.h"

namespace {

std::vector<std::string> ListPlayers(const Session& session)
{
    std::vector<std::string> names;
    for (const SessionPlayer& player : session.Players())
        names.push_back(std::to_string(player.id) + ' ' + std::string(GetText(player.name)));
    return names;
}

TEST(Session, TellsEverybodyWhoTakesPart)
{
    Ends ends(1);
    ends.network.quality = {.lost = 20, .doubled = 20, .delay = 20, .late = 60};
    for (const char* name : {"Second", "Third", "Fourth"}) {
        ends.Join(name);
        ends.Run(3000);
    }
    ends[2].session.Rename({"Second\n", "7"});
    ends[3].session.Close();
    ends.Run(5000);
    const std::vector<std::string> expected = {"1 Host", "2 Guest 1", "3 Second ", "5 Fourth"};
    for (const int end : {0, 1, 2, 4}) {
        EXPECT_EQ(ListPlayers(ends[end].session), expected) << end;
        EXPECT_EQ(ends[end].session.Game(), "A game");
    }
    EXPECT_EQ(ends[0].CountNotices(SessionNotice::PlayerJoined), 4);
    EXPECT_EQ(ends[0].CountNotices(SessionNotice::PlayerRenamed), 1);
    EXPECT_EQ(ends[0].CountNotices(SessionNotice::PlayerLeft), 1);

    ends[0].session.Close();
    ends.Run(1000);
    for (const int end : {1, 2, 4}) {
        EXPECT_TRUE(ends[end].session.IsOver());
        EXPECT_EQ(ListPlayers(ends[end].session).size(), 1u);
    }
}

TEST(Session, NoticesWhoFallsSilent)
{
    for (const std::size_t silent : {0u, 2u}) {
        Ends ends(2);
        const std::uint16_t port = ends[silent].session.Port();
        ends.network.filter = [port](auto& from, auto&, auto) { return from.port != port; };
        ends.Run(static_cast<int>(kLongestSessionSilence) - 2000);
        EXPECT_EQ(ends[1].session.Players().size(), 3u);
        ends.Run(4000);
        EXPECT_EQ(ends[1].session.Players().size(), silent == 0 ? 1u : 2u);
        EXPECT_EQ(ends[1].session.IsOver(), silent == 0);
        ends.network.filter = {};
        ends.Run(2000);
        EXPECT_TRUE(ends[2].session.IsOver()) << "his place is gone";
    }
}

TEST(Session, IsFoundByAsking)
{
    Ends ends(1);
    SessionSearch search;
    const platform::NetAddress host{platform::kThisMachine, ends[0].session.Port()};
    search.Ask(host);
    ends.Run(10);
    ASSERT_EQ(search.Sessions().size(), 1u);
    const FoundSession found = search.Sessions()[0];
    EXPECT_EQ(found.name, "A game");
    EXPECT_EQ(found.players, 2);

    ends.Add().session.Join(found.host, found.instance + 1, {"Late", ""});
    ends.Add().session.Join(found.host, found.instance, {"In time", ""});
    ends.Run(1000);
    EXPECT_FALSE(ends[2].session.IsOpen()) << "that game is over";
    EXPECT_TRUE(ends[3].session.IsOpen());
    platform::SleepMs(5000);
    EXPECT_TRUE(search.Sessions().empty());
}

// ---- Strangers and cheats

struct Seen {
    platform::NetAddress from, to;
    std::vector<std::uint8_t> bytes;
};

TEST(Session, TakesPacketsOnlyFromTheirSender)
{
    Ends ends(2);
    Seen seen;
    ends.network.filter = [&seen](auto& from, auto& to, auto bytes) {
        seen = {from, to, {bytes.begin(), bytes.end()}};
        return false;
    };
    ends[1].session.Send(ends[0].Id(), std::vector<std::uint8_t>{0, 0});
    ends.network.filter = {};

    const auto Arrives = [&](const platform::NetAddress& from, const Seen& packet) {
        ends.network.Carry(from, packet.to, packet.bytes);
        return ends[0].session.Receive().has_value();
    };
    constexpr std::size_t kSendersId = 9;
    Seen forged = seen;
    forged.bytes[kSendersId] = static_cast<std::uint8_t>(ends[2].Id());
    const platform::NetAddress other{platform::kThisMachine, ends[2].session.Port()};
    EXPECT_FALSE(Arrives(seen.from, forged));
    EXPECT_FALSE(Arrives(other, seen));
    EXPECT_FALSE(Arrives(other, forged));
    EXPECT_TRUE(Arrives(seen.from, seen));
}

// What several players send each other, packets of every kind among them.
std::vector<Seen> Listen(Ends& ends)
{
    std::vector<Seen> seen;
    ends.network.filter = [&seen](auto& from, auto& to, auto bytes) {
        if (seen.size() < 3000) seen.push_back({from, to, {bytes.begin(), bytes.end()}});
        return true;
    };
    ends.network.quality.lost = 20;
    for (int i = 0; i < 200; ++i) {
        const auto message = MakeMessage(i % 128, 4 + static_cast<std::size_t>(i * 5 % 509));
        ends[static_cast<std::size_t>(i % 4)].transport.Send(i % 3, message);
        if (i % 20 == 0) ends[0].transport.SendSessionState(ends[2].Id(), 4);
        ends.Run(30);
    }
    ends.Join("Late");
    ends.Run(1000);
    ends.network.filter = {};
    ends.network.quality.lost = 0;
    return seen;
}

// Past the session's key, or else few would get any further.
std::vector<std::uint8_t> DamageInside(const std::vector<std::uint8_t>& packet,
                                       std::mt19937& random)
{
    constexpr std::size_t kHead = 9;
    const auto kept =
        static_cast<std::ptrdiff_t>(std::min(random() % 4 ? kHead : 0, packet.size() - 1));
    auto damaged = Damage({packet.begin() + kept, packet.end()}, random);
    damaged.insert(damaged.begin(), packet.begin(), packet.begin() + kept);
    return damaged;
}

// From a player who cheats, be it the host himself, and from strangers.
TEST(Session, SurvivesHostilePackets)
{
    constexpr int kPackets = 20'000;
    for (const std::size_t cheat : {0u, 1u}) {
        Ends ends(3);
        std::vector<Seen> seen = Listen(ends);
        std::mt19937 random(8);
        const std::uint16_t port = ends[cheat].session.Port();
        const auto IsCheats = [port](const Seen& packet) { return packet.from.port == port; };
        std::erase_if(seen, [&](const Seen& packet) { return !IsCheats(packet) && random() % 4; });
        for (int i = 0; i < kPackets; ++i) {
            const Seen& packet = seen[random() % seen.size()];
            constexpr platform::NetAddress kStranger{0x0A000001, 4000};
            ends.network.Carry(IsCheats(packet) ? packet.from : kStranger, packet.to,
                               DamageInside(packet.bytes, random));
            if (i % 50 == 0) ends.Run(1);
        }
        ends.Run(5000);
        if (cheat == 0) continue;  // his game is his to spoil

        ends[2].heard.clear();
        ends[0].transport.Send(ends[2].Id(), MakeMessage(100, 300));
        ends.Run(100);
        ASSERT_FALSE(ends[2].heard.empty());
        EXPECT_EQ(ends[2].heard.back().content.size(), 296u);
    }
}

}  // namespace
