// Polygons on their way to the 3-D device: cut to the view, and gathered into batches.
#pragma once

#include <algorithm>
#include <array>
#include <cstdint>
#include <optional>
#include <span>

#include "render/scene_frame.h"
#include "render/std3d/std3d.h"

class Polygon {
public:
    explicit Polygon(std::span<const Corner> corners)  // Keeps only what lies in the view.
    {
        std::ranges::copy(corners, corners_.begin());
        count_ = corners.size();
        CutToView();
    }
    std::span<const Corner> Corners() const { return std::span(corners_).first(count_); }
    bool IsEmpty() const { return count_ < 3; }

private:
    // Inside is 1 when larger values than the edge lie in the view, and -1 when smaller ones do.
    void Cut(float Corner::*axis, float edge, int inside);
    void CutToView();

    // Each of the view's four sides can add half as many corners as a twisted face has.
    static constexpr std::size_t kMostCut = kMostCorners * 3 / 2 * 3 / 2 * 3 / 2 * 3 / 2;
    std::array<Corner, kMostCut> corners_;
    std::size_t count_ = 0;
};

struct PolygonLook {
    std::uint32_t render_flags;
    const TextureCacheEntry* texture = nullptr;
    std::optional<std::uint32_t> color = {};  // with its opacity; none: grey, by the corners' light
};
void AddPolygon(const Polygon& polygon, const PolygonLook& look);
void FlushPolygons();
