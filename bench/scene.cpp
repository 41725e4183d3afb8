// A whole frame of a large battle at 640 x 480.
#include <benchmark/benchmark.h>

#include "profile/engine_options.h"
#include "render/draw_target.h"
#include "render/flight_display.h"
#include "render/hardware/hardware.h"
#include "shell/frame_render.h"
#include "support/large_battle.h"
#include "support/test_mission.h"
#include "world/world.h"

namespace {

void DrawFrames(benchmark::State& state)
{
    for (auto _ : state) RenderScene();
}

// The argument: bytes per pixel.
void DrawBattle(benchmark::State& state)  // less than 3 ms
{
    const LargeBattle battle(static_cast<int>(state.range(0)));
    DrawFrames(state);
}
BENCHMARK(DrawBattle)->Arg(1)->Arg(2)->Unit(benchmark::kMillisecond);

// The view from the player's seat: with the instruments, and the target in a window of its own. The
// argument: bytes per pixel.
void DrawCockpitFrame(benchmark::State& state)  // less than 12 ms
{
    const LargeBattle battle(static_cast<int>(state.range(0)));
    world.players[0].target = static_cast<std::uint16_t>(FindCraft("Beacon"));
    for (auto _ : state) RenderAllViews();
}
BENCHMARK(DrawCockpitFrame)->Arg(1)->Arg(2)->Unit(benchmark::kMillisecond);

// The argument: whether the 3-D device filters textures.
void DrawBattleOnDevice(benchmark::State& state)  // less than 5.5 ms
{
    const LargeBattle battle;
    engine_options.bilinear_on = state.range(0) != 0;
    flight_display.hardware_3d = StartHardware3D(GetFlightTarget(FlightBuffer::Back));
    DrawFrames(state);
}
BENCHMARK(DrawBattleOnDevice)->Arg(0)->Arg(1)->Unit(benchmark::kMillisecond);

// The argument: whether a filtering 3-D device draws it.
void DrawBattleAmongRocks(benchmark::State& state)
{
    LargeBattle battle;
    battle.AddMinesAndRocks();
    engine_options.bilinear_on = true;
    flight_display.hardware_3d =
        state.range(0) != 0 && StartHardware3D(GetFlightTarget(FlightBuffer::Back));
    DrawFrames(state);
}
BENCHMARK(DrawBattleAmongRocks)->Arg(0)->Arg(1)->Unit(benchmark::kMillisecond);

}  // namespace
