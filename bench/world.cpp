// The largest battle of the starter missions, in full swing: how fast the world runs, and what it
// costs to take it back.
#include "world/world.h"

#include <benchmark/benchmark.h>

#include "ai/pilots.h"
#include "world/mission/arrivals.h"
#include "world/mission/mission_setup.h"
#include "world/objects/type_models.h"
#include "world/rollback/snapshot.h"
#include "world/world_step.h"

namespace {

constexpr int kFrame = 29, kStart = 120 * kTicksPerSecond;

void Fly(int ticks)
{
    for (const int end = flight_clock.last_sim_tick + ticks; flight_clock.last_sim_tick < end;) {
        const int target = flight_clock.last_sim_tick + kFrame;
        WorldStep(target);
        flight_clock.last_sim_tick = target;
    }
}

// Starts the battle and flies two minutes of it.
void StartBattle()
{
    world = {};
    world.random.state = 1;
    MissionState& mission = world.mission;
    mission.difficulty = mission.collisions = mission.ai_opponents = mission.craft_waves = 1;
    mission.warhead_knock = 1;
    flight_clock = {};
    if (!LoadPlans("paiplan").empty() || !SetupMission("combat\\8lampsout.zun", true).empty())
        std::abort();
    ResolveBuiltinPlans();
    LoadNeededModels();
    CreateInitialFlightGroups();
    Fly(kStart);
    SaveWorld();
}

void BM_FlyOneMinute(benchmark::State& state)
{
    StartBattle();
    for (auto _ : state) {
        RestoreWorld();
        flight_clock.last_sim_tick = kStart;
        Fly(60 * kTicksPerSecond);
    }
    state.counters["times_real"] = benchmark::Counter(
        60 * kTicksPerSecond * 0.004, benchmark::Counter::kIsIterationInvariantRate);
}
BENCHMARK(BM_FlyOneMinute)->Unit(benchmark::kMillisecond);

void BM_StepAgainAfterAServerFrame(benchmark::State& state)
{
    StartBattle();
    step.predicting = true;
    for (auto _ : state) {
        RestoreWorld();
        flight_clock.last_sim_tick = kStart;
        Fly(130);
    }
    step.predicting = false;
}
BENCHMARK(BM_StepAgainAfterAServerFrame)->Unit(benchmark::kMicrosecond);

void BM_SaveAndRestore(benchmark::State& state)
{
    StartBattle();
    for (auto _ : state) {
        SaveWorld();
        RestoreWorld();
    }
    state.counters["bytes"] = static_cast<double>(GetSavedWorld().size());
}
BENCHMARK(BM_SaveAndRestore)->Unit(benchmark::kMicrosecond);

void BM_Checksum(benchmark::State& state)
{
    StartBattle();
    for (auto _ : state) benchmark::DoNotOptimize(ChecksumWorld());
}
BENCHMARK(BM_Checksum)->Unit(benchmark::kMicrosecond);

}  // namespace
