// Upgrades models that were made before every component had one list of points for all its levels.
#include <algorithm>
#include <map>

#include "model/node_walk.h"
#include "model/opt_file.h"

namespace {

bool IsPointList(NodeKind kind)
{
    return kind == NodeKind::Coordinate3 || kind == NodeKind::TextureCoordinate2 ||
           kind == NodeKind::Normal;
}

bool IsPlacement(NodeKind kind)
{
    return kind == NodeKind::Transform || kind == NodeKind::Translation ||
           kind == NodeKind::Rotation || kind == NodeKind::Scale || kind == NodeKind::Pivot;
}

// These two also follow references.
bool HasGeometry(const ModelNode& reference)
{
    const ModelNode& node = reference.Followed();
    return node.Faces() || IsPointList(node.kind) ||
           std::ranges::any_of(node.children,
                               [](const auto& child) { return HasGeometry(*child); });
}
int CountPointLists(const ModelNode& reference)
{
    const ModelNode& node = reference.Followed();
    int lists = IsPointList(node.kind);
    for (const auto& child : node.children) lists += CountPointLists(*child);
    return lists;
}

// Tells whether a component already has the layout that AddLists makes and can stay as it is. A
// count of 3 means that no further list lies below, not even behind a reference. The kinds are
// tested before Points is called, which throws for a node without such a list.
bool HasCommonLists(const ModelNode& component)
{
    const auto& children = component.children;
    return children.size() >= 3 && children[0]->kind == NodeKind::Coordinate3 &&
           children[1]->kind == NodeKind::TextureCoordinate2 &&
           children[2]->kind == NodeKind::Normal && CountPointLists(component) == 3 &&
           EndsInBoxCorners(children[0]->Points());
}

// Holds each distinct value once, in the order in which they come.
template <class Value>
class Pool {
public:
    // The size is read before the value is stored, so a new value gets the index that it is about
    // to have: a, b, a give 0, 1, 0.
    std::int32_t FindOrAdd(const Value& value)
    {
        const auto [place, is_new] = places_.try_emplace(KeyOf(value), Size());
        if (is_new) values_.push_back(value);
        return place->second;
    }
    std::int32_t Size() const { return static_cast<std::int32_t>(values_.size()); }
    const std::vector<Value>& Values() const { return values_; }

private:
    static auto KeyOf(const Vec3& v) { return std::array{v.x, v.y, v.z}; }
    static auto KeyOf(const TexturePoint& p) { return std::array{p.u, p.v}; }

    std::map<decltype(KeyOf(Value())), std::int32_t> places_;
    std::vector<Value> values_;
};

// The lists that faces index at some place of the old tree. The spans only look into the old
// nodes, which must outlive them.
struct CurrentLists {
    std::span<const Vec3> points, normals;
    std::span<const TexturePoint> texture_points;

    void Note(const ModelNode& node)
    {
        if (node.kind == NodeKind::Coordinate3) points = node.Points();
        if (node.kind == NodeKind::Normal) normals = node.Points();
        if (node.kind == NodeKind::TextureCoordinate2) texture_points = node.TexturePoints();
    }
};

// Rebuilds one component so that all its faces index one list each of points, texture points and
// normals. ConvertNode copies the tree from the top down while the pools collect values and
// ConvertFaces renumbers the corners; AddLists then puts the finished pools in front. Each
// component needs a new converter, since pools and numbers are never reset.
class ComponentConverter {
public:
    // The lists in effect go on to the next component.
    ComponentConverter(CurrentLists& lists) : lists_(lists) {}

