/*
 * Draws a scene as polygons on a 3-D device. StartHardware3D opens the device on a target; each
 * frame then starts with BeginHardwareFrame, which puts the cockpit's mask into the depth buffer,
 * goes on with faces, sprites and brackets, and finishes with EndHardwareFrame. The drawing
 * functions cut their polygons to the view and add them to a shared batch, so pixels may appear
 * only when that batch is flushed.
 */
#include "render/hardware/hardware.h"

#include <algorithm>
#include <array>
#include <iostream>

#include "base/palette.h"
#include "profile/engine_options.h"
#include "render/covered_runs.h"
#include "render/hardware/polygons.h"
#include "render/hardware/textures.h"
#include "render/picture_walk.h"

namespace {

using namespace render_flag;
constexpr std::uint32_t kUsual = kPerspective | kDither | kSubpixel;
// Only faces write their depth. Sprites and flat rectangles are hidden by nearer faces but hide
// nothing by depth themselves, so among them the order of drawing counts.
constexpr std::uint32_t kFace = kUsual | kDepthTest | kDepthWrite | kColored;
constexpr std::uint32_t kSprite = kUsual | kDepthTest;
constexpr std::uint32_t kFlat = kDepthTest | kColored;

std::uint32_t GetFilterFlags(bool may_filter)
{
    return may_filter && engine_options.bilinear_on ? kFilterLarge | kFilterSmall : 0;
}

float ToNearness(int depth)
{
    // Depths below 1 count as 1, which keeps the result between 0 and 1: a depth of 4 gives 0.25.
    return 1 / static_cast<float>(std::max(depth, 1));
}

// Returns where in the view a corner between the texels of a sprite lies.
Corner FindOnView(const SpriteImage& image, const PictureWalk& walk, float q, int column, int row)
{
    // The walk tells which texel belongs to a pixel; this solves its two equations the other way
    // round, for the pixel of a given texel corner. If a step of one pixel is half a texel, column
    // 8 lies 16 pixels from the start. The texture's coordinates are parts of its full side, so
    // column 20 of a picture 20 wide in a texture of 32 is at 0.625; they are multiplied by q,
    // which MakeVertex divides out again.
    const auto& [across, down] = walk;
    const auto u = double(column * kTexel - across.start), v = double(row * kTexel - down.start);
    const double area = double(across.dx) * double(down.dy) - double(across.dy) * double(down.dx);
    return {.x = float((u * double(down.dy) - v * double(across.dy)) / area),
            .y = float((v * double(across.dx) - u * double(down.dx)) / area),
            .light = 0,
            .q = q,
            .uq = q * float(column) / float(FindTextureSide(image.width)),
            .vq = q * float(row) / float(FindTextureSide(image.height))};
}

// What the panel leaves open is endlessly deep, and what it covers hides everything.
void WriteCockpitMaskToZ(const SceneView& view)
{
    const Viewport& place = view.viewport;
    std3D_ClearZBuffer(place.left, place.top, place.width, place.height);
    // Which end of the range is near depends on the device. The whole view is cleared first, so
    // the mask of an earlier frame leaves nothing behind.
    const std::uint16_t nearest = std3D_IsNearLarge() ? 0xffff : 0;
    ForEachCoveredRun(view, [&](int row, int first, int end) {
        const auto depths = std3D_GetZRow(place.top + row).subspan(std::size_t(place.left));
        std::fill(depths.begin() + first, depths.begin() + end, nearest);
    });
}

}  // namespace

bool StartHardware3D(const DrawTarget& target)
{
    StopHardware3D();
    if (!std3D_Startup()) return false;
    const int device = std3D_FindDevice({.hardware = true,
                                         .perspective = true,
                                         .z_buffer = true,
                                         .color_models = platform::color_model::kRgb});
    // The search states wishes, so what the found device can really do is checked before it is
    // opened.
    const DeviceCaps& caps = std3D_GetDeviceCaps(device);
    if (!caps.z_buffer || !caps.perspective || !caps.hardware) {
        std::cerr << "Dravolis: Essential Hardware Feature NOT Supported: Z:" << caps.z_buffer
                  << " Tex:" << caps.perspective << " HW:" << caps.hardware << '\n';
        return false;
    }
    // The target's memory is taken as 16-bit pixels, so it must have 2 bytes per pixel, and it
    // must last until StopHardware3D.
    return std3D_Open(device, {reinterpret_cast<std::uint16_t*>(target.base), target.width,
                               target.height, target.pitch});
}

