// The colour map is built while a mission loads; files are looked up by the hundred at the start.
#include <benchmark/benchmark.h>

#include "base/fixmath.h"
#include "base/palette.h"
#include "platform/files.h"

static void ColorMap(benchmark::State& state)
{
    Palette palette;
    RandomRegister random;
    for (PaletteColor& color : palette)
        for (std::uint8_t* part : {&color.red, &color.green, &color.blue})
            *part = static_cast<std::uint8_t>(random.Next() & 63);
    for (auto _ : state)
        benchmark::DoNotOptimize(BuildRgb565Map(palette, kFirstMissionColor, kPaletteSize));
}
BENCHMARK(ColorMap)->Unit(benchmark::kMillisecond);

static void FindFile(benchmark::State& state, const char* name)
{
    for (auto _ : state) benchmark::DoNotOptimize(platform::FindFile(name));
}
BENCHMARK_CAPTURE(FindFile, AsWritten, "frontres\\frntspec.lst");
BENCHMARK_CAPTURE(FindFile, OtherCase, "FRONTRES\\FRNTSPEC.LST");
BENCHMARK_CAPTURE(FindFile, LargeFolder, "WAVE\\icmd.lst");
BENCHMARK_CAPTURE(FindFile, Missing, "frontres\\missing.bmp");
