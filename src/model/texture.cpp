/*
 * Loads pictures as one byte a pixel plus a table of 16 shades, and then adapts them to the
 * display. LoadTextureImage takes a stored texture with its own shade table, or reduces a picture
 * of three colour planes to at most 256 colours and computes the table. FitTextureToDisplay
 * changes the result in place: it first brings the sides to powers of two, which the averaging of
 * levels relies on, and then sees to the levels and the colour mode. The 5-6-5 colours of the
 * shade table feed both the smaller levels and the display tables.
 */
#include "model/texture.h"

#include <algorithm>
#include <bit>
#include <iostream>
#include <limits>

#include "base/data_file.h"
#include "base/palette.h"
#include "model/model.h"
#include "platform/files.h"

TextureOptions texture_options;

namespace {

constexpr int kMostColors = 256;
constexpr int kLargestSide = 8192, kLargestDrawnSide = 1024;

// Sides that pass keep width * height within an int: 8192 x 8192 is 67,108,864. The products below
// are computed as int on the strength of this check.
bool IsSide(std::int32_t side)
{
    return side >= 1 && side <= kLargestSide;
}

// Every level halves both sides, down to a side of 1.
std::size_t CountLevelPixels(int width, int height)
{
    std::size_t pixels = 0;
    // The level on which the first side reaches 1 is counted and is the last: 8 x 2 gives 16 + 4 =
    // 20, ending at 4 x 1. Both sides must be at least 1.
    for (;; width /= 2, height /= 2) {
        pixels += static_cast<std::size_t>(width * height);
        if (width == 1 || height == 1) return pixels;
    }
}

// ---- Pictures without a shade table

struct Channels {  // of a colour, each with as many bits as the colour's format has
    int red, green, blue;
};

PaletteColor ToPaletteColor(const Channels& color)
{
    return {static_cast<std::uint8_t>(color.red), static_cast<std::uint8_t>(color.green),
            static_cast<std::uint8_t>(color.blue)};
}

int ShadeChannel(int value, int shade)  // from half the colour to almost white
{
    // Values run from 0 to 31. A value of 16 becomes 8 in shade 0, 15 in shade 7, stays 16 in
    // shade 8 and reaches 16 + 15 * 7 / 8 = 29 in shade 15.
    return shade < kPaintedShade ? value * (kPaintedShade + shade) / kShades
                                 : value + (31 - value) * (shade - kPaintedShade) / kPaintedShade;
}

void BuildTextureShades(ShadeTable& shades, std::span<const PaletteColor> colors)
{
    for (int shade = 0; shade < kShades; ++shade)
        for (std::size_t i = 0; i < colors.size(); ++i) {
            const int red = ShadeChannel(colors[i].red, shade);
            const int green = ShadeChannel(colors[i].green, shade);
            const int blue = ShadeChannel(colors[i].blue, shade);
            const std::size_t entry = static_cast<std::size_t>(shade) * 256 + i;
            // Green has only 5 bits here but 6 in the table, so it moves up by 6 and its lowest
            // bit stays 0: white (31, 31, 31) is stored as 31, 62, 31.
            shades.colors[entry] = static_cast<std::uint16_t>(red << 11 | green << 6 | blue);
            // Doubling brings 5-bit channels to the 6-bit scale on which the palette is compared,
            // so 31 becomes 62. Palette entries below kFirstMissionColor are not candidates.
            shades.remap[entry] =
                NearestPaletteIndex(ToPaletteColor({2 * red, 2 * green, 2 * blue}), game_palette,
                                    kFirstMissionColor, 256);
        }
}

// Each new colour becomes an entry while there is room; after that the nearest one stands for it.
std::unique_ptr<Texture> ReduceColors(int width, int height, std::span<const Channels> picture)
{
    auto texture = std::make_unique<Texture>();
    texture->width = width;
    texture->height = height;
    texture->shades = std::make_shared<ShadeTable>();

    Palette palette{};
    int made = 0;
    // One place for each of the 32768 colours with 5 bits a channel; -1 marks a colour not met
    // yet. The type is wider than a byte so that -1 and entry 255 both fit.
    std::vector<std::int16_t> entries(1 << 15, -1);  // by colour
    for (const Channels& color : picture) {
        std::int16_t& entry = entries[color.red << 10 | color.green << 5 | color.blue];
        if (entry < 0 && made < kMostColors) {
            palette[made] = ToPaletteColor(color);
            entry = static_cast<std::int16_t>(made++);
        } else if (entry < 0) {
            // The nearest entry is remembered as well, so the palette is searched once for each
            // distinct colour and not for each pixel. The first 256 colours in row order get the
            // entries, however rare they are.
            entry = NearestPaletteIndex(ToPaletteColor(color), palette, 0, made);
        }
        texture->pixels.push_back(static_cast<std::uint8_t>(entry));
    }
    // This has to wait until the last pixel, because the palette may grow until then.
    BuildTextureShades(*texture->shades, palette);
    return texture;
}

std::unique_ptr<Texture> MakeWhiteTexture()
{
    // All 64 pixels share one colour, so they all become entry 0, with a shade table like any
    // other texture's.
    return ReduceColors(8, 8, std::vector<Channels>(64, {31, 31, 31}));
}

// ---- Files

std::unique_ptr<Texture> ReadTexFile(std::span<const std::uint8_t> file)
{
    ByteReader reader(file);
    std::unique_ptr<Texture> texture = ReadTexturePixels(reader);
    // ReadTexturePixels leaves the shade table null, so it is made here. The stored 5-6-5 colours
    // follow the pixels directly and must be read after them.
    texture->shades = std::make_shared<ShadeTable>();
    texture->shades->colors = reader.Read<decltype(ShadeTable::colors)>();
    if (reader.Failed()) throw ModelError("the file breaks off");
    return texture;
}

// The file has three planes of a byte a pixel: red, green, blue.
std::unique_ptr<Texture> ReadRgbFile(std::span<const std::uint8_t> file)
{
    constexpr std::size_t kHeader = 512;
    if (file.size() < kHeader) throw ModelError("the file breaks off");
    // Both sides are stored with the high byte first: the bytes 1 and 44 mean 300. The size check
    // above has to come first, as it makes bytes 6 to 9 readable.
    const int width = file[6] << 8 | file[7], height = file[8] << 8 | file[9];
    if (!IsSide(width) || !IsSide(height)) throw ModelError("it has a side outside of 1 to 8192");
    const std::size_t pixels = static_cast<std::size_t>(width * height);
    if (file.size() < kHeader + 3 * pixels) throw ModelError("the file breaks off");
    std::vector<Channels> picture;
    // The iterator walks through the red plane only. The same pixel's green lies one plane further
    // on and its blue two, and the shift cuts 8 bits to 5, so 255 becomes 31.
    for (auto pixel = file.begin() + kHeader; picture.size() < pixels; ++pixel)
        picture.push_back({*pixel >> 3, pixel[std::ptrdiff_t(pixels)] >> 3,
                           pixel[2 * std::ptrdiff_t(pixels)] >> 3});
    return ReduceColors(width, height, picture);
}

// ---- For the display

Channels Split(std::uint16_t color)  // of 5, 6 and 5 bits
{
    return {color >> 11, color >> 5 & 63, color & 31};
}

std::uint8_t FindNearestColor(std::span<const std::uint16_t> colors, const Channels& wanted)
{
    // Squared distances are compared without weights. The search stops at an exact match, and
    // among equally near colours the first one wins. The result is a byte, so there may be at most
    // 256 colours.
    std::size_t nearest = 0;
    int smallest = std::numeric_limits<int>::max();
    for (std::size_t i = 0; i < colors.size() && smallest > 0; ++i) {
        const auto [red, green, blue] = Split(colors[i]);
        const int r = red - wanted.red, g = green - wanted.green, b = blue - wanted.blue;
        const int distance = r * r + g * g + b * b;
        if (distance >= smallest) continue;
        smallest = distance;
        nearest = i;
    }
    return static_cast<std::uint8_t>(nearest);
}

// Each pixel of a smaller level is the colour nearest to the average of the four that it covers.
void AddLevels(Texture& texture)
{
    // The row of the painted shade, entries 2048 to 2303, holds the colours that the pixel bytes
    // stand for.
    const std::span<const std::uint16_t> colors =
        std::span(texture.shades->colors).subspan(kPaintedShade * 256, 256);
    // Averages repeat a lot within a picture, so each one's nearest colour is searched once and
    // kept under its 5-6-5 value.
    std::vector<std::int16_t> known(1 << 16, -1);  // by average
    std::vector<std::uint8_t>& pixels = texture.pixels;
    pixels.reserve(CountLevelPixels(texture.width, texture.height));
    // Where the level being averaged starts in the pixels. A 4 x 4 texture has its levels at 0, 16
    // and 20. Places are indexes, as the vector grows while it is read.
    std::size_t above = 0;
    for (int width = texture.width, height = texture.height; width > 1 && height > 1;
         above += static_cast<std::size_t>(width * height), width /= 2, height /= 2)
        for (int y = 0; y < height; y += 2)
            for (int x = 0; x < width; x += 2) {
                // The four places are two neighbours in this row and the two below them. They
                // exist only if both sides are even, which holds on each pass because FitSides has
                // made them powers of two.
                const std::size_t first = above + static_cast<std::size_t>(y * width + x);
                const std::size_t second = first + static_cast<std::size_t>(width);
                Channels sum{};
                for (std::size_t place : {first, first + 1, second, second + 1}) {
                    const Channels one = Split(colors[pixels[place]]);
                    sum = {sum.red + one.red, sum.green + one.green, sum.blue + one.blue};
                }
                // Dividing by 4 rounds down: reds of 31, 31, 0 and 0 add up to 62 and average 15.
                const Channels average{sum.red >> 2, sum.green >> 2, sum.blue >> 2};
                std::int16_t& entry = known[average.red << 11 | average.green << 5 | average.blue];
                if (entry < 0) entry = FindNearestColor(colors, average);
                pixels.push_back(static_cast<std::uint8_t>(entry));
            }
    // This also holds for a texture with a side of 1, whose single level is already the whole
    // chain as CountLevelPixels counts it.
    texture.has_levels = true;
}

// Shrinks both sides to powers of two that faces can be drawn with, in every level.
void FitSides(Texture& texture)
{
    const auto fit = [](int side) {
        // Takes the largest power of two that is not above the side, and at most 1024: 300 becomes
        // 256, and 1500 becomes 1024.
        return std::min(static_cast<int>(std::bit_floor(unsigned(side))), kLargestDrawnSide);
    };
    const int width = fit(texture.width), height = fit(texture.height);
    if (width == texture.width && height == texture.height) return;
    std::vector<std::uint8_t> pixels;
    const std::uint8_t* from = texture.pixels.data();
    for (int level = 0;; ++level) {
        const int old_width = texture.width >> level, old_height = texture.height >> level;
        const int columns = width >> level, rows = height >> level;
        for (int y = 0; y < rows; ++y)
            for (int x = 0; x < columns; ++x)
                pixels.push_back(from[y * old_height / rows * old_width + x * old_width / columns]);
        // New sides are never larger than the old ones, so the new chain ends no later than the
        // old one and `from` stays within the old pixels.
        if (!texture.has_levels || columns == 1 || rows == 1) break;
        from += old_width * old_height;
    }
    // The sides change only now, because the loop derives the old levels from them.
    texture.width = width;
    texture.height = height;
    texture.pixels = std::move(pixels);
}

// Needs a texture with levels and both sides above 1. A 64 x 64 texture loses its first 4096
// pixels and then starts with its 32 x 32 level. The pixels go first, as their number depends on
// the old sides.
void DropFinestLevel(Texture& texture)
{
    texture.pixels.erase(texture.pixels.begin(),
                         texture.pixels.begin() + texture.width * texture.height);
    texture.width /= 2;
    texture.height /= 2;
}

void ConvertToHicolor(ShadeTable& shades)
{
    std::array<PaletteColor, kShadeEntries> colors;
    std::ranges::transform(shades.colors, colors.begin(), [](std::uint16_t color) {
        const auto [red, green, blue] = Split(color);
        // Red and blue are doubled to match green's 6 bits, so white (31, 63, 31) becomes 62, 63,
        // 62.
        return ToPaletteColor({red * 2, green, blue * 2});
    });
    BuildHicolorPalette(colors, shades.hicolor);
}

}  // namespace

