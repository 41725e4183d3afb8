// What every frame and every block of sound costs.
#include <SDL.h>
#include <benchmark/benchmark.h>
#include <cmath>

#include "platform/media.h"
#include "platform/window.h"

namespace {

using namespace platform;

constexpr int kWidth = 640, kHeight = 480;

// Opens the window without a display, to measure the conversion and the copy, not the desktop's
// work. Such a window skips frames that nobody takes, so the hook stands in for the screen.
Window& GetWindow()
{
    SDL_SetHint(SDL_HINT_VIDEODRIVER, "dummy");
    static std::vector<std::uint16_t> screen;
    GetWindowHooks().on_present = [](const std::uint16_t* pixels, int width, int height) {
        screen.assign(pixels, pixels + std::ptrdiff_t{width} * height);
        benchmark::DoNotOptimize(screen.data());
    };
    static Window window("Benchmark", false);
    return window;
}

void PresentColours(benchmark::State& state)  // below 0.5 ms
{
    const std::vector<std::uint16_t> canvas(kWidth * kHeight, 0x1234);
    Window& window = GetWindow();
    for (auto _ : state) window.Present({canvas.data(), kWidth, kHeight, kWidth * 2});
}
BENCHMARK(PresentColours)->Unit(benchmark::kMillisecond);

void PresentIndexes(benchmark::State& state)  // below 0.7 ms
{
    const std::vector<std::uint8_t> canvas(kWidth * kHeight, 77);
    const std::vector<std::uint16_t> palette(256, 0x1234);
    Window& window = GetWindow();
    for (auto _ : state) window.Present({canvas.data(), kWidth, kHeight, kWidth, palette.data()});
}
BENCHMARK(PresentIndexes)->Unit(benchmark::kMillisecond);

void MixTwelveVoices(benchmark::State& state)  // more than 500 times faster than it plays
{
    Samples tone{22050, 1, std::vector<std::int16_t>(22050)};
    for (std::size_t i = 0; i < tone.data.size(); ++i)
        tone.data[i] = static_cast<std::int16_t>(std::lround(9000 * std::sin(i * 0.1)));
    const auto buffer = std::make_shared<Samples>(std::move(tone));
    SoundDevice device(SoundDevice::Output::None);
    for (int voice = 0; voice < 12; ++voice) device.Start(buffer, -1000, voice * 100, true);

    constexpr int kBlockFrames = 1024, kFramesPerSecond = 44100;
    std::vector<std::int16_t> stereo(kBlockFrames * 2);
    for (auto _ : state) device.Mix(stereo);
    state.counters["times_real"] = benchmark::Counter(
        static_cast<double>(state.iterations()) * kBlockFrames / kFramesPerSecond,
        benchmark::Counter::kIsRate);
}
BENCHMARK(MixTwelveVoices);

void DecodeFilmFrame(benchmark::State& state)
{
    std::vector<std::uint16_t> canvas(kWidth * kHeight);
    auto film = Movie::Open("data/movies/Opening.smk");
    for (auto _ : state)
        if (!film || !film->Decode(canvas.data(), kWidth * 2)) {
            film = Movie::Open("data/movies/Opening.smk");
            if (!film) return state.SkipWithError("run it in the project's folder");
        }
}
BENCHMARK(DecodeFilmFrame)->Unit(benchmark::kMillisecond);

}  // namespace
