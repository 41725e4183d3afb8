#include "frontend/ui/blit.h"

#include <algorithm>
#include <cstring>

#include "frontend/ui/draw_target.h"

namespace {

constexpr std::uint8_t kTransparent = 0;

// Neighbouring pixels of one row, from a column on.
struct Span {
    int column, count;
    const std::uint8_t* values;
    int step;  // 1: each pixel has a value of its own, 0: all have the same
};

// Calls draw with the spans of a run-length line (bmp_file.h) between two columns, the second not
// included.
template <class Draw>
void ForEachRun(const std::uint8_t* codes, int first, int end, Draw&& draw)
{
    for (int column = 0; column < end && *codes != kRunLineEnd;) {
        const RunCode run = ReadRunCode(*codes++);
        const int from = std::max(column, first), to = std::min(column + run.pixels, end);
        if (from < to)
            draw(Span{from, to - from,
                      run.values == 0 ? &kTransparent : codes + (from - column) * run.step,
                      run.step});
        column += run.pixels;
        codes += run.values;
    }
}

// The rows of a bitmap or glyph, from the one that is drawn next.
struct Rows {
    const std::uint8_t* data;
    int width;
    bool encoded;

    void Skip(int rows)
    {
        for (; rows > 0; --rows) data += GetRowBytes();
    }
    std::ptrdiff_t GetRowBytes() const
    {
        if (!encoded) return width;
        std::int32_t length;  // a run-length line begins with its length
        std::memcpy(&length, data, sizeof length);
        return length;
    }
    template <class Draw>
    void ForEachSpan(int first, int end, Draw&& draw) const
    {
        if (encoded)
            ForEachRun(data + sizeof(std::int32_t), first, end, draw);
        else
            draw(Span{first, end - first, data + first, 1});
    }
};

enum class TransparentPixels { Skip, Paint };

// Draws the source rectangle with its top left corner at x, y. paint(pixel, value) sets one pixel.
template <class Pixel, TransparentPixels kMode, class Paint>
int DrawRows(Rows rows, const ScreenRect& source, int x, int y, Paint&& paint)
{
    const ScreenRect whole = MoveScreenRect(source, x - source.left, y - source.top);
    ScreenRect visible = whole;
    const int cut = ClipToDrawArea(visible);
    if (visible.left > visible.right || visible.top > visible.bottom) return cut;

    // The columns and rows of the bitmap that show.
    const int first = source.left + visible.left - whole.left;
    const int end = first + visible.right - visible.left + 1;
    rows.Skip(source.top + visible.top - whole.top);
    for (int row = visible.top; row <= visible.bottom; ++row, rows.Skip(1)) {
        Pixel* out = GetDrawRow<Pixel>(row) + visible.left;
        rows.ForEachSpan(first, end, [&](const Span& span) {
            constexpr bool all = kMode == TransparentPixels::Paint;
            if (!all && span.step == 0 && *span.values == kTransparent) return;
            const std::uint8_t* value = span.values;
            for (int i = span.column; i < span.column + span.count; ++i, value += span.step)
                if (all || *value != kTransparent) paint(out[i - first], *value);
        });
    }
    return cut;
}

template <TransparentPixels kMode = TransparentPixels::Skip, class Paint>
int DrawPart(const NamedBitmap& bitmap, ScreenRect source, int x, int y, Paint&& paint)
{
    source.right = std::min(source.right, bitmap.width - 1);
    source.bottom = std::min(source.bottom, bitmap.height - 1);
    const Rows rows{bitmap.pixels.data(), bitmap.width, bitmap.encoded};
    return WithPixelType(
        [&]<class Pixel>(Pixel) { return DrawRows<Pixel, kMode>(rows, source, x, y, paint); });
}

ScreenRect GetWhole(const NamedBitmap& bitmap)
{
    return {0, 0, bitmap.width - 1, bitmap.height - 1};
}

// Paints each pixel in the colour that the bitmap has for its value.
auto PaintColors(const NamedBitmap& bitmap)
{
    return [&bitmap]<class Pixel>(Pixel& pixel, std::uint8_t value) {
        pixel = static_cast<Pixel>(bitmap.colors[value]);
    };
}

}  // namespace

int DrawBitmap(const NamedBitmap& bitmap, int x, int y)
{
    return DrawPart(bitmap, GetWhole(bitmap), x, y, PaintColors(bitmap));
}

int DrawBitmapOpaque(const NamedBitmap& bitmap, int x, int y)
{
    return DrawPart<TransparentPixels::Paint>(bitmap, GetWhole(bitmap), x, y, PaintColors(bitmap));
}

int DrawBitmapTranslucent(const NamedBitmap& bitmap, int x, int y)
{
    if (bitmap.encoded) return 0;
    return DrawPart(bitmap, GetWhole(bitmap), x, y,
                    [&]<class Pixel>(Pixel& pixel, std::uint8_t value) {
                        pixel = BlendPixels(pixel, static_cast<Pixel>(bitmap.colors[value]));
                    });
}

int DrawBitmapRect(const NamedBitmap& bitmap, const ScreenRect& source, int x, int y)
{
    if (bitmap.encoded) return 0;
    return DrawPart(bitmap, source, x, y, PaintColors(bitmap));
}

int DrawBitmapRectTinted(const NamedBitmap& bitmap, const ScreenRect& source, int x, int y,
                         FrontColor color)
{
    if (bitmap.encoded) return 0;
    constexpr int kFullBlue = 31;  // the lowest five bits of a colour
    const bool indexed = front.display.format == PixelFormat::Indexed;
    return DrawPart(bitmap, source, x, y, [&]<class Pixel>(Pixel& pixel, std::uint8_t value) {
        const int blue = indexed ? kFullBlue : bitmap.colors[value] & kFullBlue;
        pixel = static_cast<Pixel>(blue == kFullBlue ? color : ScaleColor(color, blue, kFullBlue));
    });
}

int DrawFrontGlyph(const FrontGlyph& glyph, int x, int y, FrontColor color)
{
    const FrontColor faded = GetFadedColor(color);
    const Rows rows{glyph.lines, glyph.width, true};
    const ScreenRect source{0, 0, glyph.width - 1, glyph.height - 1};
    return WithPixelType([&]<class Pixel>(Pixel) {
        return DrawRows<Pixel, TransparentPixels::Skip>(
            rows, source, x, y,
            [&](Pixel& pixel, std::uint8_t) { pixel = static_cast<Pixel>(faded); });
    });
}