Texture::Texture()
{
    // One counter serves all textures, and the first one gets 1.
    static std::uint32_t last_id = 0;
    id = ++last_id;
}

std::unique_ptr<Texture> ReadTexturePixels(ByteReader& reader)
{
    const auto header = reader.Read<TextureHeader>();
    if (!IsSide(header.width) || !IsSide(header.height))
        throw ModelError("a texture has a side outside of 1 to 8192");
    auto texture = std::make_unique<Texture>();
    texture->width = header.width;
    texture->height = header.height;
    // Any mark other than the exact product means that only the finest level follows.
    texture->has_levels = header.chain_mark == header.width * header.height;
    const std::size_t size = texture->has_levels
                                 ? CountLevelPixels(header.width, header.height)
                                 : static_cast<std::size_t>(header.width * header.height);
    // A negative number of bytes turns into a huge one in the cast, so it fails this comparison
    // too.
    if (texture->has_levels && static_cast<std::size_t>(header.chain_bytes) != size)
        throw ModelError("a texture's smaller levels are incomplete");
    const auto pixels = reader.ReadBytes(size);
    if (reader.Failed()) throw ModelError("the file breaks off");
    texture->pixels.assign(pixels.begin(), pixels.end());
    return texture;
}

// Writes what ReadTexturePixels checks: 8 x 8 with levels gives a mark of 64 and 64 + 16 + 4 + 1 =
// 85 bytes. Without levels the mark stays 0, which no product of valid sides equals.
TextureHeader MakeTextureHeader(const Texture& texture)
{
    TextureHeader header{.width = texture.width, .height = texture.height};
    if (texture.has_levels) {
        header.chain_mark = texture.width * texture.height;
        header.chain_bytes = static_cast<std::int32_t>(texture.pixels.size());
    }
    return header;
}