void StopHardware3D()
{
    // Waiting triangles point to texture entries, which ForgetHardwareTextures destroys; they have
    // to be drawn before that, while the device is still open.
    FlushPolygons();
    std3D_Close();
    ForgetHardwareTextures();
}

void BeginHardwareFrame(const SceneView& view)
{
    // Polygons left from before must be tested against the old depths, not against the new mask.
    FlushPolygons();
    WriteCockpitMaskToZ(view);
}

void EndHardwareFrame()
{
    FlushPolygons();
}

void DrawFaceHardware(const ScenePart& part, float texel_density, std::span<const Corner> corners)
{
    constexpr std::uint32_t kWhite = 0xffffffff;
    const Polygon polygon(corners);
    if (polygon.IsEmpty()) return;
    const SceneObject& object = scene.objects[part.object];
    const Texture& texture = *part.texture;
    const std::uint32_t flags = kFace | GetFilterFlags(object.filters);
    const MipLevel level = ChooseMipLevel(texture, texel_density);  // even with mipmaps off
    // What shines by itself is drawn first: at the same depth, the rest leaves it as it is.
    if (engine_options.lamps_on && texture.has_lamps && !object.glows)
        if (const TextureCacheEntry* lamps = UseLampTexture(texture, level))
            AddPolygon(polygon, {flags, lamps, kWhite});
    // Without a colour of its own the polygon is lit by its corners, unlike the lamps, which are
    // drawn in full white. If there is no texture for it, this layer is left out.
    if (const TextureCacheEntry* picture = UseModelTexture(texture, level))
        AddPolygon(polygon, {flags, picture});
}

void DrawSpriteQuadHardware(const SpriteImage& image, const SpritePlace& place)
{
    // A picture larger than the device allows loses its right and lower part rather than being
    // scaled; UseSpriteTexture copies just the same part.
    const int width = std::min(image.width, platform::kLargestTextureSide);
    const int height = std::min(image.height, platform::kLargestTextureSide);
    const PictureWalk walk(image, place);
    const auto corner = [&](int column, int row) {
        return FindOnView(image, walk, ToNearness(place.depth), column, row);
    };
    const Polygon polygon(
        std::array{corner(0, 0), corner(width, 0), corner(width, height), corner(0, height)});
    // A sprite wholly outside the view does not cost an upload.
    const TextureCacheEntry* texture = polygon.IsEmpty() ? nullptr : UseSpriteTexture(image);
    if (!texture) return;
    // The opacity becomes the top byte of the colour: 128 gives 0x80ffffff.
    const std::uint32_t blend = place.opacity < 255 ? kBlend : 0;
    AddPolygon(polygon,
               {kSprite | blend | GetFilterFlags(true), texture, place.opacity << 24 | 0xffffffu});
}

void DrawBracketHardware(const PixelWindow& rectangle, int color, int depth)
{
    const auto corner = [q = ToNearness(depth)](int x, int y) {
        return Corner{float(x), float(y), 0, q, 0, 0};
    };
    const auto [left, top, right, bottom] = rectangle;
    const Polygon polygon(std::array{corner(left, top), corner(right, top), corner(right, bottom),
                                     corner(left, bottom)});
    // Moves each part of the 5-6-5 colour to the top of its own byte, with full opacity: 0xf800
    // becomes 0xfff80000.
    const std::uint32_t pixel = hicolor_table[std::size_t(color)];
    const std::uint32_t shown =
        0xff000000 | (pixel & 0xf800) << 8 | (pixel & 0x7e0) << 5 | (pixel & 0x1f) << 3;
    AddPolygon(polygon, {kFlat, nullptr, shown});
}
