// Whole games of several processes on this machine, through the functions that menus and flight
// use.
#include <csignal>
#include <gtest/gtest.h>
#include <stdexcept>
#include <sys/wait.h>
#include <unistd.h>

#include "net/flight_messages.h"
#include "net/lobby_session.h"
#include "platform/clock.h"
#include "profile/pilot_record.h"
#include "profile/settings.h"
#include "support/free_port.h"
#include "tests/net/ends.h"

namespace {

enum : std::int32_t { kHere = 100, kStart = 101, kAgain = 102, kInFlightHello = 20 };

// While false, each tick of the manual clock costs a real millisecond, which keeps the processes
// roughly in step. Each process has its own copy after the fork.
bool is_time_free = false;

// Throws because a failed test assertion in a child would not reach the parent. RunPlayer turns
// the exception into the exit status that the parent checks.
void Check(bool condition, const std::string& what)
{
    if (!condition) throw std::runtime_error(what);
}

void SendLobby(std::int32_t to, std::int32_t type, const std::vector<std::int32_t>& content = {})
{
    ByteWriter message;
    message.Write(type);
    for (const std::int32_t value : content) message.Write(value);
    SendFrontNetMessage(to, message.Bytes());
}

// One process's part in the game. Number 0 hosts, and the highest number leaves and returns.
// Through told_ it reports that it has got to the end, and through asked_ it learns that the host
// is dead.
class Player {
public:
    Player(int number, int players, std::uint16_t port, int told, int asked)
        : number_(number), players_(players), port_(port), told_(told), asked_(asked)
    {
    }

    void Play()
    {
        Open();
        IsHost() ? Gather() : SendLobby(GetLobbyHostId(), kHere);
        Fly();
        if (number_ == players_ - 1) {  // leaves, and comes back
            CloseLobbySession();
            Check(GetLobbyPlayerTable().empty(), "somebody is left after closing");
            Open();
            SendLobby(GetLobbyHostId(), kHere);
        }
        if (IsHost()) {
            // The return is awaited first. By the time the second kHere arrives, the news of
            // leaving must have come too, so it can be asked for without waiting.
            Check(Await(kHere) != GetLobbyLocalId(), "the guest has not come back");
            Check(TakeNewsOfLeaving(), "the guest has not left");
            SendLobby(kToAll, kAgain);
        }
        // The host waits for its own message as well, since kToAll includes the sender. The same
        // holds for kStart.
        Await(kAgain);
        Check(std::ssize(GetLobbyPlayerTable()) == players_, "not everybody is back");
        OutliveTheHost();
    }

private:
    bool IsHost() const { return number_ == 0; }

    void Open()
    {
        Check(OpenLobbySession({.pilot = "Pilot " + std::to_string(number_),
                                .rank = number_,
                                .game = "Trial",
                                .network_type = kTcpIp,
                                .address = "127.0.0.1:" + std::to_string(port_),
                                .host = IsHost()}),
              "no session");
        Check(IsLobbyHost() == IsHost(), "the wrong host");
    }

    // Drops messages of other types, and each of them starts the ten seconds afresh. The content
    // is copied because the message itself does not outlive the loop.
    std::int32_t Await(std::int32_t type)
    {
        while (const auto message = AwaitLobbyMessage(10)) {
            if (message->type != type) continue;
            content_.assign(message->content.begin(), message->content.end());
            return message->from;
        }
        throw std::runtime_error("nobody sends " + std::to_string(type));
    }

    // Admits everybody and gives out the seats.
    void Gather()
    {
        // The count below includes the host, who sends no kHere to itself here.
        AdmitPlayer(GetLobbyLocalId());
        while (CountAdmittedPlayers() < players_) Check(AdmitPlayer(Await(kHere)), "a stranger");
        // The order in this list decides the seats in every process, so all of them build the same
        // table.
        std::vector<std::int32_t> seats;
        for (const NetPlayerEntry& player : GetLobbyPlayerTable()) seats.push_back(player.id);
        SendLobby(kToAll, kStart, seats);
    }

