#include "support/test_mission.h"

#include <fstream>
#include <gtest/gtest.h>
#include <iterator>

#include "ai/pilots.h"
#include "base/bytes.h"
#include "missions/compiler.h"
#include "platform/files.h"
#include "support/simulation_reports.h"
#include "world/mission/arrivals.h"
#include "world/mission/mission_setup.h"
#include "world/objects/type_models.h"
#include "world/objects/type_tables.h"
#include "world/rollback/timed_inputs.h"
#include "world/world.h"
#include "world/world_step.h"

namespace {

void ResetGame(const TestGame& game)
{
    world = {};
    world.random.state = static_cast<std::uint16_t>(game.seed);
    world.session_player_count = game.players;
    world.fire_timing_flag = 1;
    for (int i = 0; i < game.players; ++i) world.players[i].state = PlayerState::Flying;
    MissionState& mission = world.mission;
    mission.difficulty = 1;
    mission.collisions = mission.ai_opponents = mission.craft_waves = mission.warhead_knock = 1;
    mission.time_limit = 255;
    mission.course_craft = static_cast<std::uint8_t>(game.course_craft);
    step = {};
    flight_clock = {};
    local_flight = {};
    ClearInputQueues();
    simulation_reports.clear();
}

}  // namespace

void StartMission(std::string_view source, TestGame game)
{
    const CompiledMission compiled = CompileMission(source);
    for (const auto& [line, what] : compiled.mistakes) FAIL() << "line " << line << ": " << what;
    StartMission(compiled.mission, game);
}

void StartMission(const MissionFile& mission, TestGame game)
{
    ASSERT_TRUE(platform::WriteFile("test.zun", WriteMissionFile(mission)));
    ResetGame(game);
    if (game.whole) {
        ASSERT_EQ(LoadPlans("paiplan"), "");
        ResolveBuiltinPlans();
    }
    ASSERT_EQ(SetupMission("test.zun", true), "");
    if (game.whole) LoadNeededModels();
    CreateInitialFlightGroups();
}

void StartMissionFile(std::string_view name, TestGame game)
{
    std::ifstream in("data/missions/" + std::string(name));
    StartMission(std::string(std::istreambuf_iterator<char>(in), {}), game);
}

void FlySeconds(int seconds, int frame_ticks)
{
    const int end = flight_clock.last_sim_tick + seconds * kTicksPerSecond;
    while (flight_clock.last_sim_tick < end) {
        const int target = std::min(flight_clock.last_sim_tick + frame_ticks, end);
        WorldStep(target);
        flight_clock.last_sim_tick = target;  // also once the mission is over
    }
}

int FindGroup(std::string_view name)
{
    for (int group = 0; group < world.header.group_count; ++group)
        if (GetText(world.groups[group].name) == name) return group;
    ADD_FAILURE() << "no group " << name;
    return 0;
}

int FindCraft(std::string_view name, int member)
{
    const int group = FindGroup(name);
    for (int row = 0; row < kCraftRows; ++row)
        if (IsCraft(row) && world.objects[row].flight_group == group &&
            world.craft[row].member == member)
            return row;
    return kNoRow;
}
