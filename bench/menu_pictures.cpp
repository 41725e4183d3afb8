// What the start of the menus spends on its pictures: all that its lists name, read and encoded.
#include <benchmark/benchmark.h>

#include "base/bmp_file.h"
#include "base/text_lines.h"
#include "platform/files.h"

static void LoadBitmapLists(benchmark::State& state)
{
    int pictures = 0;
    for (auto _ : state) {
        // Starts again in each pass, so the counter reports the pictures of one pass, however
        // often the loop runs.
        pictures = 0;
        for (const char* list : {"top", "side", "awards", "promo", "icons"}) {
            const auto file = platform::ReadFile("frontres\\" + std::string(list) + ".lst");
            if (!file) return state.SkipWithError("build the target `data` first");
            TextLines lines(*file);
            lines.Next();  // the headings
            while (auto line = lines.Next()) {
                // The file's name is the first word of the line. A picture that is missing or
                // can't be read makes value() throw, which ends the run.
                auto bitmap = ReadBmpFile(platform::ReadFile(TakeWord(*line)).value()).value();
                // The last character decides: only lines that end in 1 pay for the encoding too.
                const bool is_encoded = line->ends_with('1');
                if (is_encoded) EncodeBitmapRuns(bitmap);
                benchmark::DoNotOptimize(bitmap);
                ++pictures;
            }
        }
    }
    state.counters["pictures"] = pictures;
}
BENCHMARK(LoadBitmapLists)->Unit(benchmark::kMillisecond);
