// Loading the models that the game comes with, and shots at the largest of them.
#include "model/model.h"

#include <benchmark/benchmark.h>
#include <filesystem>

#include "platform/files.h"

namespace {

std::vector<std::string> ListModels()
{
    platform::DataRoots roots = platform::FindDataRoots();
    roots.writable = std::filesystem::temp_directory_path() / "dravolis-bench";
    std::filesystem::create_directories(roots.writable);
    platform::SetDataRoots(roots);
    std::vector<std::string> names = platform::ListFiles("ivfiles", ".iv");
    for (std::string& name : names) name = "ivfiles\\" + name.substr(0, name.size() - 3) + ".opt";
    return names;
}

void BM_LoadAllModels(benchmark::State& state)
{
    const std::vector<std::string> names = ListModels();
    std::vector<std::uint8_t> inverse_colors(65536);
    texture_options = {.bits = static_cast<int>(state.range(0)),
                       .inverse_colors = inverse_colors.data()};
    for (const std::string& name : names) LoadModel(name);  // the first time imports
    for (auto _ : state)
        for (const std::string& name : names) benchmark::DoNotOptimize(LoadModel(name));
    state.counters["models"] = static_cast<double>(names.size());
}
BENCHMARK(BM_LoadAllModels)->Arg(8)->Arg(16)->Unit(benchmark::kMillisecond);

}  // namespace
