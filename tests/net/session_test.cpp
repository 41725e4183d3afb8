/*
 * Tests sessions at three depths: whole ends on a simulated network, real sockets under the
 * system's clock, and datagrams made by hand. In Ends, number 0 hosts and the guests follow in the
 * order in which they were added; Run lets milliseconds pass and moves them all. Capture records
 * the traffic, Ask picks the host's answer out of it, and Intruder uses both to go through the
 * handshake: Hello brings a Challenge, Join with its cookie brings an Accept, and the exchanged
 * public keys yield a Link. Bodies sent over such a link are sealed correctly, so the session has
 * to judge their content.
 */
#include "net/session.h"

#include <algorithm>
#include <fstream>

#include "net/carrier.h"
#include "net/host_end.h"
#include "net/link.h"
#include "net/session_search.h"
#include "support/damage.h"
#include "tests/net/ends.h"

namespace {

// Gives each player as id, blank and name, so that one comparison covers both and their order.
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
    // The line break in the new name arrives as a blank.
    ends[2].session.Rename({"Second\n", "7"});
    ends[3].session.Close();
    ends.Run(5000);
    // Ids run one ahead of the ends' numbers, and the one who left is number 3 with id 4. His id
    // is not given to anybody else.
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
        // Once the session is over, each list holds only the player himself.
        EXPECT_EQ(ListPlayers(ends[end].session).size(), 1u);
    }
}

TEST(Session, NoticesWhoFallsSilent)
{
    for (const std::size_t silent : {0u, 2u}) {
        Ends ends(2);
        const std::uint16_t port = ends[silent].session.Port();
        // Drops all that the silent end sends, while it still receives. Number 0 is the host and
        // number 2 a guest.
        ends.network.filter = [port](auto& from, auto&, auto) { return from.port != port; };
        // Two seconds before the limit nobody may be dropped; the next run ends two seconds after
        // it. A silent host ends the session for guest 1, whereas a silent guest leaves two
        // players.
        ends.Run(static_cast<int>(kLongestLinkSilence) - 2000);
        EXPECT_EQ(ends[1].session.Players().size(), 3u);
        ends.Run(4000);
        EXPECT_EQ(ends[1].session.Players().size(), silent == 0 ? 1u : 2u);
        EXPECT_EQ(ends[1].session.IsOver(), silent == 0);
        // The silent one can speak again, but must learn that he no longer belongs to the session.
        ends.network.filter = {};
        ends.Run(2000);
        EXPECT_TRUE(ends[2].session.IsOver()) << "his place is gone";
    }
}

TEST(Session, IsFoundByAsking)
{
    Ends ends(1);
    SessionSearch search;
    EXPECT_TRUE(search.Ask(ends[0].session.Port()));
    ends.Run(10);
    ASSERT_EQ(search.EnumLobbySessions().size(), 1u);
    const FoundSession found = search.EnumLobbySessions()[0];
    EXPECT_EQ(found.name, "A game");
    EXPECT_EQ(found.players, 2);

    // The instance tells one game from another at the same address. One that does not match is
    // refused, as if the player had picked a game that has since been replaced.
    ends.Add().session.Join(found.host, found.instance + 1, {"Late", ""});
    ends.Add().session.Join(found.host, found.instance, {"In time", ""});
    ends.Run(1000);
    EXPECT_FALSE(ends[2].session.IsOpen()) << "that game is over";
    EXPECT_TRUE(ends[3].session.IsOpen());
    // The ends do not run from here on, so the host answers nothing. An entry outlasts five
    // seconds in which nobody asks, but goes when a question has stayed unanswered for a second.
    platform::SleepMs(5000);
    search.Ask(ends[0].session.Port());
    EXPECT_EQ(search.EnumLobbySessions().size(), 1u) << "nobody has asked it meanwhile";
    platform::SleepMs(1000);
    EXPECT_TRUE(search.EnumLobbySessions().empty());
}

