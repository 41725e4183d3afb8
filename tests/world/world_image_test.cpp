#include "world/world_image.h"

#include <filesystem>
#include <gtest/gtest.h>

#include "support/test_mission.h"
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

}  // namespace