    void Fly()
    {
        Await(kStart);
        ByteReader seats(content_);
        for (int seat = 0; seat < players_; ++seat)
            pilot.slots[static_cast<std::size_t>(seat)].player_id = seats.Read<std::int32_t>();

        Check(TakeOverNetwork({.host = IsHost(), .player_count = players_}), "no flight");
        Check(GetNetPlayerCount() == players_, "players are missing in the flight");
        ByteWriter message;
        message.Write(std::int32_t{kInFlightHello});
        // Each player announces the slot in which it sees itself, and the others compare it with
        // the slot where they find the sender. That shows that the tables agree.
        message.Write(FindNetPlayer(GetLocalPlayerId()));
        SendNetMessage(kEverybody, message.Bytes());
        // A player's own hello comes back too, so all players_ of them are expected. Other
        // messages do not count.
        for (int heard = 0; heard < players_;) {
            const auto hello = WaitNetMessage(10);
            Check(hello.has_value(), "silence in flight");
            if (hello->type != kInFlightHello) continue;
            const int slot = ByteReader(hello->content).Read<std::int32_t>();
            Check(slot == FindNetPlayer(hello->from), "the tables differ");
            Check(GetNetPlayerName(slot).starts_with("Pilot "), "a name is missing");
            ++heard;
        }
        GiveBackNetwork();
    }

    void OutliveTheHost()
    {
        Check(write(told_, "k", 1) == 1, "the test has gone");
        char go;
        // The host sleeps here until it is killed.
        if (IsHost()) pause();
        Check(read(asked_, &go, 1) == 1, "the test has gone");
        // Set only after the parent has killed the host. From here on the wait of 20 to 31 seconds
        // runs through without real delays; earlier, this clock would have run away from a host
        // still alive.
        is_time_free = true;
        const std::uint32_t start = platform::NowMs();
        while (const auto message = AwaitLobbyMessage(100)) {
            if (message->type != kHostLost) continue;
            const std::uint32_t taken = platform::NowMs() - start;
            Check(taken > 20'000 && taken < 31'000,
                  "the host was missed after " + std::to_string(taken) + " ms");
            CloseLobbySession();
            return;
        }
        throw std::runtime_error("nobody misses the host");
    }

    int number_, players_;
    std::uint16_t port_;
    int told_, asked_;
    std::vector<std::uint8_t> content_;
};

[[noreturn]] void RunPlayer(Player player)
{
    platform::UseManualClock([](std::uint32_t) {
        if (!is_time_free) usleep(1000);
    });
    try {
        // The child must leave through _exit, or it would return into the parent's test run and go
        // through it a second time.
        player.Play();
        _exit(0);
    } catch (const std::exception& fault) {
        std::cerr << "player " << getpid() << ": " << fault.what() << '\n';
        _exit(1);
    }
}

class Processes : public testing::TestWithParam<int> {};

TEST_P(Processes, MeetFlyLeaveAndMissTheirHost)
{
    const std::uint16_t port = FindFreePort();
    int told[2], asked[2];
    // The sum of both results is 0 only if both pipes were made.
    ASSERT_EQ(pipe(told) | pipe(asked), 0);
    std::vector<pid_t> players;
    for (int number = 0; number < GetParam(); ++number) {
        players.push_back(fork());
        if (players.back() == 0) {
            close(told[0]);
            close(asked[1]);
            RunPlayer({number, GetParam(), port, told[1], asked[0]});
        }
    }
    // Once the parent's copy is closed, the read below returns 0 when the children have died,
    // instead of waiting forever.
    close(told[1]);
    close(asked[0]);
    char word;
    for (int player = 0; player < GetParam(); ++player)
        EXPECT_EQ(read(told[0], &word, 1), 1) << "only " << player << " got to the end";
    // Everybody has reported by now. A killed process sends no farewell, so the others can notice
    // only its silence.
    kill(players[0], SIGKILL);
    // One byte for each player; the host's share stays unread.
    const std::string go(players.size(), 'g');
    EXPECT_GT(write(asked[1], go.data(), go.size()), 0);
    for (const pid_t player : players) {
        int status;
        waitpid(player, &status, 0);
        // For a process that a signal ended, the raw status is here the signal's number; for one
        // that left with 0, it is 0.
        EXPECT_EQ(status, player == players[0] ? SIGKILL : 0);
    }
    close(told[0]);
    close(asked[1]);
}

// With two players, the only guest is also the one who leaves and returns.
INSTANTIATE_TEST_SUITE_P(OnOneMachine, Processes, testing::Values(2, 8));

}  // namespace
