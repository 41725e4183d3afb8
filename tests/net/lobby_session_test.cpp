/*
 * Plays a lobby from the menus' side against further ends held in the same program, and checks the
 * messages, faults and times that come out. Most tests begin with MeetGuest, which leaves this
 * side as host with one admitted guest. The other ends are moved by network_.every_ms, so a test
 * that puts its own function there takes over that duty and decides which ends still listen. The
 * lobby, the pilot and session_reports live outside the fixture and have to be reset. A flight
 * borrows the lobby's session between TakeOverNetwork and GiveBackNetwork; after that, lobby
 * messages can be awaited again.
 */
#include "net/lobby_session.h"

#include "net/flight_messages.h"
#include "net/network.h"
#include "profile/pilot_record.h"
#include "profile/settings.h"
#include "support/foundation_reports.h"
#include "support/free_port.h"
#include "tests/net/ends.h"

namespace {

// The menus' session, and other ends in the same program that move while it waits.
class LobbySession : public testing::Test {
protected:
    LobbySession()
    {
        // The reports are shared by all tests of the program, so an earlier test's faults would be
        // counted here.
        session_reports = {};
        network_.every_ms = [this] {
            // There is no guest before MeetGuest, nor after a test has reset it.
            if (guest_) guest_->Listen();
        };
    }
    ~LobbySession() override
    {
        // This close waits for nobody, so a guest who no longer answers cannot hold up the end of
        // a test. MeetGuest may have moved the nearby port, which later tests expect at its usual
        // value.
        CloseLobbySessionNoHandshake();
        network.nearby_port = kGamePort;
    }

    static bool Open(const std::string& address, bool host, int type = kTcpIp)
    {
        return OpenLobbySession({.pilot = "Issa",
                                 .rank = 3,
                                 .game = "",
                                 .network_type = type,
                                 .address = address,
                                 .host = host});
    }
    // Waits are in seconds of test time. The first one only lets the guest's join come through,
    // and its result is dropped; AdmitPlayer needs the id that the guest has by then. An IPX
    // address carries no port for the guest to use, so nearby_port supplies it.
    void MeetGuest(int type = kTcpIp)
    {
        const std::uint16_t port = FindFreePort();
        network.nearby_port = port;
        ASSERT_TRUE(Open(type == kIpx ? "friend:1" : ":" + std::to_string(port), true, type));
        guest_ = std::make_unique<End>(kMenuRules);
        guest_->session.Join({platform::kThisMachine, port}, 0, {"Guest", ""});
        AwaitLobbyMessage(1);
        ASSERT_TRUE(AdmitPlayer(guest_->Id()));
    }

