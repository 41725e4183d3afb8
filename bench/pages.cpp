// All display pages and the messages over a battle of 32 craft, 640 pixels wide in 16 bits: painted
// anew, which happens eight times a second, and copied, which every frame does.
#include "cockpit/pages/pages.h"

#include <benchmark/benchmark.h>

#include "cockpit/cockpit.h"
#include "player/pages.h"
#include "support/flight_scene.h"

namespace {

constexpr char kBattle[] = R"(
[mission]
type training
[team 0 Tovan]
[team 1 Kelmarin]
[group Tench]
craft Hackle 6
player 1
[group Rudd]
craft Dredge 6
[group Gauge]
craft Quoin 6
team 1
side kelmarin
goal primary destroyed all for 0
[group Rasp]
craft Lancet 6
team 1
side kelmarin
goal primary destroyed half for 0
[goal 0 primary]
when Gauge destroyed and Rasp identified
)";

struct OpenPages {
    FlightScene scene{kBattle};
    OpenPages()
    {
        for (int page = 0; page < kMapTextPage; ++page) display_pages.state[page] = kPageOpen;
    }
};

void PaintPages(benchmark::State& state)
{
    const OpenPages pages;
    for (auto _ : state) {
        ForgetPages();
        PaintOpenPages();
    }
}
BENCHMARK(PaintPages)->Unit(benchmark::kMicrosecond);

void CopyPages(benchmark::State& state)
{
    const OpenPages pages;
    PaintOpenPages();
    const FlightTargetScope target(FlightBuffer::Back);
    for (auto _ : state) {
        DrawMessageFrame();
        CopyPagesToScene();
    }
}
BENCHMARK(CopyPages)->Unit(benchmark::kMicrosecond);

}  // namespace
