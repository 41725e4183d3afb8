// Loading the models that the game comes with, and shots at the largest of them.
#include "model/model.h"

#include <benchmark/benchmark.h>
#include <filesystem>

#include "platform/files.h"
#include "world/contacts/collision.h"
#include "world/contacts/model_hits.h"
#include "world/objects/type_models.h"
#include "world/objects/type_tables.h"
#include "world/world.h"

namespace {

// The game keeps imported models there, so the player's own folder stays as it is.
void WriteToTemporaryFolder()
{
    platform::DataRoots roots = platform::FindDataRoots();
    roots.writable = std::filesystem::temp_directory_path() / "dravolis-bench";
    std::filesystem::create_directories(roots.writable);
    platform::SetDataRoots(roots);
}

std::vector<std::string> ListModels()
{
    std::vector<std::string> names = platform::ListFiles("ivfiles", ".iv");
    for (std::string& name : names) name = "ivfiles\\" + name.substr(0, name.size() - 3) + ".opt";
    return names;
}

// The argument: bits per pixel.
void LoadAllModels(benchmark::State& state)
{
    WriteToTemporaryFolder();
    const std::vector<std::string> names = ListModels();
    std::vector<std::uint8_t> inverse_colors(65536);
    texture_options = {.bits = static_cast<int>(state.range(0)),
                       .inverse_colors = inverse_colors.data()};
    for (const std::string& name : names) LoadModel(name);  // the first time imports
    for (auto _ : state)
        for (const std::string& name : names) benchmark::DoNotOptimize(LoadModel(name));
    state.counters["models"] = static_cast<double>(names.size());
}
BENCHMARK(LoadAllModels)->Arg(8)->Arg(16)->Unit(benchmark::kMillisecond);

// Shots at many places of the fortress fly along it, where they meet the most parts. The argument:
// how far each one flies.
void HitLargestModel(benchmark::State& state)
{
    constexpr int kShot = kShotBase, kFortress = 0;
    WriteToTemporaryFolder();
    FreeTypeGraphics();
    SetTypeGraphics(std::array{+kDonjon}, LoadModelHandle("ivfiles\\donjon.opt"));
    SpaceObject& fortress = world.objects[kFortress];
    fortress.type = kDonjon;
    fortress.pitch = kLevel;
    world.objects[kShot].player = -1;
    world.extensions[kFortress].MarkTurned();
    const int length = static_cast<int>(state.range(0));
    int hits = 0, place = 0;
    for (auto _ : state) {
        place = (place + 7919) % 60000;
        const Vector32 start{place % 9001 - 4500, place - 30000, place % 17011 - 8500};
        Contact contact{.mover = {start, start + Vector32{0, length, 0}}, .target = {}};
        hits += HitTestModel(contact, kShot, kFortress) != 0;
    }
    state.counters["hits"] = benchmark::Counter(hits, benchmark::Counter::kAvgIterations);
}
BENCHMARK(HitLargestModel)->Arg(500)->Arg(80000);

}  // namespace
