/*
 * Draws run-length pictures onto the target straight from their codes. DrawRuns takes one run
 * after another from a RunReader and gives it to a RunPainter, which keeps the current column and
 * row and cuts each run to the target. The public functions differ in how they set up the reader
 * and in the function that recolours its runs.
 */
#include "render/run_draw.h"

#include <algorithm>
#include <utility>

#include "render/pixels.h"
#include "render/run_image.h"

namespace {

// Paints run after run. It knows where the next one begins, and which way rows go.
template <class Pixel>
class RunPainter {
public:
    // y_ starts one row too high, because StartRow moves down before it looks up the row.
    RunPainter(int x, int y, bool mirrored) : start_x_(x), y_(y - 1), step_(mirrored ? -1 : 1)
    {
        StartRow();
    }

    void StartRow()
    {
        x_ = start_x_;
        ++y_;
        // Runs of a row above or below the target must still be read to reach the rows after it,
        // so such a row only gets no pointer.
        row_ = y_ >= 0 && y_ < draw_target.height ? GetTargetRow<Pixel>(y_) : nullptr;
    }
    void Skip(int length) { x_ += length * step_; }

    void Paint(int length, Pixel color)
    {
        const auto [from, end] = GetPart(length);
        for (int x = from; x < end; ++x) row_[x] = color;
        Skip(length);
    }
    void PaintPair(int length, Pixel first, Pixel second)
    {
        const auto [from, end] = GetPart(length);
        // Colours alternate from x_, not from the cut edge. With x_ = -3, column 0 is the fourth
        // pixel and takes the second colour.
        if ((x_ - from) & 1) std::swap(first, second);
        for (int x = from; x < end; ++x) row_[x] = (x - from) & 1 ? second : first;
        Skip(length);
    }

private:
    // Returns the first and the end of those columns of the next run that lie on the target.
    std::pair<int, int> GetPart(int length) const
    {
        if (!row_) return {0, 0};
        // A mirrored run ends at x_: with x_ = 10 and length 3 it covers columns 8 to 10.
        const int left = step_ < 0 ? x_ - length + 1 : x_;
        return {std::max(left, 0), std::min(left + length, draw_target.width)};
    }

    int start_x_, x_ = 0, y_, step_;
    Pixel* row_ = nullptr;
};

// Recolour turns the colour of a run into the one to paint.
template <class Recolour>
void DrawRuns(RunReader reader, int x, int y, bool mirrored, int transparent, Recolour recolour)
{
    WithTargetPixel([&]<class Pixel>(Pixel) {
        RunPainter<Pixel> painter(x, y, mirrored);
        const auto paint = [&](int color) { return MakePixel<Pixel>(recolour(color)); };
        for (;;) {
            const PixelRun run = reader.Next();
            if (run.kind == PixelRun::EndOfImage) return;
            if (run.kind == PixelRun::EndOfRow)
                painter.StartRow();
            else if (run.kind == PixelRun::Pair)
                painter.PaintPair(run.length, paint(run.color), paint(run.color + 1));
            else if (run.kind == PixelRun::Gap || run.color == transparent)
                painter.Skip(run.length);
            else
                painter.Paint(run.length, paint(run.color));
        }
    });
}

}  // namespace

void DrawRleSprite(std::span<const std::uint8_t> picture, int x, int y, int transparent,
                   bool mirrored)
{
    DrawRuns(RunReader(picture), x, y, mirrored, transparent, [](int color) { return color; });
}

void DrawRleSpriteRecoloured(std::span<const std::uint8_t> picture, int x, int y, int transparent,
                             int base, int shade)
{
    RunReader reader(picture);
    // Must come before DrawRuns, which copies the reader. Packed colours then count from 0: with
    // shade 16 and base 100, colour 18 becomes 102.
    reader.KeepBase();
    DrawRuns(reader, x, y, false, transparent,
             [=](int color) { return shade > 0 ? color - shade + base : base; });
}

void DrawRedIconYellow(std::span<const std::uint8_t> picture, int x, int y, int transparent)
{
    constexpr int kFromRedToYellow = 4;
    DrawRuns(RunReader(picture), x, y, false, transparent,
             [](int color) { return color + kFromRedToYellow; });
}
