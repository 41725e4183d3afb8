// The pictures on models, with their smaller levels and the 16 shades of every colour.
#include <algorithm>
#include <cmath>
#include <set>

#include "formats.h"
#include "model/texture.h"
#include "picture.h"
#include "table.h"

namespace {

// Below the painted shade a colour sinks into cool shadow, above it warms and pales a little.
ImageColor Shade(ImageColor color, int shade)
{
    // At shade 0 light is .4 and the three factors are .376, .4 and .442, so white becomes (96,
    // 102, 113). At the painted shade light is 1 and the colour stays as it is. At the brightest
    // shade sun is 1, and a red of 100 becomes 130 + 18 = 148.
    constexpr double kCool[] = {-.04, 0, .07}, kWarm[] = {18, 15, 10};
    std::uint8_t* parts[] = {&color.red, &color.green, &color.blue};
    const double light = .4 + .6 * std::pow(shade / double{kPaintedShade}, .9),
                 sun = (shade - kPaintedShade) / double{kShades - 1 - kPaintedShade};
    for (int i = 0; i < 3; ++i) {
        // Bright parts can pass 255 here, so the result is cut before the cast: a double too large
        // for a byte has no defined conversion.
        const double part = shade <= kPaintedShade ? *parts[i] * (light + (1 - light) * kCool[i])
                                                   : *parts[i] * (1 + .3 * sun) + kWarm[i] * sun;
        *parts[i] = static_cast<std::uint8_t>(std::min(255., std::round(part)));
    }
    return color;
}

// Returns a 5-6-5 colour with 5 bits of each part: the lowest bit of green stays 0.
std::uint16_t ToPixel(const ImageColor& color)
{
    // Rounds to the nearest of 32 steps: 255 gives 31, 128 gives 16, 5 gives 1 and 4 gives 0.
    const auto reduce = [](int part) { return (part * 31 + 127) / 255; };
    // Green moves up by 6, which leaves bit 5 empty. White becomes 0xFFDF.
    return static_cast<std::uint16_t>(reduce(color.red) << 11 | reduce(color.green) << 6 |
                                      reduce(color.blue));
}

// Blends four pixels into one of a smaller level. The palette's entries from lit_from on shine by
// themselves. When two of the four do, the result does too, so that lamps stay alight.
std::uint8_t Blend(const Picture& picture, const std::array<std::uint8_t, 4>& pixels, int lit_from)
{
    const auto& palette = picture.palette;
    int red = 0, green = 0, blue = 0, lit = 0;
    for (std::uint8_t pixel : pixels) {
        red += palette[pixel].red;
        green += palette[pixel].green;
        blue += palette[pixel].blue;
        lit += pixel >= lit_from;
    }
    const int colors = static_cast<int>(palette.size());
    const bool shines = lit >= 2;
    // Neither range is empty: two lit pixels prove that there are lit colours, and with lit_from
    // at 0 all four pixels are lit. A single lit pixel still tints the sums, though the result is
    // then an unlit colour.
    const int first = shines ? lit_from : 0, end = shines ? colors : std::min(lit_from, colors);
    const auto distance = [&](const ImageColor& color) {
        // The sums hold four pixels, so the palette's colour is multiplied by 4; dividing the sums
        // would lose their remainder.
        const int r = 4 * color.red - red, g = 4 * color.green - green, b = 4 * color.blue - blue;
        return r * r + g * g + b * b;
    };
    return static_cast<std::uint8_t>(
        std::min_element(
            palette.begin() + first, palette.begin() + end,
            [&](const ImageColor& a, const ImageColor& b) { return distance(a) < distance(b); }) -
        palette.begin());
}

// Appends the smaller levels to the full picture until one side is 1: 8 x 8 pixels give 64 + 16 +
// 4 + 1 = 85 bytes. The sides must be powers of two, or the blocks of 2 x 2 would reach past a
// row.
std::vector<std::uint8_t> MakeLevels(const Picture& picture, int lit_from)
{
    std::vector<std::uint8_t> levels = picture.pixels;
    // Where the level being read begins. It moves on by the old width and height before these are
    // halved.
    std::size_t above = 0;
    for (int width = picture.width, height = picture.height; width > 1 && height > 1;
         above += static_cast<std::size_t>(width * height), width /= 2, height /= 2)
        for (int y = 0; y < height; y += 2)
            for (int x = 0; x < width; x += 2) {
                // Found anew for each block, because push_back may move the vector's memory. Blend
                // gets copies of the four values.
                const std::uint8_t* pixel =
                    &levels[above + static_cast<std::size_t>(y * width + x)];
                levels.push_back(
                    Blend(picture, {pixel[0], pixel[1], pixel[width], pixel[width + 1]}, lit_from));
            }
    return levels;
}

// Writes the header, the levels and then the colour table. A picture without pixels gives an empty
// result.
Bytes MakeTexture(const Source& source, int lit_from)
{
    const Picture picture = ReadPicture(source);
    if (picture.pixels.empty()) return {};
    if (picture.palette.empty() || picture.palette.size() > 256)
        source.Complain(0, "a texture has 1 to 256 colours");
    // A power of two shares no bit with the number before it: 16 & 15 is 0, but 12 & 11 is 8.
    for (int side : {picture.width, picture.height})
        if (side < 8 || side > 256 || (side & (side - 1)) != 0)
            source.Complain(0, "a texture's sides are 8, 16, 32, 64, 128 or 256 pixels");

    ByteWriter file;
    const std::vector<std::uint8_t> levels = MakeLevels(picture, lit_from);
    file.Write(TextureHeader{.chain_mark = picture.width * picture.height,
                             .chain_bytes = static_cast<std::int32_t>(levels.size()),
                             .width = picture.width,
                             .height = picture.height});
    file.WriteBytes(levels);
    // Starts at zero, so the places past the palette's end stay 0 in each shade's row of 256.
    decltype(ShadeTable::colors) colors{};
    for (int shade = 0; shade < kShades; ++shade)
        for (int i = 0; i < static_cast<int>(picture.palette.size()); ++i)
            colors[shade * 256 + i] =
                ToPixel(i >= lit_from ? picture.palette[i] : Shade(picture.palette[i], shade));
    file.Write(colors);
    return std::move(file.Bytes());
}

// What the paints name must have a line among the textures, or the game lacks it.
void CheckPaints(const Source& source, const std::set<std::string, std::less<>>& pictures)
{
    for (const Table table(source); const Table::Row& row : table)
        for (const char* column : {"markings0", "markings1", "markings2", "markings3"})
            if (const auto file = row.Text(column); file != "-" && !pictures.contains(file))
                row.Complain('"' + std::string(file) + "\" is missing in textures.tsv");
}

}  // namespace

void PlanTextures(Plan& plan)
{
    const std::string folder = "art/flight/", table_name = folder + "textures.tsv";
    if (!plan.Has(table_name)) return;
    std::set<std::string, std::less<>> pictures;
    for (const Table table(plan.Read(table_name)); const Table::Row& row : table) {
        const std::string picture(row.Text("file"));
        pictures.insert(picture);
        // With 256 no colour shines by itself, since a pixel is at most 255.
        const int lit_from = row.Number("lit_from", 0, 256);
        const std::string output = "ivfiles/" + GetStem(picture) + ".tex";
        // The job holds copies of the names and the number, since the loop's variables are gone
        // after each turn.
        plan.Add(output, [=](Job& job) {
            job.Write(output, MakeTexture(job.Read(folder + picture), lit_from));
        });
    }
    // Comes after the loop, for the set must hold the files of the whole table first.
    CheckPaints(plan.Read(folder + "texture_files.tsv"), pictures);
}
