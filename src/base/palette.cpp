/*
 * Holds the game palette, scales its colours by brightness and matches other colours against it.
 * game_palette keeps the plain colours; brightness_factor is applied only on the way to
 * hicolor_table, to the display or to converted pixels, so repeated changes of brightness do not
 * add up. Matching compares squared distances between plain 6-bit colours. BuildRgb565Map does
 * this for all 5-6-5 pixels, and first narrows the palette to a few candidates for each box of
 * similar colours.
 */
#include "base/palette.h"

#include <algorithm>
#include <limits>
#include <numeric>
#include <span>

#include "base/reports.h"

Palette game_palette;
HicolorTable hicolor_table;
std::uint32_t brightness_factor = kPlainBrightness;

namespace {

Palette ScalePaletteBrightness(const Palette& palette, std::uint32_t brightness)
{
    Palette scaled;
    for (std::size_t i = 0; i < palette.size(); ++i)
        scaled[i] = ScaleBrightness(palette[i], brightness);
    return scaled;
}

}  // namespace

// The colours must fit: `first` plus their number may be at most 256. An 8-bit display shows them
// only after ApplyPalette.
void SetGamePaletteEntries(std::span<const PaletteColor> colors, int first)
{
    std::copy(colors.begin(), colors.end(), game_palette.begin() + first);
    BuildHicolorPalette(colors, std::span(hicolor_table).subspan(first, colors.size()));
}

void ApplyPalette()
{
    // A new brightness changes all the pixels, also those of entries that were not set again.
    BuildHicolorPalette(game_palette, hicolor_table);
    SetDisplayPalette(ScalePaletteBrightness(game_palette, brightness_factor));
}

// Scales the colour's value, and keeps its hue and saturation. The integer steps are part of the
// game's look.
PaletteColor ScaleBrightness(PaletteColor color, std::uint32_t brightness)
{
    // The way through hue and saturation rounds, so even plain brightness would alter some
    // colours: (50, 1, 0) would come back as (50, 0, 0).
    if (brightness == kPlainBrightness) return color;
    const int red = color.red, green = color.green, blue = color.blue;
    const int most = std::max({red, green, blue});
    const int range = most - std::min({red, green, blue});
    const int saturation = most ? range * 63 / most : 0;  // 0 to 63, as all numbers here
    // Only the value is held at 63, so a bright colour keeps its hue: 40 at brightness 448 would
    // be 70 and becomes 63.
    const int value = std::min<int>(most * brightness >> 8, 63);
    const auto make = [](int r, int g, int b) {
        return PaletteColor{static_cast<std::uint8_t>(r), static_cast<std::uint8_t>(g),
                            static_cast<std::uint8_t>(b)};
    };
    // Any range above 0 gives a saturation of at least 1, because `most` is 63 or less. So this
    // return also keeps the division by `range` below from dividing by 0.
    if (saturation == 0) return make(value, value, value);

    // The largest component picks a third of the colour circle, and the sign of the difference
    // picks the half of it. `hue` is the place in that half, 0 to 63. For (40, 20, 10) at
    // brightness 320, saturation is 47, value 50 and hue 21; low becomes 12 and rising 25, which
    // makes (50, 25, 12).
    const int difference = red == most ? green - blue : green == most ? blue - red : red - green;
    const int hue = difference * 63 / range + (difference < 0 ? 63 : 0);
    const int low = (63 - saturation) * value / 63;
    const int rising = ((hue - 63) * saturation / 63 + 63) * value / 63;
    const int falling = (63 - saturation * hue / 63) * value / 63;
    if (red == most) return difference < 0 ? make(value, low, falling) : make(value, rising, low);
    if (green == most) return difference < 0 ? make(falling, value, low) : make(low, value, rising);
    return difference < 0 ? make(low, falling, value) : make(rising, low, value);
}

std::uint16_t MakeHicolor(PaletteColor color)
{
    // Red and blue lose their lowest bit. (50, 25, 12) gives 25, 25 and 6, which is 0xcb26. A
    // component above 63 would spill into its neighbour's bits.
    return static_cast<std::uint16_t>(color.red >> 1 << 11 | color.green << 5 | color.blue >> 1);
}

void BuildHicolorPalette(std::span<const PaletteColor> colors, std::span<std::uint16_t> pixels)
{
    for (std::size_t i = 0; i < colors.size(); ++i)
        pixels[i] = MakeHicolor(ScaleBrightness(colors[i], brightness_factor));
}

