/*
 * Turns pictures into textures of the 3-D device and remembers them. A request finds its slot by
 * picture, kind and mip level; if the slot has a handle, its entry is returned at once, otherwise
 * the colours are painted into one shared buffer and uploaded from there. The result is null when
 * nothing of the picture would show or the device does not take it, and callers then draw nothing.
 */
#include "render/hardware/textures.h"

#include <algorithm>
#include <bit>
#include <unordered_map>

#include "render/hardware/polygons.h"

namespace {

constexpr int kLargestSide = platform::kLargestTextureSide;

struct TextureSlot {
    TextureCacheEntry entry;
    bool is_empty = false;  // nothing of the picture would show
};
// Waiting polygons keep pointers to these entries. Adding slots to an unordered_map does not move
// the others, so the pointers hold until ForgetHardwareTextures.
std::unordered_map<std::uint64_t, TextureSlot> slots;
// Holds one picture at a time, so each has to be uploaded before the next is painted.
std::array<std::uint16_t, kLargestSide * kLargestSide> texels;  // on their way to the device

enum class Kind : std::uint64_t { Model, Lamps, Sprite };

TextureSlot& FindTextureSlot(std::uint32_t id, Kind kind, int level = 0)
{
    // The kind takes the two lowest bits, the level the bits above them, and the id the upper
    // half: level 3 of a lamp texture has 13 in the lower half. Models and sprites with equal ids
    // thus stay apart, but there is room for only four kinds.
    return slots[std::uint64_t{id} << 32 | std::uint64_t(level) << 2 | std::uint64_t(kind)];
}

template <class Paint>  // bool(): false when nothing would show
const TextureCacheEntry* UseTexture(TextureSlot& slot, int width, int height, bool has_key,
                                    const Paint& paint)
{
    TextureCacheEntry& entry = slot.entry;
    if (entry.handle != 0) {
        std3D_TouchTexture(entry);
        return &entry;
    }
    // An empty picture is painted once and then remembered as such, so later frames skip the work.
    if (!slot.is_empty) slot.is_empty = !paint();
    if (slot.is_empty) return nullptr;
    const TextureImage image{width, height, std::span(texels).first(std::size_t(width * height))};
    if (std3D_AddToTextureCache(image, entry, has_key)) return &entry;
    // Once the waiting polygons are drawn, the device may drop their textures.
    FlushPolygons();
    // The flush leaves the painted texels alone, so the second try needs no repainting.
    return std3D_AddToTextureCache(image, entry, has_key) ? &entry : nullptr;
}

// A level that is too large for the device loses texels.
template <class FindColors>
const TextureCacheEntry* UseLevel(TextureSlot& slot, const MipLevel& level, bool has_key,
                                  const FindColors& find_colors)
{
    const int width = std::min(level.width, kLargestSide);
    const int height = std::min(level.height, kLargestSide);
    return UseTexture(slot, width, height, has_key, [&] {
        const auto& colors = find_colors();
        // Without a key there are no gaps, and the picture always shows; with one, a single texel
        // that is not a gap is enough.
        bool shows = !has_key;
        std::uint16_t* texel = texels.data();
        for (int y = 0; y < height; ++y)
            for (int x = 0; x < width; ++x) {
                // The division before the multiplication by level.width yields a whole row. If 512
                // by 512 shrinks to 256 by 256, x = 3 and y = 1 read texel 2 * 512 + 6. At equal
                // sizes each texel is read from its own place.
                const int from = y * level.height / height * level.width + x * level.width / width;
                *texel = colors[level.texels[from]];
                shows |= *texel++ != kNoTexel;
            }
        return shows;
    });
}

// Keeps a texel that shows from having the colour that marks a gap.
std::uint16_t MakeOpaque(std::uint16_t color)
{
    return color == kNoTexel ? 0 : color;
}

int FindDifference(std::uint16_t a, std::uint16_t b)
{
    // The sum of squares, in steps of 5 bits: green gives up its lowest bit so that all three
    // parts weigh the same. Black and white differ by 3 * 31 * 31 = 2883.
    const int red = (a >> 11) - (b >> 11), blue = (a & 31) - (b & 31);
    const int green = (a >> 6 & 31) - (b >> 6 & 31);
    return red * red + green * green + blue * blue;
}

// Returns the colours that shine by themselves, and kNoTexel for the others.
std::array<std::uint16_t, 256> FindLampColors(const ShadeTable& shades)
{
    constexpr int kBlack = 32, kAlike = 16, kComparedShades = 7, kShownShade = 10;
    std::array<std::uint16_t, 256> colors;
    for (std::size_t i = 0; i < colors.size(); ++i) {
        const std::uint16_t darkest = shades.colors[i];
        bool shines = FindDifference(darkest, 0) >= kBlack;
        // A colour shines if shade 0 is clearly not black and shades 1 to 6 stay close to it. One
        // part may differ by 4 steps, which makes 16, but not by 5, which makes 25.
        for (std::size_t shade = 1; shade < kComparedShades; ++shade)
            shines &= FindDifference(darkest, shades.colors[shade * 256 + i]) <= kAlike;
        colors[i] = shines ? MakeOpaque(shades.hicolor[kShownShade * 256 + i]) : kNoTexel;
    }
    return colors;
}

}  // namespace

const TextureCacheEntry* UseModelTexture(const Texture& texture, const MipLevel& level)
{
    // One fixed shade is painted, since the light comes later from the polygon's corners. There is
    // no key, so even a colour equal to kNoTexel is drawn.
    return UseLevel(FindTextureSlot(texture.id, Kind::Model, level.number), level, false, [&] {
        return std::span(texture.shades->hicolor).subspan(kPaintedShade * 256);
    });
}

const TextureCacheEntry* UseLampTexture(const Texture& texture, const MipLevel& level)
{
    return UseLevel(FindTextureSlot(texture.id, Kind::Lamps, level.number), level, true,
                    [&] { return FindLampColors(*texture.shades); });
}

int FindTextureSide(int picture_side)
{
    // The next power of two, from 2 up to the device's limit: 20 gives 32 and 1 gives 2.
    // FindOnView divides by the same side, so both must keep using this function.
    return std::clamp(static_cast<int>(std::bit_ceil(unsigned(picture_side))), 2, kLargestSide);
}

const TextureCacheEntry* UseSpriteTexture(const SpriteImage& image)
{
    const int width = FindTextureSide(image.width), height = FindTextureSide(image.height);
    return UseTexture(FindTextureSlot(image.id, Kind::Sprite), width, height, true, [&] {
        // The texture may be larger than the picture, and what lies to the right of it and below
        // must be a gap.
        std::ranges::fill(texels, kNoTexel);
        // Texel 0 is a gap; any other value n takes colour n - 1.
        for (int y = 0; y < std::min(image.height, height); ++y)
            for (int x = 0; x < std::min(image.width, width); ++x)
                if (const std::uint16_t texel = image.texels[std::size_t(y * image.width + x)])
                    texels[std::size_t(y * width + x)] = MakeOpaque(image.colors[texel - 1u]);
        return true;
    });
}

void ForgetHardwareTextures()
{
    // No polygon that uses these entries may still be waiting. Each picture is painted and
    // uploaded again at its next use.
    slots.clear();
}
