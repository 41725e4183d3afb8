#include "model/model.h"

#include <algorithm>
#include <cctype>
#include <cmath>
#include <map>

int model_max_vertices = 0, model_max_edges = 0;

namespace {

constexpr int kDeepestNode = 64;
constexpr int kMostVisits = 1 << 17;  // a reference makes its node's whole tree count again
constexpr float kFarthest = 1 << 30;

std::string LowerCase(std::string_view text)
{
    std::string lower(text);
    for (char& letter : lower)
        letter = static_cast<char>(std::tolower(static_cast<unsigned char>(letter)));
    return lower;
}

template <class Visit>
void ForEachNode(const std::vector<std::unique_ptr<ModelNode>>& nodes, const Visit& visit)
{
    for (const auto& node : nodes) {
        visit(*node);
        ForEachNode(node->children, visit);
    }
}

// Not through references.
const ModelNode* FindFirstOfKind(const ModelNode& node, NodeKind kind)
{
    if (node.kind == kind) return &node;
    for (const auto& child : node.children)
        if (const ModelNode* found = FindFirstOfKind(*child, kind)) return found;
    return nullptr;
}

// References to references lead to the node itself; those that lead to nothing stay without one.
void ResolveReferences(Model& model)
{
    std::map<std::string, const ModelNode*> names;
    std::vector<ModelNode*> references;
    ForEachNode(model.nodes, [&](ModelNode& node) {
        if (!node.name.empty()) names.emplace(LowerCase(node.name), &node);
        if (node.kind == NodeKind::Use) references.push_back(&node);
    });
    for (ModelNode* reference : references) {
        const ModelNode* node = reference;
        for (std::size_t steps = 0; node && node->kind == NodeKind::Use; ++steps) {
            if (steps > references.size()) throw ModelError("its references run in a circle");
            const auto named = names.find(LowerCase(node->target_name));
            node = named == names.end() ? nullptr : named->second;
        }
        reference->target = node;
    }
}

void CheckPlace(const Vec3& point)
{
    for (int axis = 0; axis < 3; ++axis)
        if (!(std::abs(point[axis]) <= kFarthest)) throw ModelError("a point lies nowhere");
}

ModelBox MakeBox(std::span<const Vec3> points)
{
    ModelBox box{{kFarthest, kFarthest, kFarthest}, {-kFarthest, -kFarthest, -kFarthest}};
    for (const Vec3& point : points) box.Include(point);
    return box;
}

// Walks a component through every level and variant, as drawing may.
class ComponentWalk {
public:
    ComponentWalk(ModelComponent& component, int& visits) : component_(component), visits_(visits)
    {
    }

    void Start(const ModelNode& node)
    {
        Context context;
        Visit(node, context, 0);
    }

private:
    struct Context {
        const ModelNode* points = nullptr;
        const ModelNode* texture_points = nullptr;
        const ModelNode* normals = nullptr;
        const PivotRecord* pivot = nullptr;
        bool finest = true;
    };

    void Visit(const ModelNode& reference, Context& context, int depth)
    {
        const ModelNode& node = reference.Followed();
        if (depth > kDeepestNode) throw ModelError("its nodes are nested too deep");
        if (++visits_ > kMostVisits) throw ModelError("its references multiply without end");
        Apply(node, context);
        if (node.kind == NodeKind::LevelOfDetail || node.kind == NodeKind::CamoSwitch) {
            VisitChoices(node, context, depth);
        } else if (!node.children.empty()) {
            Context below = context;
            for (const auto& child : node.children) Visit(*child, below, depth + 1);
        }
    }

    // Only one of the children will be drawn, and what it puts into effect stays so after it.
    void VisitChoices(const ModelNode& node, const Context& context, int depth)
    {
        for (const auto& child : node.children) {
            Context chosen = context;
            if (node.kind == NodeKind::LevelOfDetail && child != node.children.front())
                chosen.finest = false;
            Visit(*child, chosen, depth + 1);
            if (chosen.points != context.points || chosen.normals != context.normals ||
                chosen.texture_points != context.texture_points)
                throw ModelError("a switch chooses between lists of points");
        }
    }

