// Draws a model: walks its nodes, and hands over every list of faces with what is in effect at it.
#include <algorithm>

#include "profile/engine_options.h"
#include "render/model_shadow.h"
#include "render/scene_faces.h"

namespace {

// What is in effect at one place of the walk. Siblings share one context, and their children get a
// copy, so what is set below is dropped on the way back up. The pointers own nothing; null means
// that no such node has come yet.
struct PartContext {
    Placement place;
    const ModelNode* points = nullptr;
    const ModelNode* texture_points = nullptr;
    const ModelNode* normals = nullptr;
    const Texture* texture = nullptr;
};

// One walk serves all parts of a model that are drawn together. The top context and the last
// texture stay from one call of Draw to the next, so a texture node at the top also holds for the
// parts after it. The walk keeps a reference to the model, which must outlive it.
class ModelWalk {
public:
    ModelWalk(const ModelInView& model, std::size_t object) : model_(model), object_(object)
    {
        top_.place = {Transpose(model.to_camera), model.origin};
    }

    // The angle turns the part about its pivot.
    void Draw(const ModelNode& part, std::uint8_t angle = 0)
    {
        angle_ = angle;
        WalkModelNode(part, top_);
    }

private:
    void WalkModelNode(const ModelNode& reference, PartContext& context);
    void PutIntoEffect(const ModelNode& node, PartContext& context);
    void AddFaces(const FaceList& faces, const PartContext& context) const;
    const ModelNode* ChooseChild(const ModelNode& node) const;
    const ModelNode* ChooseDetailLevel(const ModelNode& node) const;

    const ModelInView& model_;
    std::size_t object_;
    PartContext top_;
    std::uint8_t angle_ = 0;
    const Texture* last_texture_ = scene.white.get();  // for parts that name none
};

void ModelWalk::PutIntoEffect(const ModelNode& node, PartContext& context)
{
    switch (node.kind) {
        case NodeKind::Coordinate3:
            context.points = &node;
            return;
        case NodeKind::TextureCoordinate2:
            context.texture_points = &node;
            return;
        case NodeKind::Normal:
            context.normals = &node;
            return;
        case NodeKind::Texture2:
            // The last texture is kept apart from the context, so it survives when the context is
            // dropped. A later part under another parent that names no texture takes it from
            // there.
            context.texture = last_texture_ = node.GetTexture();
            return;
        case NodeKind::Pivot:
            // The angle holds for the whole part, so every pivot on the way turns by it.
            if (angle_ != 0) context.place.Turn(PartTurn(node.Pivot(), angle_));
            return;
        default:
            context.place.Enter(node);
    }
}

// Normals from a node in effect take precedence over those of the list itself. Faces without
// texture points are still added, with an empty span.
void ModelWalk::AddFaces(const FaceList& faces, const PartContext& context) const
{
    const auto normals =
        context.normals ? context.normals->Points() : std::span(faces.vertex_normals);
    // A choice before the faces may have left them without a list.
    if (!context.points || normals.empty() || faces.faces.empty()) return;
    AddPartToScene({context.place, context.points->Points(), normals,
                    context.texture_points ? context.texture_points->TexturePoints()
                                           : std::span<const TexturePoint>(),
                    &faces, context.texture ? context.texture : last_texture_, object_});
}

// A detail above 0 fixes the level: 1 is the first child. Otherwise the first threshold not above
// 1 / depth decides. With thresholds .01 and .001, depth 500 gives .002 and so the second child;
// depth 2000 gives .0005, which passes both and asks for a third. If there is no such child, the
// result is null and nothing is drawn. A depth of zero or less takes the first child.
const ModelNode* ModelWalk::ChooseDetailLevel(const ModelNode& node) const
{
    std::size_t level = 0;
    const float depth = model_.origin.z * engine_options.lod_scale;
    if (model_.detail > 0) {
        level = std::size_t(model_.detail - 1);
    } else if (depth > 0) {
        const std::span<const float> thresholds = node.Thresholds();
        const auto first =
            std::ranges::find_if(thresholds, [&](float t) { return t <= 1 / depth; });
        level = std::size_t(first - thresholds.begin());
    }
    return level < node.children.size() ? node.children[level].get() : nullptr;
}

const ModelNode* ModelWalk::ChooseChild(const ModelNode& node) const
{
    if (node.kind == NodeKind::LevelOfDetail) return ChooseDetailLevel(node);
    // Markings beyond the last child take the last one. There must be a child, or the subtraction
    // would wrap; WalkModelNode leaves earlier if there is none.
    return node.children[std::min<std::size_t>(model_.markings, node.children.size() - 1)].get();
}

// What a node puts into effect also holds for the nodes that follow it under the same parent.
void ModelWalk::WalkModelNode(const ModelNode& reference, PartContext& context)
{
    const ModelNode& node = reference.Followed();
    // This comes before the node's own faces, which must already be drawn with what it sets.
    PutIntoEffect(node, context);
    if (const FaceList* faces = node.Faces()) AddFaces(*faces, context);
    if (node.children.empty()) return;
    if (IsChoice(node.kind)) {
        // The chosen child gets this context itself and not a copy, so what it sets also holds for
        // the nodes after the choice.
        if (const ModelNode* child = ChooseChild(node)) WalkModelNode(*child, context);
        return;
    }
    PartContext below = context;
    for (const auto& child : node.children) WalkModelNode(*child, below);
}

// Adds the object, and turns its lights from the model's axes into the camera's.
std::size_t AddObject(const ModelInView& model)
{
    const Placement place(Transpose(model.to_camera), model.origin);
    SceneObject& object = scene.objects.emplace_back();
    object.glows = model.glows;
    object.filters = model.filters;
    object.lights.shadow = GetModelShadowTest() ? model.model : nullptr;
    // The sun is a direction, so it is turned but not moved.
    object.lights.sun = RotateVec3(model.sun, place.turn);
    for (const SceneLight& light : model.lights) {
        // Further lights are dropped; the first ones in the model's list are kept.
        if (object.lights.count == kMostLights) break;
        object.lights.lights[object.lights.count++] = {place.ToCamera(light.position),
                                                       light.intensity};
    }
    return scene.objects.size() - 1;
}

}  // namespace

void DrawModel(const ModelInView& model)
{
    ModelWalk walk(model, AddObject(model));
    std::size_t component = 0;
    for (const auto& node : model.model->nodes) {
        if (node->kind == NodeKind::Texture2) {
            walk.Draw(*node);
            continue;
        }
        // Only nodes that are not textures are counted, and lost ones count too, so the numbers
        // fit the lists of lost parts and angles. In the order part, texture, part, the numbers
        // are 0 and 1. Parts beyond the end of a list are present, or have angle 0.
        const std::size_t number = component++;
        const bool is_lost = number < model.lost.size() && model.lost[number] != 0;
        if (!is_lost) walk.Draw(*node, number < model.angles.size() ? model.angles[number] : 0);
    }
}

void DrawModelPart(const ModelInView& model, int component)
{
    const auto& components = model.model->components;
    const auto number = static_cast<std::size_t>(component);
    // A negative component becomes a very large number and leaves here too, before an object is
    // added to the scene.
    if (number >= components.size()) return;
    ModelWalk walk(model, AddObject(model));
    // The textures at the top are walked as well, in the model's order, because the part may rely
    // on one named before it.
    for (const auto& node : model.model->nodes)
        if (node->kind == NodeKind::Texture2 || node.get() == components[number].node)
            walk.Draw(*node);
}