TEST(Session, IsNotFoundWhenItIsFull)
{
    Ends ends(0);
    // Hosts again with room for two, so that one guest fills the game.
    ends[0].session.Host(OpenNetworkCarrier(0), "For two", {"Host", ""}, 2);
    ends.Join("Second");
    ends.Run(50);
    SessionSearch search;
    search.Ask(ends[0].session.Port());
    ends.Run(10);
    EXPECT_TRUE(search.EnumLobbySessions().empty());
}

TEST(Session, RemovesAGuestAfterTheLastWords)
{
    // Without a delay the guest is out at 4900 ms; with 5000 he is still in then and out by 7900.
    // Either way, the message sent before Remove must arrive exactly once in spite of the losses.
    for (const std::uint32_t delay : {0u, 5000u}) {
        Ends ends(2);
        ends.network.quality = {.lost = 30, .delay = 20};
        ends[0].transport.Send(ends[1].Id(), MakeMessage(100));
        ends[0].session.Remove(ends[1].Id(), delay);
        ends.Run(4900);
        EXPECT_EQ(ends[1].session.IsOver(), delay == 0);
        ends.Run(3000);
        EXPECT_EQ(ends[1].heard.size(), 1u);
        EXPECT_TRUE(ends[1].session.IsOver());
        EXPECT_EQ(ends[2].session.Players().size(), 2u);
    }
}

// With the system's clock and sockets, each end has its thread. The host's game never looks.
TEST(Session, IsServedWhileTheGameIsBusy)
{
    constexpr std::uint32_t kPatience = 20'000;  // milliseconds
    Session host;
    ASSERT_TRUE(host.Host("A game", {"Host", ""}, 0));
    // Keeps receiving for the session while it waits, and hands each result to the condition.
    const auto Await = [](Session& session, const auto& is_done) {
        return WaitUntil([&] { return is_done(session.Receive()); }, kPatience);
    };
    const std::string port = ':' + std::to_string(host.Port());
    // The second guest comes over IPv6 where the system has it, so that both kinds of address meet
    // in one session.
    const bool has_ipv6 = std::ifstream("/proc/net/if_inet6").peek() != EOF;
    Session guests[2];
    for (const int guest : {0, 1}) {
        const platform::AddressLookup lookup((guest && has_ipv6 ? "[::1]" : "127.0.0.2") + port, 0);
        guests[guest].Join(OpenNetworkCarrier(0), lookup.Get(), 0, {"Guest", ""});
        ASSERT_TRUE(Await(guests[guest], [&](auto) { return guests[guest].IsOpen(); }));
    }
    host.ListenOnlyTo(std::vector{guests[0].LocalId(), guests[1].LocalId()});  // as in a flight
    constexpr int kPackets = 3000;
    for (int number = 0; number < kPackets; ++number) guests[0].Send(kEverybody, AsBytes(number));
    // The guest is served first. Until he has everything, nobody calls Receive for the host, so
    // passing packets on must not depend on it.
    for (Session* receiver : {&guests[1], &host}) {
        int next = 0;
        const auto HasAll = [&] {
            while (const auto packet = receiver->Receive()) {
                if (packet->from == kFromSession) continue;
                // The numbers must come without a gap, a repeat or a change of order.
                EXPECT_EQ(ReadWhole<int>(packet->bytes), next++);
            }
            return next == kPackets;
        };
        ASSERT_TRUE(WaitUntil(HasAll, kPatience)) << next;
    }
    host.Close();
    EXPECT_TRUE(Await(guests[0], [&](auto) { return guests[0].IsOver(); }));
}

// ---- Strangers and cheats

using Buffer = std::vector<std::uint8_t>;

// Holds its own copy of the bytes, so that they can be searched or carried again later.
struct Seen {
    platform::NetAddress from, to;
    Buffer bytes;
};

