/*
 * Checks a tree of nodes and derives from it the rest of a model: components with their boxes,
 * hardpoints and surfaces for hits. FinishModel leads: it has references resolved, walks the tree
 * so that AddNode meets each node with the lists in effect there, and then lets FinishComponent
 * look up the points, pivot and info of each component. The results point into the nodes, so it
 * must run again after nodes are replaced.
 */
#include "model/model.h"

#include <algorithm>
#include <cmath>

#include "model/node_walk.h"

int model_max_vertices = 0;

namespace {

// A float holds this power of two exactly. No point that passed CheckPlace lies beyond it, so
// FindBox can start from it.
constexpr float kFarthest = 1 << 30;
constexpr int kComponentTypes = 32, kHardpointTypes = 32;  // inventor.cpp has their names

// Searches the node and all below it, but follows no references.
const ModelNode* FindFirstOfKind(const ModelNode& node, NodeKind kind)
{
    if (node.kind == kind) return &node;
    for (const auto& child : node.children)
        if (const ModelNode* found = FindFirstOfKind(*child, kind)) return found;
    return nullptr;
}

void CheckPlace(const Vec3& point)
{
    // The comparison is negated so that NaN, which fails it, is refused too.
    for (int axis = 0; axis < 3; ++axis)
        if (!(std::abs(point[axis]) <= kFarthest)) throw ModelError("a point lies nowhere");
}

void CheckType(std::int32_t type, int types)
{
    if (type < 0 || type >= types) throw ModelError("it has parts of an unknown type");
}

void CheckFaces(const FaceList& list, const NodeContext& context)
{
    const std::size_t points = context.points.node ? context.points.shortest : 0;
    // Faces use the normals of their own list where no Normal node is in effect.
    const bool may_use_own = context.normals.may_be_missing && !list.vertex_normals.empty();
    // Where a Normal node may or may not be in effect, an index must fit both that list and the
    // faces' own: with 20 and 12 normals, index 12 is already refused.
    std::size_t normals = context.normals.node || may_use_own ? context.normals.shortest : 0;
    if (may_use_own) normals = std::min(normals, list.vertex_normals.size());
    // As an unsigned number -1 is 4294967295, so one comparison refuses negative indexes as well.
    const auto is_inside = [](std::int32_t index, std::size_t size) {
        return static_cast<std::uint32_t>(index) < size;
    };
    // A face has at most 4 edges, so 2 faces allow 8. A negative count turns into a huge one and
    // fails here.
    if (static_cast<std::size_t>(list.edge_count) > 4 * list.faces.size())
        throw ModelError("its faces have too many edges");
    for (const ModelFace& face : list.faces)
        for (int corner = 0; corner < face.Corners(); ++corner)
            if (!is_inside(face.vertex[corner], points) ||
                !is_inside(face.edge[corner], static_cast<std::size_t>(list.edge_count)) ||
                !is_inside(face.normal[corner], normals) ||
                (context.texture_points.node &&
                 !is_inside(face.texture_point[corner], context.texture_points.shortest)))
                throw ModelError("a face has a corner that is in no list");
}

// Notes what the component has at this node.
void AddNode(const ModelNode& node, const NodeContext& context, ModelComponent& component)
{
    if (node.kind == NodeKind::Coordinate3) {
        for (const Vec3& point : node.Points()) CheckPlace(point);
        model_max_vertices = std::max(model_max_vertices, static_cast<int>(node.Points().size()));
    } else if (node.kind == NodeKind::Hardpoint) {
        CheckPlace(node.Hardpoint().point);
        CheckType(node.Hardpoint().type, kHardpointTypes);
        component.hardpoints.push_back(node.Hardpoint());
    } else if (node.kind == NodeKind::Pivot) {
        CheckPlace(node.Pivot().center);
        CheckPlace(node.Pivot().axis);
    } else if (Texture* texture = node.GetTexture()) {
        texture->has_lamps = !node.name.starts_with('_');  // so a texture says that it has none
    } else if (const FaceList* faces = node.Faces(); faces && !faces->faces.empty()) {
        CheckFaces(*faces, context);
        if (context.is_finest)
            component.hit_surfaces.push_back(
                {faces, context.Points(), FindBox(context.Points()), context.pivot});
    }
}

// Needs component.node. As the search follows no references, a component that only refers to its
// points gets none here, and its box stays inside out unless it has info.
void FinishComponent(ModelComponent& component)
{
    if (const ModelNode* points = FindFirstOfKind(*component.node, NodeKind::Coordinate3))
        component.points = points->Points();
    if (const ModelNode* pivot = FindFirstOfKind(*component.node, NodeKind::Pivot))
        component.pivot = &pivot->Pivot();
    component.box = FindBox(component.points);
    if (const ModelNode* info = FindFirstOfKind(*component.node, NodeKind::ComponentInfo)) {
        component.info = &info->Info();
        const auto& [type, flags, size, center, min, max, group, group_center] = info->Info();
        for (const Vec3& place : {size, center, min, max, group_center}) CheckPlace(place);
        CheckType(type, kComponentTypes);
        component.box = {min, max};
    }
}

}  // namespace

