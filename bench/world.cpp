// The largest battle of the game's missions, in full swing: how fast the world steps, and what it
// costs to save it, to restore it and to sum it up.
#include "world/world.h"

#include <benchmark/benchmark.h>

#include "ai/pilots.h"
#include "profile/settings.h"
#include "shell/frame_loop.h"
#include "world/mission/arrivals.h"
#include "world/mission/mission_setup.h"
#include "world/objects/type_models.h"
#include "world/rollback/snapshot.h"
#include "world/world_step.h"

namespace {

constexpr int kFrameTicks = 29, kStart = 120 * kTicksPerSecond;

void Fly(int ticks)
{
    // Goes in whole frames, so it may fly further than asked: 130 ticks take 5 steps of 29, which
    // makes 145.
    for (const int end = flight_clock.last_sim_tick + ticks; flight_clock.last_sim_tick < end;) {
        const int target = flight_clock.last_sim_tick + kFrameTicks;
        // The clock still shows the old tick during the step and moves on only afterwards.
        WorldStep(target);
        flight_clock.last_sim_tick = target;
    }
}

// Starts the battle and flies two minutes of it.
void StartBattle()
{
    world = {};
    // A fixed seed after the full reset gives every benchmark the same battle.
    world.random.state = 1;
    MissionState& mission = world.mission;
    mission.difficulty = Difficulty::Medium;
    mission.collisions = mission.ai_opponents = mission.craft_waves = mission.warhead_knock = 1;
    flight_clock = {};
    // Both calls return something empty on success. Going on without plans or a mission would
    // measure an empty world.
    if (!LoadPlans("paiplan").empty() || !SetupMission("combat\\8lampsout.zun", true).empty())
        std::abort();
    ResolveBuiltinPlans();
    LoadNeededModels();
    CreateInitialFlightGroups();
    Fly(kStart);
    // The benchmarks below that restore return to this state.
    SaveWorld();
}

void FlyOneMinute(benchmark::State& state)
{
    StartBattle();
    for (auto _ : state) {
        RestoreWorld();
        // Set by hand along with the restored world, so that Fly covers the same stretch in each
        // pass.
        flight_clock.last_sim_tick = kStart;
        Fly(60 * kTicksPerSecond);
    }
    // The milliseconds of one flown minute, turned into seconds and divided by the real time of a
    // pass: a minute flown in 3 seconds gives 20.
    state.counters["times_real"] = benchmark::Counter(
        60 * kTicksPerSecond * kTickMs / 1000.0, benchmark::Counter::kIsIterationInvariantRate);
}
BENCHMARK(FlyOneMinute)->Unit(benchmark::kMillisecond);

void PredictAfterServerFrame(benchmark::State& state)
{
    constexpr int kTicksAhead = 130;  // about half a second
    StartBattle();
    // Set only after StartBattle, so that the two minutes before are flown in the ordinary way.
    step.predicting = true;
    for (auto _ : state) {
        RestoreWorld();
        flight_clock.last_sim_tick = kStart;
        Fly(kTicksAhead);
    }
    // The flag is shared, so the benchmarks that follow would otherwise run with it.
    step.predicting = false;
}
BENCHMARK(PredictAfterServerFrame)->Unit(benchmark::kMicrosecond);

void SaveAndRestore(benchmark::State& state)
{
    StartBattle();
    // Each pass restores what it has just saved, so the world stays the same and all passes handle
    // equal data.
    for (auto _ : state) {
        SaveWorld();
        RestoreWorld();
    }
    state.counters["bytes"] = static_cast<double>(GetSavedWorld().size());
}
BENCHMARK(SaveAndRestore)->Unit(benchmark::kMicrosecond);

void Checksum(benchmark::State& state)
{
    StartBattle();
    for (auto _ : state) benchmark::DoNotOptimize(ChecksumWorld());
}
BENCHMARK(Checksum)->Unit(benchmark::kMicrosecond);

}  // namespace