// Records all datagrams. Those for other machines than this one go nowhere else.
void Capture(Ends& ends, std::vector<Seen>& seen)
{
    ends.network.filter = [&seen](auto& from, auto& to, auto bytes) {
        seen.push_back({from, to, {bytes.begin(), bytes.end()}});
        return to.host == platform::kThisMachine;
    };
}

platform::NetAddress AddressOf(const End& end)
{
    return {platform::kThisMachine, end.session.Port()};
}

TEST(Session, ShowsAnEavesdropperNothingThatIsSaid)
{
    Ends ends(1);
    std::vector<Seen> seen;
    // Recording starts before the join, so that the handshake and the name are covered too.
    Capture(ends, seen);
    End& guest = ends.Join("Secret name");
    ends.Run(50);
    const std::string_view said = "Bxxxthe password and a chat line";
    guest.transport.Send(kEverybody, {reinterpret_cast<const std::uint8_t*>(said.data()), 32});
    ends.Run(200);
    ASSERT_EQ(ends[1].heard.size(), 1u);
    for (const Seen& datagram : seen)
        for (const std::string_view word : {"password", "chat line", "Secret"})
            EXPECT_TRUE(std::ranges::search(datagram.bytes, word).empty()) << word;

    // Nor does it help to play the whole visit again, from the same address.
    guest.session.Close();
    ends.Run(50);
    // Carrying a datagram adds to seen through the filter, so the loop needs a copy to run over.
    for (const Seen& datagram : std::vector(seen)) {
        ends.network.Carry(datagram.from, datagram.to, datagram.bytes);
        ends.Run(1);
    }
    // Guest 1 and the second guest make two; the repeated visit must add none.
    EXPECT_EQ(ends[0].CountNotices(SessionNotice::PlayerJoined), 2);
    EXPECT_EQ(ends[1].heard.size(), 1u);
    EXPECT_FALSE(ends[1].session.IsOver());
}

TEST(Session, TakesNoneOfItsOwnDatagramsBack)
{
    Ends ends(1);
    std::vector<Seen> seen;
    Capture(ends, seen);
    for (int i = 0; i < 50; ++i) ends[1].transport.Send(kHostId, MakeMessage(100));
    ends.Run(50);
    EXPECT_EQ(ends[0].heard.size(), 50u);
    // With sender and receiver exchanged, each end gets its own datagrams back as though the other
    // had sent them.
    for (const Seen& datagram : std::vector(seen))
        ends.network.Carry(datagram.to, datagram.from, datagram.bytes);
    ends.Run(50);
    EXPECT_TRUE(ends[1].heard.empty());
    EXPECT_FALSE(ends[1].session.IsOver());
}

TEST(Session, LetsAnHonestPlayerThroughAFloodFromForgedAddresses)
{
    Ends ends(0);
    std::vector<Seen> seen;
    Capture(ends, seen);
    // A fixed seed makes each run the same.
    std::mt19937 random(5);
    const FindDatagram find;
    const HelloDatagram hello{{DatagramKind::Hello, 1}, kSessionProtocol, 0, {}};
    const JoinDatagram join{{DatagramKind::Join, 1}, 0, {}, {}};
    const Bytes questions[] = {AsBytes(find), AsBytes(hello), AsBytes(join)};
    ends.network.every_ms = [&] {
        for (int i = 0; i < 300; ++i) {
            const auto forged = platform::MakeIpv4(0x0A000000 + random() % 0x10000);
            // The sender's port is the number of the question. An answer's port therefore tells
            // below which question it belongs to.
            ends.network.Carry({forged, static_cast<std::uint16_t>(i % 3)}, AddressOf(ends[0]),
                               questions[i % 3]);
        }
    };
    End& honest = ends.Join("Honest");
    ends.Run(20);
    ASSERT_TRUE(honest.session.IsOpen());
    ends[0].transport.Send(honest.Id(), MakeMessage(100));
    ends.Run(1);
    EXPECT_EQ(honest.heard.size(), 1u);
    for (const Seen& answer : seen) {
        if (answer.to.host == platform::kThisMachine) continue;
        ASSERT_LT(answer.to.port, 2) << "a join without a cookie gets no answer";
        // An answer no longer than its question means that a forged sender's machine is never sent
        // more bytes than the flood itself costs.
        ASSERT_LE(answer.bytes.size(), questions[answer.to.port].size());
    }

    // One look at the line takes a limited number of datagrams, however many have come.
    for (int i = 0; i < 5000; ++i) ends.network.Carry({}, AddressOf(ends[0]), questions[0]);
    seen.clear();
    // Each of the 5000 would bring an answer, so the number of answers shows how many this one
    // call took.
    ends[0].session.Receive();
    EXPECT_LT(seen.size(), 2000u);
}

