#include "render/model_shadow.h"

#include <algorithm>

#include "render/placement.h"

namespace {

constexpr float kOnFace = 40;

bool model_shadow_test = false;

// Tells whether the point lies on the same side of all edges of the face.
bool IsInside(const Vec3& point, std::span<const Vec3> corners, const Vec3& normal)
{
    // Leaves out the axis on which the normal is greatest. The signs count on purpose, so that is
    // not always the axis on which it is longest.
    const bool drop_z = normal.z > normal.x && normal.z > normal.y;
    const bool drop_y = !drop_z && normal.y > normal.x && normal.y > normal.z;
    const int a = drop_z || drop_y ? 0 : 1, b = drop_z ? 1 : 2;
    const auto is_left = [&](std::size_t i) {
        const Vec3 edge = corners[(i + 1) % corners.size()] - corners[i], to = point - corners[i];
        return edge[a] * to[b] - edge[b] * to[a] >= 0;
    };
    for (std::size_t i = 1; i < corners.size(); ++i)
        if (is_left(i) != is_left(0)) return false;
    return true;
}

bool DoesFaceBlock(std::span<const Vec3> corners, const Vec3& normal, const Vec3& start,
                   const Vec3& end)
{
    if (FindBox(corners).IsMissedBy(start, end)) return false;
    const float before = Dot3(start - corners[0], normal), after = Dot3(end - corners[0], normal);
    if (!(before <= -kOnFace && after > 0) && !(before >= kOnFace && after < 0)) return false;
    return IsInside(start + (end - start) * (before / (before - after)), corners, normal);
}

struct Context {
    Placement place;  // for the model itself
    std::span<const Vec3> points;
};

bool DoesNodeBlock(const ModelNode& reference, Context& context, const Vec3& start, const Vec3& end)
{
    const ModelNode& node = reference.Followed();
    if (node.kind == NodeKind::Coordinate3) context.points = node.Points();
    context.place.Enter(node);
    if (const FaceList* list = node.Faces())
        for (std::size_t i = 0; i < list->faces.size(); ++i) {
            const ModelFace& face = list->faces[i];
            std::array<Vec3, 4> corners;
            const auto count = static_cast<std::size_t>(face.Corners());
            // All children of a choice are tested, so the points may be those of another child.
            if (std::size_t(std::ranges::max(face.vertex)) >= context.points.size()) continue;
            for (std::size_t corner = 0; corner < count; ++corner)
                corners[corner] = context.place.ToCamera(
                    context.points[static_cast<std::size_t>(face.vertex[corner])]);
            const Vec3 normal = RotateVec3(list->normals[i], context.place.normal_turn);
            if (DoesFaceBlock(std::span(corners).first(count), normal, start, end)) return true;
        }
    Context below = context;
    for (const auto& child : node.children)
        if (DoesNodeBlock(*child, below, start, end)) return true;
    return false;
}

}  // namespace

void ToggleModelShadowTest()
{
    model_shadow_test = !model_shadow_test;
}

bool GetModelShadowTest()
{
    return model_shadow_test;
}

bool IsSegmentBlockedByModel(const Model& model, const Vec3& start, const Vec3& end)
{
    Context context;
    for (const auto& node : model.nodes)
        if (DoesNodeBlock(*node, context, start, end)) return true;
    return false;
}