    std::unique_ptr<ModelNode> Convert(const ModelNode& component)
    {
        State state{lists_};
        auto converted = ConvertNode(component, state);
        lists_ = state.lists;
        // The lists become the first children of the result. In a choice they would be among the
        // children to choose from, and faces need them as earlier siblings, so both get a node
        // around them.
        if (IsChoice(component.kind) || component.Faces()) {
            auto separator = MakeNode(NodeKind::Separator);
            separator->children.push_back(std::move(converted));
            converted = std::move(separator);
        }
        AddLists(*converted);
        return converted;
    }

private:
    struct State {
        CurrentLists lists;
        const ModelNode* texture = nullptr;  // or the switch that chose it
        int placement = 0;                   // the number of the last node that moves later ones
        int choice = 0;                      // the number of the choice's child that this is in
    };

    // Returns null for what is not needed any more: lists, and faces that joined others.
    std::unique_ptr<ModelNode> ConvertNode(const ModelNode& source, State& state)
    {
        // A reference to geometry becomes a copy of what it stands for, because its faces must be
        // renumbered for the pools of this component. Others, such as one to a texture, stay
        // references.
        const bool is_copied_in = &source.Followed() != &source && HasGeometry(source);
        const ModelNode& node = is_copied_in ? source.Followed() : source;
        Note(node.Followed(), state);
        if (node.Faces()) return ConvertFaces(node, state);
        if (IsPointList(node.kind) && node.children.empty()) return nullptr;

        auto copy =
            IsPointList(node.kind) ? MakeNode(NodeKind::Separator) : MakeNode(node.kind, node.data);
        // The node that was referred to keeps its name; a copy that bore it too could draw
        // references to itself.
        if (!is_copied_in) copy->name = node.name;
        ConvertChildren(node, state, *copy);
        return copy;
    }

    void Note(const ModelNode& node, State& state)
    {
        state.lists.Note(node);
        if (node.kind == NodeKind::Coordinate3) {
            for (const Vec3& point : node.Points()) points_.FindOrAdd(point);
        } else if (node.kind == NodeKind::TextureCoordinate2) {
            for (const TexturePoint& point : node.TexturePoints()) texture_points_.FindOrAdd(point);
        } else if (node.kind == NodeKind::Normal) {
            for (const Vec3& normal : node.Points()) normals_.FindOrAdd(normal);
        } else if (node.kind == NodeKind::Texture2 || node.kind == NodeKind::CamoSwitch) {
            state.texture = last_texture_ = &node;
        } else if (IsPlacement(node.kind)) {
            // Each such node gets a number of its own, so faces under two equal transforms stay
            // apart.
            state.placement = ++last_number_;
        }
    }

    // After a choice, the lists of its first child are in effect, whichever child is drawn.
    void ConvertChildren(const ModelNode& node, State& state, ModelNode& copy)
    {
        const State before = state;
        State below = before;
        for (const auto& child : node.children) {
            if (IsChoice(node.kind)) {
                // Only one child is drawn, so each starts from the state before the choice, and a
                // new number keeps its faces from joining those of another child or those outside.
                below = before;
                below.choice = ++last_number_;
            }
            auto converted = ConvertNode(*child, below);
            if (IsChoice(node.kind)) {
                // A child may turn into nothing, but its place must stay, because thresholds
                // belong to children by position.
                if (!converted) converted = MakeNode(NodeKind::Separator);
                if (child == node.children.front()) state.lists = below.lists;
            }
            if (converted) copy.children.push_back(std::move(converted));
        }
    }

    // Joins the faces to earlier ones that are always drawn together with them.
    std::unique_ptr<ModelNode> ConvertFaces(const ModelNode& node, const State& state)
    {
        // Without a texture in effect in its own branch, a node takes the last one that came
        // before it anywhere in the component.
        const auto* texture = state.texture ? state.texture : last_texture_;
        FaceList*& joined = joined_faces_[{texture, state.placement, state.choice}];
        std::unique_ptr<ModelNode> copy;
        if (!joined) {
            copy = MakeNode(node.kind, FaceList{});
            // The pointer stays good when the node is handed to its parent, because the node
            // itself does not move.
            joined = copy->Faces();
        }
        const FaceList& source = *node.Faces();
        // All faces of the source get the same offset, so the edge count grows only afterwards: if
        // 12 edges are there, edge 3 of the source becomes 15.
        for (const ModelFace& face : source.faces)
            joined->faces.push_back(ConvertFace(face, source, state.lists, joined->edge_count));
        joined->edge_count += source.edge_count;
        std::ranges::copy(source.normals, std::back_inserter(joined->normals));
        std::ranges::copy(source.axes, std::back_inserter(joined->axes));
        return copy;
    }

