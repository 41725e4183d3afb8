// A page of text, and a cockpit's painting, which is stored in runs, on the flight's largest view.
// The argument: bytes per pixel. Each should stay below a millisecond.
#include <benchmark/benchmark.h>
#include <string>
#include <vector>

#include "base/data_file.h"
#include "cockpit/cockpit_files.h"
#include "render/draw_target.h"
#include "render/run_draw.h"
#include "render/text_output.h"

namespace {

constexpr int kWidth = 640, kHeight = 480;

class Screen {
public:
    explicit Screen(int bytes_per_pixel)
        : pixels_(static_cast<std::size_t>(kWidth * kHeight * bytes_per_pixel)),
          scope_({pixels_.data(), kWidth, kHeight, kWidth * bytes_per_pixel, bytes_per_pixel})
    {
    }

private:
    // Must stay declared before scope_, which receives a pointer into it: members are built in
    // this order and destroyed in reverse, so the pixels outlive the scope.
    std::vector<std::uint8_t> pixels_;
    DrawTargetScope scope_;
};

void DrawPageOfText(benchmark::State& state)
{
    const Screen screen(static_cast<int>(state.range(0)));
    LoadFlightFont(FontSize::Large, ReadWholeFile("MICRO64.FNT"));
    constexpr int kReadingFont = 1, kAnyColor = 60;
    SetTextFont(kReadingFont);
    SetClipRect(0, 0, kWidth, kHeight);
    SetTextColor(kAnyColor);
    constexpr std::string_view kSentence = "Tench Two, one on your line. ";
    // Grows by one letter at a time and begins the sentence again at its end, until the line is at
    // least 620 pixels wide. The last letter may pass that mark, for which the 20 pixels leave
    // room.
    std::string line;
    while (GetTextWidth(line) < kWidth - 20) line += kSentence[line.size() % kSentence.size()];
    for (auto _ : state)
        for (int y = 0; y < kHeight; y += text_state.font->line_height + 1) {
            // Each line needs its own start, one pixel of space below the line before. The last
            // one starts above row 480 but may reach past it.
            SetTextPos(0, y);
            DrawString(line);
        }
}
BENCHMARK(DrawPageOfText)->Arg(1)->Arg(2)->Unit(benchmark::kMicrosecond);

void DrawCockpitPainting(benchmark::State& state)
{
    const Screen screen(static_cast<int>(state.range(0)));
    const auto art = ReadWholeFile("CP640\\kelfull.LFD");
    // The codes begin behind the header. The span only points into art, which therefore has to
    // live as long as the loop.
    const auto codes = std::span(art).subspan(sizeof(LfdResourceHeader));
    for (auto _ : state) DrawRleSprite(codes, 0, 0);
}
BENCHMARK(DrawCockpitPainting)->Arg(1)->Arg(2)->Unit(benchmark::kMicrosecond);

}  // namespace