void ModelBox::Include(const Vec3& point)
{
    min = {std::min(min.x, point.x), std::min(min.y, point.y), std::min(min.z, point.z)};
    max = {std::max(max.x, point.x), std::max(max.y, point.y), std::max(max.z, point.z)};
}

std::unique_ptr<ModelNode> MakeNode(NodeKind kind, NodeData data)
{
    auto node = std::make_unique<ModelNode>();
    node->kind = kind;
    node->data = std::move(data);
    return node;
}

ModelBox FindBox(std::span<const Vec3> points)
{
    ModelBox box{{kFarthest, kFarthest, kFarthest}, {-kFarthest, -kFarthest, -kFarthest}};
    for (const Vec3& point : points) box.Include(point);
    return box;
}

bool EndsInBoxCorners(std::span<const Vec3> points)
{
    if (points.size() < 2) return false;
    const ModelBox box = FindBox(points);
    return points[points.size() - 2] == box.min && points.back() == box.max;
}

void AppendBoxCorners(std::vector<Vec3>& points)
{
    // The corners never widen the box, so a second call adds nothing. The points (0, 5, 0) and (2,
    // 1, 0) are followed by (0, 1, 0) and (2, 5, 0).
    if (points.empty() || EndsInBoxCorners(points)) return;
    const ModelBox box = FindBox(points);
    points.insert(points.end(), {box.min, box.max});
}

void FinishModel(Model& model)
{
    ResolveReferences(model);
    // One for each top-level node, textures too, because context.top counts them all; textures are
    // dropped below.
    std::vector<ModelComponent> components(model.nodes.size());
    WalkNodes(model, [&](const ModelNode& node, const NodeContext& context) {
        AddNode(node, context, components[context.top]);
    });
    model.components.clear();
    model.box = FindBox({});
    for (std::size_t i = 0; i < components.size(); ++i) {
        if (model.nodes[i]->kind == NodeKind::Texture2) continue;
        ModelComponent& component = model.components.emplace_back(std::move(components[i]));
        component.node = model.nodes[i].get();
        FinishComponent(component);
        if (component.points.size() < 2) continue;
        for (const Vec3& corner : component.points.last(2)) model.box.Include(corner);
    }
    // Still inside out: no component had two points to include.
    if (model.box.min.x > model.box.max.x) model.box = {};
}

// The axis is stored with 32768 for 1, so 16384 becomes 0.5.
PartTurn::PartTurn(const PivotRecord& pivot, std::uint8_t angle)
    : center(pivot.center), matrix(AxisAngleMatrix(pivot.axis / 32768, PartAngleToRadians(angle)))
{
}
