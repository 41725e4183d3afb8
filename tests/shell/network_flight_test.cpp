#include "support/network_flight.h"

#include <gtest/gtest.h>
#include <random>

#include "world/rollback/snapshot.h"
#include "world/world.h"

namespace {

constexpr LineQuality kBadLine{.lost = 3, .doubled = 3, .delay = 30, .late = 40};

class NetworkGame : public testing::Test {
protected:
    // Both have compared these worlds and found the same. Of several that come at once the test
    // sees the last.
    static int CountEqualWorlds(const PlayerStory& a, const PlayerStory& b)
    {
        int equal = 0;
        for (int i = 0, j = 0; i < a.comparisons && j < b.comparisons;) {
            const auto &one = a.worlds[i], &other = b.worlds[j];
            EXPECT_TRUE(one.tick != other.tick || one.sum == other.sum) << "at tick " << one.tick;
            equal += one.tick == other.tick && one.sum == other.sum;
            i += one.tick <= other.tick;
            j += other.tick <= one.tick;
        }
        return equal;
    }
};

// Flies about, fires, and tries every key but those that leave the craft or the game.
class RestlessPilot {
public:
    void operator()(NetworkPilot& pilot)
    {
        constexpr int kPeriod = 100;
        const std::uint32_t time = pilot.flight_time % kPeriod;
        if (time == kPeriod / 2 && held_) {
            pilot.devices.ReleaseKey(*held_);
            held_.reset();
        }
        if (time != 0) return;
        const auto draw = [this](std::size_t count) { return static_cast<int>(random_() % count); };
        if (pilot.flight_time == kPeriod) random_.seed(static_cast<unsigned>(pilot.number));
        if (draw(4) == 0) pilot.devices.MoveStickAxis(draw(2), draw(201) - 100);
        if (draw(4) == 0) pilot.devices.SetStickButton(1 + draw(2), draw(2) == 0);
        if (draw(3) != 0) return;
        constexpr std::string_view kKeys =
            "abcdefgiklmnoprstuvwxyz0123456789,./;'[]\\=-`ABCEFGHIKLMNOPRSTUVWXYZ<>?:\"{}|+_ "
            "\b\r\t";
        held_ = FindKeyStroke(kKeys[static_cast<std::size_t>(draw(kKeys.size()))]);
        if (held_) pilot.devices.PressKey(*held_);
    }

private:
    std::mt19937 random_;
    std::optional<KeyStroke> held_;
};

TEST_F(NetworkGame, KeepsOneWorldForTenMinutes)
{
    NetworkFlight flight(2);
    flight.mission = "train\\4countedtwice.zun";  // it lasts
    flight.length = 600'000;
    flight.line = kBadLine;
    flight.each_ms = RestlessPilot();
    flight.Fly();
    for (const int player : {0, 1}) {
        EXPECT_TRUE(flight[player].flown);
        EXPECT_GT(flight[player].last_tick, 148'000);
    }
    EXPECT_GT(CountEqualWorlds(flight[0], flight[1]), 250);
}

TEST_F(NetworkGame, HasRoomForEight)
{
    NetworkFlight flight(8);
    flight.length = 40'000;
    flight.line = kBadLine;
    flight.each_ms = RestlessPilot();
    flight.Fly();
    for (int player = 1; player < 8; ++player)
        EXPECT_GT(CountEqualWorlds(flight[0], flight[player]), 15) << player;
}

// Another world in place of the one that this machine has of the last server frame.
void AlterWorld()
{
    RestoreWorld();
    world.mission.goal_points[3] += 1;
    SaveWorld();
    flight_clock.last_sim_tick = flight_clock.server_tick;
}

TEST_F(NetworkGame, RepairsAWorldThatDiffers)
{
    constexpr std::uint32_t kAltered = 15'000;
    NetworkFlight flight(3);
    flight.length = 40'000;
    flight.line = kBadLine;
    flight.each_ms = [](NetworkPilot& pilot) {
        if (pilot.number == 1 && pilot.flight_time == kAltered) AlterWorld();
    };
    flight.Fly();
    EXPECT_GT(CountEqualWorlds(flight[0], flight[2]), 15);
    const PlayerStory &host = flight[0], &guest = flight[1];
    ASSERT_EQ(host.comparisons, guest.comparisons);
    int different = 0;
    for (int i = 0; i < host.comparisons; ++i)
        if (host.worlds[i].sum != guest.worlds[i].sum) {
            ++different;
            EXPECT_NEAR(host.worlds[i].tick, kAltered / 4, 600);
        }
    EXPECT_EQ(different, 1);
}

TEST_F(NetworkGame, TakesInWhoComesLate)
{
    NetworkFlight flight(4);
    flight.late_players = 1;
    flight.settings = "in_progress_join 1\n";
    flight.length = 60'000;
    flight.line = kBadLine;
    flight.each_ms = [fly = RestlessPilot()](NetworkPilot& pilot) mutable {
        fly(pilot);
        const PlayerRecord& player = world.players[pilot.number];
        pilot.story.notes[0] |= player.craft_row >= 0;
        pilot.story.notes[1] = player.lasers.fired;
    };
    flight.Fly();
    EXPECT_GT(CountEqualWorlds(flight[0], flight[1]), 25);
    EXPECT_GT(CountEqualWorlds(flight[0], flight[3]), 10);
    EXPECT_TRUE(flight[3].notes[0]) << "he flies a craft";
    EXPECT_GT(flight[3].notes[1], 0) << "and fires";
}

TEST_F(NetworkGame, EndsWhenTheHostDies)
{
    NetworkFlight flight(3);
    flight.length = 100'000;
    flight.each_ms = [](NetworkPilot& pilot) {
        if (pilot.number == 0 && pilot.flight_time == 10'000) NetworkFlight::Die();
        pilot.story.notes[0] = static_cast<std::int32_t>(pilot.flight_time);
    };
    flight.Fly();
    for (const int player : {1, 2}) {
        EXPECT_TRUE(flight[player].flown);
        EXPECT_NEAR(flight[player].last_tick, 2'400, 100);
        EXPECT_LT(flight[player].notes[0], 50'000) << "they wait for half a minute";
    }
}

// For some seconds his craft flies on; after half a minute the others go on without him.
TEST_F(NetworkGame, WaitsForNobodyWhoHangs)
{
    for (const std::uint32_t pause : {8'000u, 45'000u}) {
        NetworkFlight flight(3);
        flight.length = 70'000;
        flight.each_ms = [pause](NetworkPilot& pilot) {
            if (pilot.number == 2 && pilot.flight_time == 10'000) NetworkFlight::Hang(pause);
        };
        flight.Fly();
        EXPECT_GT(CountEqualWorlds(flight[0], flight[1]), 30);
        EXPECT_LT(flight[1].most_ahead, 250);
        CountEqualWorlds(flight[0], flight[2]);
        const bool stays = flight[2].last_tick == flight[0].last_tick;
        EXPECT_EQ(stays, pause < 30'000);
    }
}

}  // namespace