// Returns the host's answer to a stranger's datagram.
Buffer Ask(Ends& ends, std::vector<Seen>& seen, const platform::NetAddress& from, Bytes question)
{
    ends.network.Carry(from, AddressOf(ends[0]), question);
    // Cleared between sending and running, so that only what follows the question is searched. An
    // empty result means that no answer came.
    seen.clear();
    ends.Run(1);
    const auto answer = std::ranges::find(seen, from, &Seen::to);
    return answer == seen.end() ? Buffer() : answer->bytes;
}

// Speaks the protocol by hand from another machine, and so can seal whatever it likes.
class Intruder {
public:
    Intruder(Ends& ends, std::vector<Seen>& seen, const platform::NetAddress& address)
        : ends_(ends), seen_(seen), address_(address)
    {
        const platform::KeyPair own = platform::MakeKeyPair();
        const HelloDatagram hello{{DatagramKind::Hello, 1}, kSessionProtocol, 0, own.public_key};
        const auto challenge =
            ReadWhole<ChallengeDatagram>(Ask(ends, seen, address, AsBytes(hello))).value();
        // The host gives an Accept only for a cookie it has made for this address, so the
        // challenge has to be returned unchanged. If the join is refused, link stays empty, which
        // callers test for.
        const JoinDatagram join{
            {DatagramKind::Join, 1}, challenge.period, challenge.cookie, own.public_key};
        if (const auto accept = ReadWhole<AcceptDatagram>(Ask(ends, seen, address, AsBytes(join))))
            link.emplace(1, *AgreeOnKeys(own, accept->public_key, platform::KeySide::Caller),
                         100'000'000, platform::NowMs());
    }
    // The handshake gives only a link. This body, which names the player, makes him a participant.
    void Enter()
    {
        ByteWriter body;
        link->Send(BeginBody(body, BodyKind::Names, SessionPlayer{}).Bytes());
        Run();
    }
    void Run()  // for a millisecond
    {
        // Sends all that the link has ready, gives the host a millisecond and feeds its answers
        // back, so that acknowledgements arrive. The bodies are read and thrown away to keep them
        // from piling up.
        while (const auto datagram = link->NextDatagram(platform::NowMs()))
            ends_.network.Carry(address_, AddressOf(ends_[0]), *datagram);
        seen_.clear();
        ends_.Run(1);
        for (const Seen& answer : seen_) {
            if (answer.to == address_) link->Take(answer.bytes, platform::NowMs());
            while (link->NextBody()) continue;
        }
    }

    std::optional<Link> link;

private:
    Ends& ends_;
    std::vector<Seen>& seen_;
    platform::NetAddress address_;
};

// Any machine but this one will do: Capture then records the host's answers and keeps them from
// going further.
constexpr platform::IpAddress kFarMachine = platform::MakeIpv4(0x0A000001);