std::unique_ptr<Texture> LoadTextureImage(std::string_view file_name)
{
    const std::string_view ending =
        file_name.substr(file_name.size() - std::min<std::size_t>(3, file_name.size()));
    const bool is_rgb = platform::IsSameName(ending, "rgb");
    std::string converted(file_name);
    // A "tex" file of the same name is preferred to the "rgb" one, which saves reducing the
    // colours: "wall.rgb" looks for "wall.tex" first.
    if (is_rgb) converted.replace(converted.size() - 3, 3, "tex");
    try {
        if (is_rgb || platform::IsSameName(ending, "tex"))
            if (const auto file = ReadOptionalFile(converted)) return ReadTexFile(*file);
        if (is_rgb)
            if (const auto file = ReadOptionalFile(file_name)) return ReadRgbFile(*file);
    } catch (const ModelError& error) {
        std::cerr << platform::DescribeDamage(file_name, error.what()) << '\n';
    }
    return MakeWhiteTexture();
}

void FitTextureToDisplay(Texture& texture)
{
    // The sides are fitted even without a picture. Below the next line the texture must have a
    // shade table.
    FitSides(texture);
    if (texture_options.bits == 0) return;
    if (!texture.has_levels) {
        if (texture_options.make_levels) AddLevels(texture);
    } else if (!texture_options.finest_level && texture.width > 8 && texture.height > 8) {
        DropFinestLevel(texture);
    }
    // The table may be shared with other textures. Both conversions read the 5-6-5 colours and
    // leave them as they are, so converting a shared table again gives the same result.
    ShadeTable& shades = *texture.shades;
    if (texture_options.bits == 16)
        ConvertToHicolor(shades);
    else if (texture_options.inverse_colors)
        std::ranges::transform(shades.colors, shades.remap.begin(), [](std::uint16_t color) {
            return texture_options.inverse_colors[color];
        });
}
