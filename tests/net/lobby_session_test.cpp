#include "net/lobby_session.h"

#include "net/flight_messages.h"
#include "net/network.h"
#include "profile/pilot_record.h"
#include "profile/settings.h"
#include "support/foundation_reports.h"
#include "tests/net/ends.h"

namespace {

// The menus' session, and other ends in the same program that move while it waits.
class LobbySession : public testing::Test {
protected:
    LobbySession()
    {
        session_faults.clear();
        network_.every_ms = [this] {
            if (guest_) guest_->Listen();
        };
    }
    ~LobbySession() override { CloseLobbySessionNoHandshake(); }

    static bool Open(const std::string& address, bool host, int type = kTcpIp)
    {
        return OpenLobbySession({.pilot = "Issa",
                                 .rank = 3,
                                 .game = "",
                                 .network_type = type,
                                 .address = address,
                                 .host = host});
    }
    void MeetGuest()
    {
        const std::uint16_t port = FindFreePort();
        ASSERT_TRUE(Open(":" + std::to_string(port), true));
        guest_ = std::make_unique<End>(kMenuRules);
        guest_->session.Join({platform::kThisMachine, port}, 0, {"Guest", ""});
        WaitFrontNetMessage(1);
        ASSERT_TRUE(SetPlayerReady(guest_->Id()));
    }
    static std::uint16_t FindFreePort()
    {
        platform::DatagramSocket socket;
        socket.Open();
        return socket.Port();
    }

    TestNetwork network_;
    std::unique_ptr<End> guest_;
};

TEST_F(LobbySession, SaysWhyThereIsNone)
{
    platform::DatagramSocket taken;
    taken.Open();
    const std::string port = ':' + std::to_string(taken.Port());
    struct {
        const char* reason;
        std::string address;
        bool host;
        int type;
    } cases[] = {{"Only IPX and TCP/IP", "", true, kSerialCable},
                 {"Only IPX and TCP/IP", "555-1234", false, kModem},
                 {"is taken", port, true, kTcpIp},
                 {"There is no machine", "nowhere.example", false, kTcpIp},
                 {"No game answers", "127.0.0.1" + port, false, kTcpIp}};
    for (const auto& [reason, address, host, type] : cases) {
        session_faults.clear();
        EXPECT_FALSE(Open(address, host, type));
        ASSERT_EQ(session_faults.size(), 1u) << reason;
        EXPECT_NE(session_faults[0].find(reason), std::string::npos) << session_faults[0];
    }
}

TEST_F(LobbySession, TellsOfAGuestWhoHasGoneSilent)
{
    MeetGuest();
    const NetPlayerEntry self = GetLobbyPlayerTable()[0];
    EXPECT_EQ(GetText(self.name), "Issa");
    EXPECT_EQ(GetLobbyPlayerRank(self), 3);
    EXPECT_FALSE(WaitFrontNetMessage(30)) << "a quiet guest is not a silent one";
    EXPECT_GT(GetPeerPing(guest_->Id()), 0);

    const std::uint16_t port = guest_->session.Port();
    network_.filter = [port](auto& from, auto&, auto) { return from.port != port; };
    const std::uint32_t start = platform::NowMs();
    const auto lost = WaitFrontNetMessage(100);
    ASSERT_TRUE(lost);
    EXPECT_EQ(lost->type, kPlayerLost);
    EXPECT_EQ(lost->from, guest_->Id());
    EXPECT_NEAR(platform::NowMs() - start, 43'500, 1'600);
    platform::SleepMs(10);
    EXPECT_EQ(guest_->heard.back().type, kSilence);

    // Nor does he keep anybody from leaving.
    const std::uint32_t end = platform::NowMs();
    CloseLobbySession();
    EXPECT_LT(platform::NowMs() - end, 2100u);
}

TEST_F(LobbySession, IsHeardWhileItOnlyPumps)
{
    MeetGuest();
    for (int frame = 0; frame < 1500; ++frame) {
        platform::SleepMs(41);
        PumpFrontNetwork();
    }
    EXPECT_LT(platform::NowMs() - guest_->transport.LastHeard(GetLobbyLocalId()), 4000u);
}

TEST_F(LobbySession, ClosesOnceTheLastWordsHaveArrived)
{
    MeetGuest();
    int lost = 0;
    network_.filter = [&lost](auto&, auto&, auto bytes) {
        return bytes.size() < 100 || ++lost > 2;
    };
    SendFrontNetMessage(kToAll, MakeMessage(70, 200));
    CloseLobbySession();
    platform::SleepMs(10);
    ASSERT_FALSE(guest_->heard.empty());
    EXPECT_EQ(guest_->heard.back().type, 70);
    EXPECT_TRUE(guest_->session.IsOver());
}

TEST_F(LobbySession, GoesIntoAFlightWithoutWhoLeavesBeforeIt)
{
    MeetGuest();
    pilot.slots[0].player_id = GetLobbyLocalId();
    pilot.slots[1].player_id = guest_->Id();
    const std::uint32_t leaves = platform::NowMs() + 5000;
    network_.every_ms = [&] {
        if (platform::NowMs() == leaves) guest_->session.Close();
    };
    EXPECT_TRUE(InitNetwork({.player_count = 2}));
    EXPECT_EQ(GetNetPlayerCount(), 2);
    EXPECT_EQ(CountActivePlayers(), 1);
    EXPECT_LT(platform::NowMs() - leaves, 1000u);

    // Whoever comes now learns that the others fly.
    End newcomer(kMenuRules);
    const platform::NetAddress host{platform::kThisMachine, network.session.Port()};
    newcomer.session.Join(host, 0, {"Late", ""});
    network_.every_ms = [&] { newcomer.Listen(); };
    while (WaitNetMessage(1)) {}
    ASSERT_EQ(newcomer.heard.size(), 2u);
    EXPECT_EQ(newcomer.heard[0].type, kSessionState);
    EXPECT_EQ(newcomer.heard[1].type, kInFlight);
    ExportNetState();
    pilot = {};
}

TEST(LinkStatistics, LeavesStraysOut)
{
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
