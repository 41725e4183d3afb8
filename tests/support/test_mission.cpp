/*
 * Brings a mission from its text to a running game and lets a test fly it. The ways to start one
 * meet in the StartMission that takes a MissionFile: it writes the file, resets the game, sets the
 * mission up from that file and creates the first craft. FlySeconds then moves the simulation on,
 * and FindGroup and FindCraft turn names into rows. The state is global, so a new start wipes the
 * game before it.
 */
#include "support/test_mission.h"

#include <algorithm>
#include <fstream>
#include <gtest/gtest.h>
#include <iterator>

#include "ai/pilots.h"
#include "base/bytes.h"
#include "missions/compiler.h"
#include "platform/files.h"
#include "profile/pilot_record.h"
#include "support/simulation_reports.h"
#include "world/mission/arrivals.h"
#include "world/mission/mission_setup.h"
#include "world/objects/type_models.h"
#include "world/rollback/timed_inputs.h"
#include "world/world.h"
#include "world/world_step.h"

namespace {

// The world is emptied first, because the lines after it write into it. Input queues and reports
// lie outside of it and are cleared on their own.
void ResetGame(const TestGame& game)
{
    world = {};
    // The seed keeps its low 16 bits: 0x12345 gives the same game as 0x2345.
    world.random.state = static_cast<std::uint16_t>(game.seed);
    world.session_player_count = game.players;
    world.fire_timing_flag = 1;
    for (int i = 0; i < game.players; ++i) world.players[i].state = PlayerState::Flying;
    MissionState& mission = world.mission;
    mission.difficulty = game.difficulty;
    mission.collisions = mission.ai_opponents = mission.craft_waves = mission.warhead_knock = 1;
    mission.time_limit = kPlannedTimeLimit;
    mission.course_craft = static_cast<std::uint8_t>(game.course_craft);
    step = {};
    flight_clock = {};
    local_flight = {};
    ClearInputQueues();
    simulation_reports.clear();
}

// Fills the launch slots as the menus do for players who keep their groups' craft and load.
void ChooseGroups(const std::vector<int>& groups)
{
    constexpr int kNoChoice = -1;
    // ResetGame leaves the slots alone, so the choices of an earlier test are wiped here.
    std::ranges::fill(pilot.slots, LaunchSlot{});
    for (int player = 0; player < std::ssize(groups); ++player) {
        LaunchSlot& slot = pilot.slots[player];
        slot.flight_group = groups[player];
        // Slot and player get the same number, counted from 1. This has to follow ResetGame, which
        // would clear the player's half.
        slot.player_id = world.players[player].net_player_id = player + 1;
        slot.craft_choice = slot.warhead_choice = kNoChoice;
        slot.beam_choice = slot.countermeasure_choice = kNoChoice;
    }
}

// A mistake in the source fails the test but does not stop it; the mission is handed back as it
// is.
MissionFile Compile(std::string_view source)
{
    const CompiledMission compiled = CompileMission(source);
    for (const auto& [line, what] : compiled.mistakes)
        ADD_FAILURE() << "line " << line << ": " << what;
    return compiled.mission;
}

}  // namespace

void StartMission(std::string_view source, TestGame game)
{
    StartMission(Compile(source), game);
}

void StartMission(const MissionFile& mission, TestGame game)
{
    // A failed ASSERT leaves just this function, and the calling test goes on.
    ASSERT_TRUE(platform::WriteFile("test.zun", WriteMissionFile(mission)));
    ResetGame(game);
    if (game.whole) {
        ASSERT_EQ(LoadPlans("paiplan"), "");
        ResolveBuiltinPlans();
    }
    if (!game.groups.empty()) ChooseGroups(game.groups);
    ASSERT_EQ(SetupMission("test.zun", game.groups.empty()), "");
    if (game.whole) LoadNeededModels();
    CreateInitialFlightGroups();
}

MissionFile CompileMissionFile(std::string_view name)
{
    std::ifstream in("data/missions/" + std::string(name));
    // A file that cannot be opened reads as an empty source.
    return Compile(std::string(std::istreambuf_iterator<char>(in), {}));
}

void StartMissionFile(std::string_view name, TestGame game)
{
    StartMission(CompileMissionFile(name), game);
}

void FlySeconds(int seconds, int frame_ticks)
{
    const int end = flight_clock.last_sim_tick + seconds * kTicksPerSecond;
    while (flight_clock.last_sim_tick < end) {
        // The last step is cut to end on time: with 40 ticks to go and frames of 29 it flies 29,
        // then 11. The frame has to be above zero, or the loop would not end.
        const int target = std::min(flight_clock.last_sim_tick + frame_ticks, end);
        WorldStep(target);
        flight_clock.last_sim_tick = target;  // also once the mission is over
    }
}

int FindGroup(std::string_view name)
{
    for (int group = 0; group < world.header.group_count; ++group)
        if (GetText(world.groups[group].name) == name) return group;
    // The test fails, but the caller goes on with group 0.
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