    ModelFace ConvertFace(ModelFace face, const FaceList& source, const CurrentLists& lists,
                          std::int32_t first_edge)
    {
        const auto& normals =
            source.vertex_normals.empty() ? lists.normals : std::span(source.vertex_normals);
        const auto take = [](auto values, std::int32_t index) {
            if (static_cast<std::size_t>(index) >= values.size())
                throw ModelError("a face has a corner that is in no list");
            return values[index];
        };
        for (int i = 0; i < face.Corners(); ++i) {
            face.vertex[i] = points_.FindOrAdd(take(lists.points, face.vertex[i]));
            face.normal[i] = normals_.FindOrAdd(take(normals, face.normal[i]));
            face.texture_point[i] = texture_points_.FindOrAdd(
                lists.texture_points.empty() ? TexturePoint{}
                                             : take(lists.texture_points, face.texture_point[i]));
            face.edge[i] += first_edge;
        }
        return face;
    }

    void AddLists(ModelNode& component)
    {
        // The corners go in behind the pool's values, not through the pool, so the indexes in the
        // faces stay right even where a corner equals a point.
        std::vector<Vec3> points = points_.Values();
        AppendBoxCorners(points);
        std::unique_ptr<ModelNode> lists[] = {
            MakeNode(NodeKind::Coordinate3, std::move(points)),
            MakeNode(NodeKind::TextureCoordinate2, texture_points_.Values()),
            MakeNode(NodeKind::Normal, normals_.Values())};
        component.children.insert(component.children.begin(), std::move_iterator(std::begin(lists)),
                                  std::move_iterator(std::end(lists)));
    }

    CurrentLists& lists_;
    Pool<Vec3> points_, normals_;
    Pool<TexturePoint> texture_points_;
    const ModelNode* last_texture_ = nullptr;
    int last_number_ = 0;
    std::map<std::tuple<const ModelNode*, int, int>, FaceList*> joined_faces_;
};

// Textures with equal colours need only one table of them.
void ShareShadeTables(Model& model)
{
    // The first table with some colours stays and takes the place of later equal ones, so a change
    // to it shows in all textures that share it.
    std::map<decltype(ShadeTable::colors), std::shared_ptr<ShadeTable>> tables;
    ForEachNode(model.nodes, [&tables](ModelNode& node) {
        if (Texture* texture = node.GetTexture())
            texture->shades =
                tables.try_emplace(texture->shades->colors, texture->shades).first->second;
    });
}

}  // namespace

// Needs a model that went through FinishModel: the functions above follow its references and set
// no limit to the depth.
void UpgradeModel(Model& model)
{
    CurrentLists lists;
    // Holds null for a node that stays. Nothing is replaced until all are converted, so an error
    // on the way leaves the old nodes in place.
    std::vector<std::unique_ptr<ModelNode>> nodes;
    for (const auto& node : model.nodes) {
        lists.Note(node->Followed());
        const bool has_parts = !node->children.empty() || HasGeometry(*node);
        if (has_parts && !IsPointList(node->kind) && !HasCommonLists(*node))
            nodes.push_back(ComponentConverter(lists).Convert(*node));
        else
            nodes.push_back(nullptr);
    }
    // The old nodes had to stay until here, because references lead from one component into others.
    for (std::size_t i = 0; i < nodes.size(); ++i)
        if (nodes[i]) model.nodes[i] = std::move(nodes[i]);
    ShareShadeTables(model);
    // Reference targets and components still point into nodes that are gone by now, so they are
    // derived anew.
    FinishModel(model);
}
