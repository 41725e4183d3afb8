#include "render/hardware/hardware.h"

#include <algorithm>
#include <array>
#include <iostream>

#include "base/palette.h"
#include "profile/engine_options.h"
#include "render/hardware/polygons.h"
#include "render/hardware/textures.h"
#include "render/picture_walk.h"
#include "render/span/covered_runs.h"

namespace {

using namespace render_flag;
constexpr std::uint32_t kUsual = kPerspective | kSubpixel;
constexpr std::uint32_t kFace = kUsual | kDepthTest | kDepthWrite | kColored;
constexpr std::uint32_t kSprite = kUsual | kDepthTest;
constexpr std::uint32_t kFlat = kDepthTest | kColored;

std::uint32_t GetOptionFlags()
{
    return (engine_options.bilinear_on ? kFilterLarge | kFilterSmall : 0) |
           (engine_options.dither_on ? kDither : 0);
}

// Along one side of a texture, in repeats of it: at the start of the view, and from pixel to pixel.
struct Repeats {
    float start, dx, dy;
};
Repeats MakeRepeats(const SideWalk& walk, int texture_side)
{
    const double one = 1 / double(kTexel * texture_side);
    return {float(double(walk.start) * one), float(double(walk.dx) * one),
            float(double(walk.dy) * one)};
}

Corner FindOnView(const PictureWalk& walk, int column, int row)
{
    const auto& [across, down] = walk;
    const auto u = double(column * kTexel - across.start), v = double(row * kTexel - down.start);
    const double area = double(across.dx) * double(down.dy) - double(across.dy) * double(down.dx);
    return {float((u * double(down.dy) - v * double(across.dy)) / area),
            float((v * double(across.dx) - u * double(down.dx)) / area), 0};
}

FacePlanes MakeFlatPlanes(int depth, const Repeats& u = {}, const Repeats& v = {})
{
    const float q = 1 / static_cast<float>(std::max(depth, 1));
    return {Values{u.dx, v.dx, 0} * q, Values{u.dy, v.dy, 0} * q, Values{u.start, v.start, 1} * q};
}

// What the panel leaves open is endlessly deep, and what it covers hides everything.
void WriteCockpitMaskToZ(const SceneView& view)
{
    const Viewport& place = view.viewport;
    std3D_ClearZBuffer(place.left, place.top, place.width, place.height);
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
    const DeviceCaps& caps = std3D_GetDeviceCaps(device);
    if (!caps.z_buffer || !caps.perspective || !caps.hardware) {
        std::cerr << "Dravolis: Essential Hardware Feature NOT Supported: Z:" << caps.z_buffer
                  << " Tex:" << caps.perspective << " HW:" << caps.hardware << '\n';
        return false;
    }
    return std3D_Open(device, {reinterpret_cast<std::uint16_t*>(target.base), target.width,
                               target.height, target.pitch});
}

void StopHardware3D()
{
    FlushPolygons();
    std3D_Close();
    ForgetHardwareTextures();
}

void BeginHardwareFrame(const SceneView& view)
{
    FlushPolygons();
    WriteCockpitMaskToZ(view);
}

void EndHardwareFrame()
{
    FlushPolygons();
}

void DrawFaceHardware(const SceneFace& face, const Texture& texture, bool glows,
                      std::span<const Corner> corners)
{
    constexpr std::uint32_t kWhite = 0xffffffff;
    const Polygon polygon(corners);
    if (polygon.IsEmpty()) return;
    const std::uint32_t flags = kFace | GetOptionFlags();
    const MipLevel level = ChooseMipLevel(texture, face.texel_density);
    // What shines by itself is drawn first: at the same depth, the rest leaves it as it is.
    if (engine_options.lamps_on && !glows)
        if (const TextureCacheEntry* lamps = AddAlphaTexture(texture, level))
            AddPolygon(polygon, face.planes, {flags, lamps, kWhite});
    if (const TextureCacheEntry* picture = AddPlainTexture(texture, level))
        AddPolygon(polygon, face.planes, {flags, picture});
}

void DrawSpriteQuadHardware(const SpriteImage& image, const SpritePlace& place)
{
    const int width = std::min(image.width, platform::kLargestTextureSide);
    const int height = std::min(image.height, platform::kLargestTextureSide);
    const PictureWalk walk(image, place);
    const Polygon polygon(std::array{FindOnView(walk, 0, 0), FindOnView(walk, width, 0),
                                     FindOnView(walk, width, height), FindOnView(walk, 0, height)});
    const TextureCacheEntry* texture = polygon.IsEmpty() ? nullptr : AddRleTexture(image);
    if (!texture) return;
    const std::uint32_t blend = place.opacity < 255 ? kBlend : 0;
    AddPolygon(polygon,
               MakeFlatPlanes(place.depth, MakeRepeats(walk.across, FindTextureSide(image.width)),
                              MakeRepeats(walk.down, FindTextureSide(image.height))),
               {kSprite | blend | GetOptionFlags(), texture, place.opacity << 24 | 0xffffffu});
}

void DrawBracketHardware(const PixelWindow& rectangle, int color, int depth)
{
    const auto corner = [](int x, int y) { return Corner{float(x), float(y), 0}; };
    const auto [left, top, right, bottom] = rectangle;
    const Polygon polygon(std::array{corner(left, top), corner(right, top), corner(right, bottom),
                                     corner(left, bottom)});
    const std::uint32_t pixel = hicolor_table[std::size_t(color)];
    const std::uint32_t shown =
        0xff000000 | (pixel & 0xf800) << 8 | (pixel & 0x7e0) << 5 | (pixel & 0x1f) << 3;
    AddPolygon(polygon, MakeFlatPlanes(depth), {kFlat, nullptr, shown});
}