TEST(Session, TakesACookieOnlyFromWhomItWasGivenToAndNotForLong)
{
    constexpr platform::NetAddress kCaller{kFarMachine, 1};
    // The cookie is always given to kCaller, and the join comes from the address in the case.
    // Another port or another machine fails. At an age of one period the cookie still works, and
    // at two it does not.
    const struct {
        platform::NetAddress from;
        std::uint32_t age;
        bool is_good;
    } cases[] = {{kCaller, 0, true},
                 {{kFarMachine, 2}, 0, false},
                 {{platform::MakeIpv4(0x0A000002), 1}, 0, false},
                 {kCaller, kCookiePeriod, true},
                 {kCaller, 2 * kCookiePeriod, false}};
    Ends ends(0);
    std::vector<Seen> seen;
    Capture(ends, seen);
    const platform::Key key = platform::MakeKeyPair().public_key;
    // A new ticket for each case keeps its answers apart from those of the case before.
    for (std::uint32_t ticket = 1; const auto& [from, age, is_good] : cases) {
        const HelloDatagram hello{{DatagramKind::Hello, ticket}, kSessionProtocol, 0, key};
        const auto challenge =
            ReadWhole<ChallengeDatagram>(Ask(ends, seen, kCaller, AsBytes(hello))).value();
        ends.Run(static_cast<int>(age));
        const JoinDatagram join{
            {DatagramKind::Join, ticket}, challenge.period, challenge.cookie, key};
        EXPECT_EQ(!Ask(ends, seen, from, AsBytes(join)).empty(), is_good) << ticket;
        ++ticket;
    }
}

TEST(Session, GivesOneAddressEightLinks)
{
    Ends ends(0);
    std::vector<Seen> seen;
    Capture(ends, seen);
    // The limit goes by machine, not by port: the ninth port is refused, while another machine
    // still gets a link.
    for (std::uint16_t port = 1; port <= 9; ++port)
        EXPECT_EQ(Intruder(ends, seen, {kFarMachine, port}).link.has_value(), port <= 8);
    EXPECT_TRUE(Intruder(ends, seen, {platform::MakeIpv4(0x0A000002), 1}).link);
    // A link whose owner never enters gives up its place after about five seconds.
    ends.Run(5100);
    EXPECT_TRUE(Intruder(ends, seen, {kFarMachine, 9}).link) << "the others never entered";
}

// The others must be told all of this, and their links would fill up until they are cut.
TEST(Session, LetsNobodyFloodTheOthersWithNews)
{
    Ends ends(1);
    std::vector<Seen> seen;
    Capture(ends, seen);
    for (int name = 0; name < 100; ++name) ends[1].session.Rename({std::to_string(name), ""});
    ends.Run(20);
    // Of a hundred names sent at once, sixteen have taken effect after 20 ms.
    EXPECT_EQ(ends[0].CountNotices(SessionNotice::PlayerRenamed), 16);

    // A complete visit with entry and farewell. The farewell frees the link, so the limit of eight
    // links does not apply, and a refusal comes from the number of visits.
    const auto Visit = [&](const platform::NetAddress& address) {
        Intruder visitor(ends, seen, address);
        if (!visitor.link) return false;
        visitor.Enter();
        ends.network.Carry(address, AddressOf(ends[0]), visitor.link->MakeFarewell());
        ends.Run(2);
        return true;
    };
    std::uint16_t visits = 0;
    while (visits < 100 && Visit({kFarMachine, static_cast<std::uint16_t>(visits + 1)})) ++visits;
    // One machine gets in 32 to 39 times in quick succession. Another machine is not held back by
    // that, and after a second the first has room again.
    EXPECT_GE(visits, 32);
    EXPECT_LT(visits, 40);
    EXPECT_TRUE(Visit({platform::MakeIpv4(0x0A000002), 1}));
    ends.Run(1000);
    EXPECT_TRUE(Visit({kFarMachine, 200}));
}

