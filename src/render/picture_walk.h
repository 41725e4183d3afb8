// Works out which texel of a turned and scaled sprite each pixel of the view shows. Places on the
// picture count in 65536ths of a texel.
#pragma once

#include <algorithm>
#include <cmath>
#include <cstdint>

#include "base/fixmath.h"
#include "render/columns.h"
#include "render/sprites.h"

constexpr int kTexelShift = 16;
constexpr std::int64_t kTexel = 1 << kTexelShift;

inline std::int64_t DivideUp(std::int64_t a, std::int64_t b)
{
    return a / b + (a % b != 0 && (a < 0) == (b < 0));
}

// Tells how the place on the picture moves from pixel to pixel of the view, along one side of the
// picture.
struct SideWalk {
    std::int64_t start, dx, dy, size;

    std::int64_t At(int x, int y) const { return start + x * dx + y * dy; }
    // Returns those of a row's columns at which the place lies on the picture.
    Columns Cut(int y, Columns columns) const
    {
        const std::int64_t at = At(0, y);
        if (dx == 0) return at >= 0 && at < size ? columns : Columns{0, 0};
        std::int64_t first = DivideUp(-at, dx), end = DivideUp(size - at, dx);
        if (dx < 0) {  // the row enters the picture at its far side
            first = DivideUp(size - 1 - at, dx);
            end = DivideUp(-1 - at, dx);
        }
        const auto hold = [&](std::int64_t x) {
            return static_cast<int>(std::clamp<std::int64_t>(x, columns.first, columns.end));
        };
        return {hold(first), hold(end)};
    }
};

struct PictureWalk {
    PictureWalk(const SpriteImage& image, const SpritePlace& place)
    {
        const double step = double(kTexel) * kNaturalScale / place.scale / 0x7fff;
        const std::int64_t cosine = std::llround(CosFloat(place.angle) * step);
        const std::int64_t sine = std::llround(SinFloat(place.angle) * step);
        across = Through(place, image.hot_x, image.width, cosine, -sine);
        down = Through(place, image.hot_y, image.height, sine, cosine);
    }

    // The middle of the hot spot's pixel lies on the place.
    static SideWalk Through(const SpritePlace& place, int hot, int size, std::int64_t dx,
                            std::int64_t dy)
    {
        return {hot * kTexel + kTexel / 2 - place.x * dx - place.y * dy, dx, dy, size * kTexel};
    }

    SideWalk across, down;
};
