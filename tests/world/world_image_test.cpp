#include "world/rollback/world_image.h"

#include <filesystem>
#include <gtest/gtest.h>
#include <random>

#include "support/damage.h"
#include "support/test_mission.h"
#include "world/rollback/snapshot.h"
#include "world/rollback/world_check.h"
#include "world/world.h"

namespace {

TEST(WorldImage, EveryMissionsWorldsAreSound)
{
    for (const auto& entry : std::filesystem::recursive_directory_iterator("data/missions")) {
        if (entry.path().extension() != ".msn") continue;
        const std::string name = std::filesystem::relative(entry, "data/missions");
        StartMissionFile(name, {.players = 2, .whole = true});
        for (int second = 0; second < 600; second += 10) {
            ASSERT_TRUE(CanBeFlown(world, world)) << name << ", second " << second;
            FlySeconds(10);
        }
    }
}

TEST(WorldImage, AWaitWithoutEndIsSoundAndAJumpBeforeItsBeginIsNot)
{
    StartMission(R"(
[group Crenel]
craft Crenel
team 1
order attack
target Burro
[group Burro]
craft Burro
start 100 0)",
                 {.whole = true});
    FlySeconds(5);
    EXPECT_TRUE(CanBeFlown(world, world)) << "a platform cannot turn toward its target";
    world.players[0].hyperspace_ticks = -kTicksPerSecond;
    EXPECT_FALSE(CanBeFlown(world, world));
}

// Whatever another machine sends for a world is refused, or can be flown without harm.
TEST(WorldImage, DamagedWorldsDoNoHarm)
{
    StartMissionFile("combat/8eelground.msn", {.players = 3, .whole = true});
    FlySeconds(60);
    SaveWorld();
    const WorldBytes saved = GetSavedWorld();
    const std::vector<std::uint8_t> sound(saved.begin(), saved.end());
    const int tick = flight_clock.last_sim_tick;
    std::mt19937 random(1);
    for (int run = 0; run < CountDamagedFiles(1000); ++run) {
        std::vector<std::uint8_t> damaged = sound;
        for (int i = 1 + static_cast<int>(random() % 8); i > 0; --i)
            damaged[random() % damaged.size()] = static_cast<std::uint8_t>(random());
        flight_clock.last_sim_tick = tick;
        if (TakeSavedWorld(damaged)) FlySeconds(2);
        ASSERT_TRUE(TakeSavedWorld(sound)) << run;
    }
}

}  // namespace