TEST(Session, HoldsEachGuestToARate)
{
    Ends ends(0);
    std::vector<Seen> seen;
    Capture(ends, seen);
    Intruder intruder(ends, seen, {kFarMachine, 1});
    intruder.Enter();
    ByteWriter body;
    BeginBody(body, BodyKind::Packet, kHostId).Write(0);
    constexpr std::size_t kSent = 10'000;
    for (std::size_t i = 0; i < kSent; ++i) intruder.link->Send(body.Bytes());
    for (int ms = 0; ms < 2000; ++ms) intruder.Run();
    // What the host has not taken stays unacknowledged in the link. In two seconds it may take
    // more than 4000 and fewer than 6100 of the 10,000 bodies.
    const std::size_t taken = kSent - intruder.link->CountUnacknowledged();
    EXPECT_GT(taken, 4000u);
    EXPECT_LT(taken, 6100u);
}

// Bodies of every kind, with packets of every kind in them.
Buffer MakeHostileBody(std::mt19937& random, int damaged_percent)
{
    const auto Any = [&random](unsigned count) {
        return static_cast<std::uint8_t>(random() % count);
    };
    // Half of the contents are whole four-byte values, from none to five; the others have any
    // length below the largest. Two bytes in three are zero and many of the rest small, so that a
    // good part gets past the first checks on ranges.
    Buffer content(random() % 2 ? 4 * Any(6) : random() % kLargestContent);
    for (std::uint8_t& byte : content) byte = Any(3) ? 0 : Any(Any(2) ? 4 : 256);
    ByteWriter packet, body;
    WritePacket(packet, {.type = static_cast<std::uint8_t>(Any(2) ? 51 + Any(9) : Any(128)),
                         .sequence = Any(128),
                         .channel = static_cast<Channel::Code>(Any(kChannels)),
                         .resent = Any(4) == 0,
                         .content = content});
    // A quarter of the packets are damaged even when the body around them is sound, because a
    // body's form and its packet's form are checked apart.
    BeginBody(body, BodyKind::Packet, std::int32_t{Any(2) ? 1 : Any(4)})
        .WriteBytes(Any(4) ? packet.Bytes() : Damage(packet.Bytes(), random));
    // With 0 percent every body returns here; with 10, nine in ten do.
    if (Any(100) >= damaged_percent) return body.Bytes();
    if (Any(2)) {
        const SessionPlayer player{Any(5), "tag", "name"};
        BeginBody(body, BodyKind{Any(8)}, player);
    }
    Buffer damaged = Any(2) ? body.Bytes() : Damage(body.Bytes(), random);
    if (damaged.empty()) damaged.push_back(0);
    return damaged;
}

// Needs a host and two guests. The message goes from one guest to the other, and the list is
// cleared first so that nothing heard earlier can count.
void ExpectTheGameGoesOn(Ends& ends)
{
    ends.Run(100);
    ends[2].heard.clear();
    ends[1].transport.Send(ends[2].Id(), MakeMessage(100, 300));
    ends.Run(100);
    EXPECT_TRUE(std::ranges::count(ends[2].heard, ends[1].Id(), &Heard::from));
}

TEST(Session, SurvivesHostileDatagramsOfStrangers)
{
    Ends ends(1);
    std::vector<Seen> seen;
    Capture(ends, seen);
    ends.Join("Second");
    SessionSearch search;
    search.Ask(ends[0].session.Port());
    // Gathers genuine traffic of all kinds for the damage below, including the search's question
    // and its answer.
    for (int i = 0; i < 10; ++i, ends.Run(30)) ends[1].transport.Send(kEverybody, MakeMessage(99));
    // Stops the recording. The loop keeps a reference into seen, which would become invalid if the
    // list grew.
    ends.network.filter = {};
    std::mt19937 random(8);
    for (int i = 0; i < 20'000; ++i) {
        const Seen& datagram = seen[random() % seen.size()];
        ends.network.Carry(datagram.from, datagram.to, Damage(datagram.bytes, random));
        // Fifty damaged datagrams arrive for each millisecond that the ends run.
        if (i % 50 > 0) continue;
        ends.Run(1);
        search.EnumLobbySessions();
    }
    EXPECT_EQ(ends[0].session.Players().size(), 3u);
    ExpectTheGameGoesOn(ends);
}

