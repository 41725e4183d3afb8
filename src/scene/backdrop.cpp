#include "scene/backdrop.h"

#include <array>
#include <cstdlib>
#include <span>
#include <utility>

#include "base/palette.h"
#include "player/camera.h"
#include "profile/engine_options.h"
#include "render/flight_display.h"
#include "render/pixels.h"
#include "scene/object_sprites.h"
#include "world/world.h"

namespace {

// A world axis as the camera sees it.
Vector32 SeeAxis(std::int32_t Vector32::*axis)
{
    const CameraRows& rows = camera.rows;
    return {rows.x.*axis, rows.y.*axis, rows.depth.*axis};
}

bool IsInPicture(const Vector32& way)
{
    return way.z > 0 && std::abs(way.x) <= way.z && std::abs(way.y) <= way.z;
}

// ---- Pictures, on the faces of a cube around the eye

struct CubeFace {
    std::int32_t Vector32::*outward;
    std::int32_t Vector32::*u, Vector32::*v;  // along the face
    std::int32_t Vector32::*upright;          // the axis that the pictures turn with
};
// Each stands for two opposite ones, of which only one can be seen.
constexpr CubeFace kCube[3] = {
    {&Vector32::y, &Vector32::x, &Vector32::z, &Vector32::x},
    {&Vector32::x, &Vector32::y, &Vector32::z, &Vector32::y},
    {&Vector32::z, &Vector32::y, &Vector32::x, &Vector32::x},
};

int GetGridPlace(int nibble)  // a sign and three bits
{
    return nibble & 8 ? -(nibble & 7) : nibble & 7;
}

void DrawFace(const CubeFace& face, bool opposite, std::span<const BackdropEntry> pictures)
{
    constexpr int kFaceDistance = 8;
    const Vector32 axis = SeeAxis(face.upright);
    const auto angle = static_cast<std::uint16_t>(-Atan2Fixed(axis.y, axis.x));
    const Vector32 out = SeeAxis(face.outward) * (opposite ? -kFaceDistance : kFaceDistance);
    for (const BackdropEntry& picture : pictures) {
        const Vector32 way = out + SeeAxis(face.u) * GetGridPlace(picture.position & 15) +
                             SeeAxis(face.v) * GetGridPlace(picture.position >> 4);
        if (!IsInPicture(way)) continue;
        const auto [x, y] = Project(way);
        DrawTypeSprite(picture.type, x, y, angle);
    }
}

}  // namespace

void DrawBackdropPictures()
{
    if (!engine_options.backdrop_on) return;
    std::span<const BackdropEntry> pictures = mission_tables.backdrops;
    const auto take = [&](int count) {
        const auto taken = pictures.first(static_cast<std::size_t>(count));
        pictures = pictures.subspan(taken.size());
        return taken;
    };
    for (int axis = 0; axis < 3; ++axis) {
        const auto ahead = take(mission_tables.backdrop_counts[2 * axis]);
        const auto behind = take(mission_tables.backdrop_counts[2 * axis + 1]);
        const bool opposite = camera.rows.depth.*kCube[axis].outward < 0;
        DrawFace(kCube[axis], opposite, opposite ? behind : ahead);
    }
}

// ---- Stars, on three faces of a cube; what lies behind the eye is seen on the other three

namespace {

// A star lies up to two steps off its place in the grid along each axis. The step and the cube's
// side are in the same unit.
constexpr int kHalfSide = 512, kScatterStep = 16, kScatterPlaces = 5;
constexpr int kDensestGrid = 32, kGreys = 16;

struct Star {
    std::uint8_t grey;
    std::int8_t away[3];  // from its place in the grid, so that no rows show
};
using Stars = std::array<Star, 3 * kDensestGrid * kDensestGrid>;

const Stars& GetStars()
{
    static const Stars stars = [] {
        Stars made{};
        RandomRegister random;
        for (Star& star : made) {
            star.grey = static_cast<std::uint8_t>(random.Next() % kGreys);
            for (std::int8_t& away : star.away)
                away = static_cast<std::int8_t>(
                    (random.Next() % kScatterPlaces - kScatterPlaces / 2) * kScatterStep);
        }
        return made;
    }();
    return stars;
}

// The palette counts to 63 and a 16-bit pixel to 31, but an 8-bit display brightens its palette.
template <class Pixel>
std::array<Pixel, kGreys> MakeGreys()
{
    constexpr int kDarkest = 8;
    constexpr int kGreyStep = 1 << 11 | 1 << 6 | 1 << 0;  // of all three colours in a 16-bit pixel
    std::array<Pixel, kGreys> greys;
    for (int i = 0; i < kGreys; ++i) {
        const auto part = static_cast<std::uint8_t>(kDarkest + i);
        const PaletteColor color{part, part, part};
        if constexpr (sizeof(Pixel) == 1)
            greys[i] = NearestPaletteIndex(color, game_palette, kFirstMissionColor, 256);
        else
            greys[i] = static_cast<Pixel>(part * kGreyStep);
    }
    return greys;
}

template <class Pixel>
void DrawStars()
{
    const int grid = kDensestGrid / engine_options.star_density_divisor;
    const Viewport& view = camera.viewport;
    const Pixel sky = MakePixel<Pixel>(flight_display.background_index);
    const std::array<Pixel, kGreys> greys = MakeGreys<Pixel>();
    const Vector32 axes[3] = {SeeAxis(&Vector32::x), SeeAxis(&Vector32::y), SeeAxis(&Vector32::z)};

    const auto put = [&](const Star& star, const Vector32& place) {
        Vector32 way =
            place + axes[0] * star.away[0] + axes[1] * star.away[1] + axes[2] * star.away[2];
        if (way.z < 0) way = way * -1;
        if (std::abs(way.x) >= way.z || std::abs(way.y) >= way.z) return;
        const auto [x, y] = Project(way);
        if (x < 0 || x >= view.width || y < 0 || y >= view.height) return;
        Pixel& pixel = GetTargetRow<Pixel>(view.top + y)[view.left + x];
        if (pixel == sky) pixel = greys[star.grey];
    };

    const Vector32 corner = (axes[0] + axes[1] + axes[2]) * -kHalfSide;
    const Star* star = GetStars().data();
    for (const auto& [a, b] : {std::pair(0, 1), {0, 2}, {1, 2}})
        for (int i = 0; i < grid; ++i)
            for (int j = 0; j < grid; ++j)
                put(*star++, corner + (axes[a] * i + axes[b] * j) * (2 * kHalfSide / grid));
}

}  // namespace

void DrawPointStars()
{
    WithTargetPixel([]<class Pixel>(Pixel) { DrawStars<Pixel>(); });
}