    TestNetwork network_;
    // Declared after network_, so that it is destroyed first, while its network still stands.
    std::unique_ptr<End> guest_;
};

TEST_F(LobbySession, SaysWhyThereIsNone)
{
    // This socket serves two cases: hosting on its port finds the port taken, and joining there
    // reaches a machine on which no game answers.
    platform::DatagramSocket taken;
    taken.Open();
    const std::string port = ':' + std::to_string(taken.Port());
    using enum SessionFault;
    const struct {
        SessionFault fault;
        std::string address;
        bool host;
        int type;
    } cases[] = {
        {NoConnection, "", true, kSerialCable},        {NoConnection, "555-1234", false, kModem},
        {NoConnection, "", true, kSerialCable + 1},    {PortTaken, port, true, kTcpIp},
        {NoMachine, "nowhere.example", false, kTcpIp}, {NoGame, "127.0.0.1" + port, false, kTcpIp}};
    for (const auto& [fault, address, host, type] : cases) {
        session_reports = {};
        EXPECT_FALSE(Open(address, host, type));
        // Comparing the whole list also catches a fault that is reported twice.
        EXPECT_EQ(session_reports.faults, std::vector{fault}) << address;
    }
}

TEST_F(LobbySession, HoldsSixteenOverTcpIp)
{
    MeetGuest();
    // The host and the guest hold two of the sixteen places, so fourteen callers get in and the
    // last ones are refused.
    std::array<Session, 16> callers;
    for (Session& caller : callers)
        caller.Join({platform::kThisMachine, network.session.Port()}, 0, {"Caller", ""});
    network_.every_ms = [&] {
        for (Session& caller : callers) caller.Receive();
    };
    AwaitLobbyMessage(1);
    EXPECT_EQ(GetLobbyPlayerTable().size(), 16u);
    // A refused caller has stopped joining without ever having come in.
    EXPECT_FALSE(callers.back().IsJoining() || callers.back().IsOpen());
}

// The guest's machine answers, but the guest's game hangs.
TEST_F(LobbySession, TellsOfAGuestWhoHasGoneSilent)
{
    MeetGuest();
    const NetPlayerEntry self = GetLobbyPlayerTable()[0];
    EXPECT_EQ(GetText(self.name), "Issa");
    EXPECT_EQ(GetLobbyPlayerRank(self), 3);
    // The guest still listens here, so fifty seconds without a message from him must pass without
    // news.
    EXPECT_FALSE(AwaitLobbyMessage(50)) << "a quiet guest is not a silent one";
    EXPECT_GT(GetPeerPing(guest_->Id()), 0);

    // Receive alone keeps the session's link alive, while nothing reads or answers in the
    // transport above it.
    network_.every_ms = [this] { guest_->session.Receive(); };
    const std::uint32_t start = platform::NowMs();
    const auto lost = AwaitLobbyMessage(100);
    ASSERT_TRUE(lost);
    EXPECT_EQ(lost->type, kPlayerLost);
    EXPECT_EQ(lost->from, guest_->Id());
    EXPECT_NEAR(platform::NowMs() - start, 43'500, 1'600);

    // The news of the loss names the guest as its sender. It must not take a place in his own
    // numbering, or his next real message would be dropped as one already heard.
    guest_->transport.Send(kHostId, MakeMessage(100));
    const auto next = AwaitLobbyMessage(1);
    ASSERT_TRUE(next) << "the news has used up the guest's next number";
    EXPECT_EQ(next->type, 100);
}

// The links repair what they lose, but the players still want to know of it.
TEST_F(LobbySession, TellsHowMuchALineLosesOnEitherWay)
{
    for (const bool toward_host : {false, true}) {
        MeetGuest();
        // Spares one direction and drops every tenth datagram of the other. With toward_host
        // false, a datagram to the host's port passes at once, and one to the guest is counted.
        // The port is captured anew in each pass, because each pass opens a new session.
        network_.filter = [=, host = network.session.Port(), count = 0](
                              auto&, const platform::NetAddress& to, auto) mutable {
            return (to.port == host) != toward_host || ++count % 10 != 0;
        };
        for (int i = 0; i < 300; ++i) {
            SendFrontNetMessage(guest_->Id(), MakeMessage(100));
            guest_->transport.Send(kHostId, MakeMessage(100));
            AwaitLobbyMessage(1);
        }
        AwaitLobbyMessage(5);  // in which the guest tells what it has lost
        // Both directions must give the same figure, from 350 to 650, though the host can see only
        // one of them for itself.
        EXPECT_NEAR(GetPeerLossRate(guest_->Id()), 500, 150) << (toward_host ? "up" : "down");
        CloseLobbySessionNoHandshake();
    }
}

TEST_F(LobbySession, LetsNoVisitorHoldUpTheOthers)
{
    MeetGuest();
    // The visitor joins but is never admitted.
    End visitor(kMenuRules);
    visitor.session.Join({platform::kThisMachine, network.session.Port()}, 0, {"Visitor", ""});
    network_.every_ms = [&] { visitor.Listen(); };
    AwaitLobbyMessage(1);
    for (int i = 0; i < 500; ++i) visitor.transport.Send(kHostId, MakeMessage('@'));
    guest_->transport.Send(kHostId, MakeMessage('B'));
    int frames = 0;
    // If each frame took one message in order of arrival, the guest's would come after 500 of the
    // visitor's. The limit of 600 lets even that case end, so that the check below can fail
    // properly.
    for (std::optional<NetMessage> message; frames < 600 && (!message || message->type != 'B');) {
        message = ReceiveFrontNetMessage();
        platform::SleepMs(41);
        ++frames;
    }
    EXPECT_LT(frames, 25);
}

TEST_F(LobbySession, IsHeardWhileItOnlyPumps)
{
    MeetGuest();
    // 1500 frames of 41 ms make 61.5 seconds, longer than the silence after which a player counts
    // as lost. Pumping alone must keep the guest hearing from the host.
    for (int frame = 0; frame < 1500; ++frame) {
        platform::SleepMs(41);
        PumpFrontNetwork();
    }
    EXPECT_LT(platform::NowMs() - guest_->transport.LastHeard(GetLobbyLocalId()), 4000u);
}

TEST_F(LobbySession, ClosesOnceTheLastWordsHaveArrived)
{
    for (const int type : {kIpx, kTcpIp}) {
        MeetGuest(type);
        int lost = 0;
        // Small datagrams pass, and the first four large ones vanish. The close must therefore go
        // on repeating the message until the fifth attempt gets through.
        network_.filter = [&lost](auto&, auto&, auto bytes) {
            return bytes.size() < 100 || ++lost > 4;
        };
        SendFrontNetMessage(kToAll, MakeMessage(100, 200));
        CloseLobbySession();
        platform::SleepMs(10);
        ASSERT_FALSE(guest_->heard.empty());
        EXPECT_EQ(guest_->heard.back().type, 100);
        EXPECT_TRUE(guest_->session.IsOver());
        // The filter refers to lost, which ends with this pass of the loop.
        network_.filter = {};
    }
    EXPECT_TRUE(session_reports.unanswered_closes.empty());
}

TEST_F(LobbySession, EndsTheProgramWhenAPlayerDoesNotAnswerATcpIpClose)
{
    // The column taken is how many milliseconds the close may last, and quiet is the list of
    // reports it must leave. An entry in that list is false after CloseLobbySession and true after
    // CloseLobbySessionQuiet; an empty list means that nothing is reported.
    const struct {
        int type;
        bool is_visitor;  // whom the host has not admitted
        void (*close)();
        std::uint32_t taken;
        std::vector<bool> quiet;
    } cases[] = {{kTcpIp, false, CloseLobbySession, 10'000, {false}},
                 {kTcpIp, false, CloseLobbySessionQuiet, 10'000, {true}},
                 {kTcpIp, false, CloseLobbySessionNoHandshake, 0, {}},
                 {kTcpIp, true, CloseLobbySession, 2000, {}},
                 {kIpx, false, CloseLobbySession, 2000, {}}};
    for (const auto& [type, is_visitor, close, taken, quiet] : cases) {
        MeetGuest(type);
        if (is_visitor) ClearAdmission(guest_->Id());
        // With the guest destroyed, nobody acknowledges the message sent below or answers the
        // close.
        guest_.reset();
        session_reports = {};
        SendFrontNetMessage(kToAll, MakeMessage(100));
        const std::uint32_t start = platform::NowMs();
        close();
        EXPECT_NEAR(platform::NowMs() - start, taken, 10);
        EXPECT_EQ(session_reports.unanswered_closes, quiet);
        EXPECT_FALSE(network.session.IsOpen());
    }
}

TEST_F(LobbySession, HearsInFlightAndAfterItThatTheHostHasGone)
{
    End host(kMenuRules);
    host.session.Host("A game", {"Host", ""}, 0);
    // Here the program is the guest. The notices are exchanged for an empty list, so that each
    // newcomer is sent the session's state once and not again every millisecond.
    network_.every_ms = [&] {
        host.Listen();
        for (const Heard& joined : std::exchange(host.notices, {}))
            host.transport.SendSessionState(ByteReader(joined.content).Read<std::int32_t>(), 2);
    };
    ASSERT_TRUE(Open("localhost:" + std::to_string(host.session.Port()), false));
    // The flight takes its players from these slots, so they must be filled before
    // TakeOverNetwork.
    pilot.slots[0].player_id = kHostId;
    pilot.slots[1].player_id = GetLobbyLocalId();
    ASSERT_TRUE(TakeOverNetwork({.host = false, .player_count = 2, .in_progress = true}));
    host.session.Close();
    // The same departure is told twice: to the flight as kHostLeaves, and to the lobby as
    // kHostLost once it has its session back.
    EXPECT_EQ(WaitNetMessage(1).value().type, kHostLeaves);
    GiveBackNetwork();
    EXPECT_EQ(AwaitLobbyMessage(1).value().type, kHostLost);
    pilot = {};
}

TEST_F(LobbySession, GoesIntoAFlightWithoutWhoLeavesBeforeIt)
{
    MeetGuest();
    pilot.slots[0].player_id = GetLobbyLocalId();
    pilot.slots[1].player_id = guest_->Id();
    // The guest never reports for the flight, so TakeOverNetwork waits for him. When he leaves
    // after five seconds, it must go on within another second. His slot still counts as a player,
    // but no longer as an active one.
    const std::uint32_t leaves = platform::NowMs() + 5000;
    network_.every_ms = [&] {
        if (platform::NowMs() == leaves) guest_->session.Close();
    };
    EXPECT_TRUE(TakeOverNetwork({.player_count = 2}));
    EXPECT_EQ(GetNetPlayerCount(), 2);
    EXPECT_EQ(CountActivePlayers(), 1);
    EXPECT_LT(platform::NowMs() - leaves, 1000u);

    // Whoever comes now learns that the others fly.
    End newcomer(kMenuRules);
    const platform::NetAddress host{platform::kThisMachine, network.session.Port()};
    newcomer.session.Join(host, 0, {"Late", ""});
    network_.every_ms = [&] { newcomer.Listen(); };
    // Runs until a whole second brings no message, which gives the newcomer time to join and hear
    // the answers.
    while (WaitNetMessage(1)) {}
    ASSERT_EQ(newcomer.heard.size(), 2u);
    EXPECT_EQ(newcomer.heard[0].type, kSessionState);
    EXPECT_EQ(newcomer.heard[1].type, kInFlight);

    // Until the flight is over, the host hears nothing from a visitor except the roll call of one
    // who leaves.
    newcomer.transport.Send(kEverybody, MakeMessage(100));
    newcomer.transport.SendNetControl(kEverybody, kBareMessage<kPing>);
    EXPECT_FALSE(WaitNetMessage(1));
    EXPECT_EQ(newcomer.heard.back().type, kPong);
    GiveBackNetwork();
    // The message sent during the flight was kept, and the lobby gets it now.
    EXPECT_EQ(AwaitLobbyMessage(5).value().type, 100);
    pilot = {};
}

TEST(LinkStatistics, LeavesStraysOut)
{
    // An answer counts for 40 ms less than it took: 140 and 190 average 165 and give 125. Among
    // three of 140, the 200 is a stray and is left out, which gives 100. The result stays between
    // 1, as for 30, and 750, as for 900.
    struct {
        std::vector<int> taken;
        int ping;
    } cases[] = {{{30}, 1}, {{900}, 750}, {{140, 140, 140, 200}, 100}, {{140, 190}, 125}};
    for (const auto& [taken, ping] : cases) {
        LinkStatistics links;
        for (const int milliseconds : taken) links.TakeAnswer(5, milliseconds, {30, 1, 1});
        EXPECT_EQ(links.GetPing(5), ping);
        EXPECT_EQ(GetLossRate(links.GetCounters(5)), 1000);
    }
}

}  // namespace