TEST(Session, SurvivesHostileBodiesOfAGuest)
{
    std::mt19937 random(9);
    for (const TransportRules& rules : {kMenuRules, kFlightRules}) {
        Ends ends(2, rules);
        std::vector<Seen> seen;
        Capture(ends, seen);
        for (std::uint32_t visit = 0; visit < 25; ++visit) {
            // Each visit comes from its own machine, so that the limits on links and visits do not
            // keep it out.
            Intruder intruder(ends, seen, {platform::MakeIpv4(0x0A000001 + visit), 1});
            ASSERT_TRUE(intruder.link);
            intruder.Enter();
            for (int i = 0; i < 1500 && !intruder.link->IsOver(platform::NowMs()); ++i) {
                // The first visitor sends 1400 well-formed bodies before any damaged ones, so that
                // their content is tried at length. The others damage one in ten from the start
                // and are soon cut off.
                intruder.link->Send(MakeHostileBody(random, visit == 0 && i < 1400 ? 0 : 10));
                if (i % 10 == 0) intruder.Run();
            }
            EXPECT_TRUE(intruder.link->IsOver(platform::NowMs())) << "a malformed body ends it";
        }
        ExpectTheGameGoesOn(ends);
    }
}

// The test plays the host, from an address on another machine. Capture catches what the guest
// sends there, and Tell carries the answers to him.
TEST(Session, SurvivesHostileBodiesOfTheHost)
{
    constexpr platform::NetAddress kHost{kFarMachine, 1};
    std::mt19937 random(10);
    Ends ends(0);
    std::vector<Seen> seen;
    Capture(ends, seen);
    for (int visit = 0; visit < 100; ++visit) {
        End guest(visit % 2 ? kMenuRules : kFlightRules);
        guest.session.Join(kHost, 0, {"Guest", ""});
        const auto Tell = [&](Bytes datagram) {
            ends.network.Carry(kHost, AddressOf(guest), datagram);
            guest.Listen();
        };
        // Lets the Hello go out, which is then the last datagram recorded. Its ticket and public
        // key are needed for all the answers.
        guest.Listen();
        const auto hello = ReadWhole<HelloDatagram>(seen.back().bytes).value();
        const std::uint32_t ticket = hello.head.ticket;
        const platform::KeyPair own = platform::MakeKeyPair();
        Tell(AsBytes(ChallengeDatagram{{DatagramKind::Challenge, ticket}, 0, {}}));
        Tell(AsBytes(AcceptDatagram{{DatagramKind::Accept, ticket}, own.public_key}));
        // The key side is the opposite of the one in Intruder, because here the test is the one
        // being called.
        Link link(ticket, *AgreeOnKeys(own, hello.public_key, platform::KeySide::Called),
                  100'000'000, platform::NowMs());
        ByteWriter welcome;
        // The guest gets id 9, and the list that follows must contain it. Every third welcome is
        // damaged, beginning with the first.
        BeginBody(welcome, BodyKind::Welcome, 9, SessionText());
        for (const std::int32_t id : {1, 2, 3, 9}) welcome.Write(SessionPlayer{id, "", ""});
        link.Send(visit % 3 ? welcome.Bytes() : Damage(welcome.Bytes(), random));
        for (int i = 0; i < 300; ++i) {
            Buffer body = MakeHostileBody(random, 2);
            if (body.size() > 1 && body[1] == 0) body[1] = kHostId;
            link.Send(body);
        }
        while (const auto datagram = link.NextDatagram(platform::NowMs())) Tell(*datagram);
        EXPECT_FALSE(guest.session.IsHost());
        // Whatever the host sent, the session is open exactly when the guest's own id is among its
        // players.
        EXPECT_EQ(guest.session.IsOpen(), guest.session.IsPlayer(guest.Id()));
    }
}

}  // namespace