namespace {

constexpr int Square(int value)
{
    return value * value;
}

// Returns the nearest of the given entries of a palette; of equals, the first.
int FindNearest(PaletteColor wanted, const Palette& palette, std::span<const int> entries,
                int if_none)
{
    int nearest = if_none, least = std::numeric_limits<int>::max();
    for (int entry : entries) {
        const PaletteColor& color = palette[entry];
        const int distance = Square(color.red - wanted.red) + Square(color.green - wanted.green) +
                             Square(color.blue - wanted.blue);
        // Strictly less, so the first of equals stays; callers pass the entries in rising order to
        // get the lowest.
        if (distance < least) {
            least = distance;
            nearest = entry;
        }
    }
    return nearest;
}

// A box of colours: its side has eight steps from the corner on.
constexpr int kBoxSide = 8;

struct Reach {
    int nearest = 0, farthest = 0;  // squared distances of a colour to a point of a box
};
// Adds up each component on its own. For a value of 10 and a side from 16 to 23, nearest grows by
// 6 x 6 = 36 and farthest by 13 x 13 = 169. Inside the side, nearest grows by 0.
Reach MeasureReach(PaletteColor color, PaletteColor corner)
{
    Reach reach;
    const auto add = [&](int value, int from) {
        const int to = from + kBoxSide - 1;
        reach.nearest += Square(std::clamp(value, from, to) - value);
        reach.farthest += Square(std::max(value - from, to - value));
    };
    add(color.red, corner.red);
    add(color.green, corner.green);
    add(color.blue, corner.blue);
    return reach;
}

// Finds the few entries that can be nearest to some colour of the box. They keep their order.
void FindCandidates(PaletteColor corner, const Palette& palette, int first, int end,
                    std::vector<int>& candidates)
{
    // Some entry is at most `least` away from every colour of the box. An entry that is farther
    // than that even at its nearest point can never win. Equality must stay in, or a tie could go
    // to a higher entry.
    int least = std::numeric_limits<int>::max();
    for (int entry = first; entry < end; ++entry)
        least = std::min(least, MeasureReach(palette[entry], corner).farthest);
    candidates.clear();
    for (int entry = first; entry < end; ++entry)
        if (MeasureReach(palette[entry], corner).nearest <= least) candidates.push_back(entry);
}

// Visits the colours of a cube, whose corner is its darkest colour.
template <class Use>
void ForEachColor(PaletteColor corner, int side, int red_blue_step, int green_step, Use use)
{
    for (int red = corner.red; red < corner.red + side; red += red_blue_step)
        for (int green = corner.green; green < corner.green + side; green += green_step)
            for (int blue = corner.blue; blue < corner.blue + side; blue += red_blue_step)
                use(PaletteColor{static_cast<std::uint8_t>(red), static_cast<std::uint8_t>(green),
                                 static_cast<std::uint8_t>(blue)});
}

}  // namespace

std::uint8_t NearestPaletteIndex(PaletteColor color, const Palette& palette, int first, int end)
{
    std::array<int, std::tuple_size_v<Palette>> numbers;
    std::iota(numbers.begin(), numbers.end(), 0);
    // An empty or reversed range leaves no entries, and FindNearest then returns `first`.
    const auto entries = std::span(numbers).subspan(first, std::max(end - first, 0));
    return static_cast<std::uint8_t>(FindNearest(color, palette, entries, first));
}

std::vector<std::uint8_t> BuildRgb565Map(const Palette& palette, int first, int end)
{
    std::vector<std::uint8_t> map(65536);
    std::vector<int> candidates;
    // 512 boxes of 4 x 8 x 4 colours fill each of the 65,536 places once. Red and blue are even
    // here, so no two colours share a pixel.
    ForEachColor({0, 0, 0}, 64, kBoxSide, kBoxSide, [&](PaletteColor corner) {
        FindCandidates(corner, palette, first, end, candidates);
        // A 5-6-5 pixel tells all 64 greens apart, but only every second red and blue.
        ForEachColor(corner, kBoxSide, 2, 1, [&](PaletteColor color) {
            map[MakeHicolor(color)] =
                static_cast<std::uint8_t>(FindNearest(color, palette, candidates, first));
        });
    });
    return map;
}

namespace {

PaletteColor ReduceColor(ImageColor color)
{
    return {static_cast<std::uint8_t>(color.red >> 2), static_cast<std::uint8_t>(color.green >> 2),
            static_cast<std::uint8_t>(color.blue >> 2)};
}

}  // namespace

// The brightness is fixed in the pixels: after a change of it the colours must be converted again.
std::vector<std::uint16_t> ConvertImagePalettes16(std::span<const ImageColor> colors)
{
    std::vector<std::uint16_t> pixels;
    for (ImageColor color : colors)
        pixels.push_back(MakeHicolor(ScaleBrightness(ReduceColor(color), brightness_factor)));
    return pixels;
}

// Matches without brightness, since the indexes get it later from hicolor_table or the display's
// palette. The result holds only as long as game_palette keeps its mission colours.
std::vector<std::uint8_t> MapImagePalettes8(std::span<const ImageColor> colors)
{
    std::vector<std::uint8_t> entries;
    for (ImageColor color : colors)
        entries.push_back(NearestPaletteIndex(ReduceColor(color), game_palette, kFirstMissionColor,
                                              kPaletteSize));
    return entries;
}
