#include "render/hardware/polygons.h"

#include <algorithm>
#include <cmath>
#include <tuple>
#include <utility>
#include <vector>

namespace {

struct {
    std::vector<platform::Vertex3D> vertices;
    std::vector<Std3DTriangle> triangles;

    bool HasRoomFor(std::size_t corners) const
    {
        const auto limits = std3D_GetBatchLimits();
        return vertices.size() + corners <= limits.vertices &&
               triangles.size() + corners <= limits.triangles;
    }
} batch;

// Near things have more of the depths than far ones. 1 / z grows evenly with the distance, or flat
// faces would bend.
float GetDeviceDepth(float nearness)
{
    constexpr float kMiddle = 2048;            // half of the depths lie before it
    constexpr float kFarthest = 8 / 65535.0f;  // before the empty sky
    const float z = std::max(kMiddle * nearness / (kMiddle * nearness + 1), kFarthest);
    return std3D_IsNearLarge() ? z : 1 - z;
}

std::uint32_t GetLitColor(float light)
{
    constexpr float kGain = 320, kLeast = 48;
    const auto grey = static_cast<std::uint32_t>(std::clamp(light * kGain + kLeast, 0.0f, 255.0f));
    return 0xff000000 | grey * 0x10101;
}

platform::Vertex3D MakeVertex(const Corner& corner, const PolygonLook& look)
{
    const auto [width, height] =
        look.texture ? std::pair(look.texture->width_part, look.texture->height_part)
                     : std::pair(1.0f, 1.0f);
    return {.x = corner.x + float(scene.viewport.left),
            .y = corner.y + float(scene.viewport.top),
            .z = GetDeviceDepth(corner.q),
            .rhw = corner.q,
            .color = look.color ? *look.color : GetLitColor(corner.light),
            .specular = 0,
            .u = corner.uq / corner.q * width,
            .v = corner.vq / corner.q * height};
}

}  // namespace

// Cuts off what lies beyond an edge of the view. A side that two faces share is cut at the same
// place in both, whichever way it runs, so that no gap opens between them.
void Polygon::Cut(float Corner::*axis, float edge, int inside)
{
    const auto distance = [=](const Corner& corner) {
        return inside * (double(corner.*axis) - edge);
    };
    if (std::ranges::all_of(Corners(), [&](const Corner& corner) { return distance(corner) >= 0; }))
        return;
    const auto before = corners_;
    const std::size_t count = std::exchange(count_, 0);
    for (std::size_t i = 0; i < count; ++i) {
        const Corner &a = before[i], &b = before[i + 1 < count ? i + 1 : 0];
        const double da = distance(a), db = distance(b);
        if (da >= 0) corners_[count_++] = a;
        if ((da >= 0) == (db >= 0)) continue;
        const auto& [in, out] = da >= 0 ? std::tie(a, b) : std::tie(b, a);
        const double part = std::max(da, db) / std::abs(da - db);
        const auto between = [part](float from, float to) {
            return static_cast<float>(from + (double(to) - from) * part);
        };
        Corner& cut = corners_[count_++];
        cut = {between(in.x, out.x), between(in.y, out.y),   between(in.light, out.light),
               between(in.q, out.q), between(in.uq, out.uq), between(in.vq, out.vq)};
        cut.*axis = edge;  // exactly, or the first column or row could stay empty
    }
}

void Polygon::CutToView()
{
    Cut(&Corner::y, 0, 1);
    Cut(&Corner::y, float(scene.viewport.height), -1);
    Cut(&Corner::x, 0, 1);
    Cut(&Corner::x, float(scene.viewport.width), -1);
}

void AddPolygon(const Polygon& polygon, const PolygonLook& look)
{
    const auto corners = polygon.Corners();
    if (!batch.HasRoomFor(corners.size())) FlushPolygons();
    const auto first = static_cast<std::uint16_t>(batch.vertices.size());
    for (const Corner& corner : corners) batch.vertices.push_back(MakeVertex(corner, look));
    for (std::uint16_t i = 2; i < corners.size(); ++i)
        batch.triangles.push_back({{first, static_cast<std::uint16_t>(first + i - 1),
                                    static_cast<std::uint16_t>(first + i)},
                                   look.render_flags,
                                   look.texture});
}

void FlushPolygons()
{
    if (batch.triangles.empty()) return;
    std3D_StartBatch();
    std3D_AddVertices(batch.vertices);
    std3D_StartTriangles();
    std3D_AddTriangles(batch.triangles);
    std3D_FlushBatch();
    batch.vertices.clear();
    batch.triangles.clear();
}