    void Apply(const ModelNode& node, Context& context)
    {
        switch (node.kind) {
            case NodeKind::Coordinate3:
                for (const Vec3& point : node.Points()) CheckPlace(point);
                context.points = &node;
                model_max_vertices =
                    std::max(model_max_vertices, static_cast<int>(node.Points().size()));
                break;
            case NodeKind::TextureCoordinate2:
                context.texture_points = &node;
                break;
            case NodeKind::Normal:
                context.normals = &node;
                break;
            case NodeKind::Pivot:
                context.pivot = &node.Pivot();
                break;
            case NodeKind::Hardpoint:
                CheckPlace(node.Hardpoint().point);
                component_.hardpoints.push_back(node.Hardpoint());
                break;
            default:
                if (node.faces) AddFaces(*node.faces, context);
        }
    }

    void AddFaces(const FaceList& faces, const Context& context)
    {
        if (faces.faces.empty()) return;
        if (!context.points) throw ModelError("it has faces without points");
        const std::span<const Vec3> points = context.points->Points();
        CheckFaces(faces, context, points.size());
        model_max_edges = std::max(model_max_edges, faces.edge_count);
        if (context.finest)
            component_.hit_surfaces.push_back({&faces, points, MakeBox(points), context.pivot});
    }

    static void CheckFaces(const FaceList& list, const Context& context, std::size_t points)
    {
        const std::size_t normals =
            context.normals ? context.normals->Points().size() : list.vertex_normals.size();
        const std::size_t texture_points =
            context.texture_points ? context.texture_points->TexturePoints().size() : 0;
        const auto inside = [](std::int32_t index, std::size_t size) {
            return static_cast<std::uint32_t>(index) < size;
        };
        for (const ModelFace& face : list.faces)
            for (int corner = 0; corner < face.Corners(); ++corner)
                if (!inside(face.vertex[corner], points) ||
                    !inside(face.edge[corner], static_cast<std::size_t>(list.edge_count)) ||
                    !inside(face.normal[corner], normals) ||
                    (texture_points && !inside(face.texture_point[corner], texture_points)))
                    throw ModelError("a face has a corner that is in no list");
    }

    ModelComponent& component_;
    int& visits_;
};

ModelComponent MakeComponent(const ModelNode& node, int& visits)
{
    ModelComponent component;
    component.node = &node;
    ComponentWalk(component, visits).Start(node);
    if (const ModelNode* points = FindFirstOfKind(node, NodeKind::Coordinate3))
        component.points = points->Points();
    if (const ModelNode* pivot = FindFirstOfKind(node, NodeKind::Pivot))
        component.pivot = &pivot->Pivot();
    component.box = MakeBox(component.points);
    if (const ModelNode* info = FindFirstOfKind(node, NodeKind::ComponentInfo)) {
        component.info = &info->Info();
        for (const Vec3& place : {component.info->size, component.info->center, component.info->min,
                                  component.info->max, component.info->group_center})
            CheckPlace(place);
        component.box = {component.info->min, component.info->max};
    }
    return component;
}

}  // namespace

void ModelBox::Include(const Vec3& point)
{
    min = {std::min(min.x, point.x), std::min(min.y, point.y), std::min(min.z, point.z)};
    max = {std::max(max.x, point.x), std::max(max.y, point.y), std::max(max.z, point.z)};
}

void FinishModel(Model& model)
{
    ResolveReferences(model);
    model.components.clear();
    model.box = MakeBox({});
    int visits = 0;
    for (const auto& node : model.nodes) {
        if (node->kind == NodeKind::Texture2) continue;
        model.components.push_back(MakeComponent(*node, visits));
        const std::span<const Vec3> points = model.components.back().points;
        if (points.size() < 2) continue;
        model.box.Include(points[points.size() - 2]);
        model.box.Include(points[points.size() - 1]);
    }
    if (model.box.min.x > model.box.max.x) model.box = {};
}

const ModelNode* FindModelNode(const Model& model, std::string_view name)
{
    const ModelNode* found = nullptr;
    ForEachNode(model.nodes, [&, lower = LowerCase(name)](const ModelNode& node) {
        if (!found && !lower.empty() && LowerCase(node.name) == lower) found = &node;
    });
    return found;
}

PartTurn::PartTurn(const PivotRecord& pivot, std::uint8_t angle)
    : center(pivot.center), matrix(AxisAngleMatrix(pivot.axis / 32768, PartAngleToRadians(angle)))
{
}
