/*
 * Walks a model's tree in order, with references followed, and tells the visitor at each node
 * which lists and pivot are in effect. Walk hands one context from sibling to sibling and a copy
 * to the children; after a choice it merges the lists that each child left. ResolveReferences must
 * run before WalkNodes, because the walk follows the targets that it sets.
 */
#include "model/node_walk.h"

#include <algorithm>
#include <map>

#include "base/text_lines.h"

namespace {

constexpr int kMostVisits = 1 << 17;  // a reference makes its node's whole tree count again

class Walk {
public:
    explicit Walk(const NodeVisitor& visitor) : visitor_(visitor) {}

    void Visit(const ModelNode& reference, NodeContext& context, int depth = 0)
    {
        const ModelNode& node = reference.Followed();
        // This also ends a walk in which a node refers to one above itself.
        if (depth > kDeepestNode) throw ModelError("its nodes are nested too deep");
        if (++visits_ > kMostVisits) throw ModelError("its references multiply without end");
        // Comes before the visitor, so that a list or pivot is already in effect at its own node.
        PutIntoEffect(node, context);
        visitor_(node, context);
        if (IsChoice(node.kind)) {
            VisitChoices(node, context, depth);
        } else if (!node.children.empty()) {
            NodeContext below = context;
            for (const auto& child : node.children) Visit(*child, below, depth + 1);
        }
    }

private:
    static void PutIntoEffect(const ModelNode& node, NodeContext& context)
    {
        if (node.kind == NodeKind::Coordinate3)
            context.points = {&node, node.Points().size(), false};
        if (node.kind == NodeKind::Normal) context.normals = {&node, node.Points().size(), false};
        if (node.kind == NodeKind::TextureCoordinate2) {
            const std::size_t size = node.TexturePoints().size();
            // An empty list counts as none, so no index is measured against it.
            context.texture_points = size > 0 ? ListInEffect{&node, size, false} : ListInEffect{};
        }
        if (node.kind == NodeKind::Pivot) context.pivot = &node.Pivot();
    }

    // Only one of the children will be drawn, and what it puts into effect stays so after it.
    void VisitChoices(const ModelNode& node, NodeContext& context, int depth)
    {
        if (node.children.empty()) return;
        const NodeContext before = context;
        const auto include = [&context](const NodeContext& chosen) {
            context.points.Include(chosen.points);
            context.texture_points.Include(chosen.texture_points);
            context.normals.Include(chosen.normals);
        };
        // The lists from before count only where a child leaves them in effect, so the merge
        // starts without them.
        context.points = context.texture_points = context.normals = {.may_be_missing = false};
        for (const auto& child : node.children) {
            NodeContext chosen = before;
            if (node.kind == NodeKind::LevelOfDetail && child != node.children.front())
                chosen.is_finest = false;
            Visit(*child, chosen, depth + 1);
            include(chosen);
        }
        if (node.kind == NodeKind::LevelOfDetail) include(before);  // from afar it chooses none
    }

    const NodeVisitor& visitor_;
    int visits_ = 0;
};

}  // namespace

void ListInEffect::Include(const ListInEffect& other)
{
    if (!node) node = other.node;
    // Later indexes must fit whichever list is chosen: sizes 8 and 5 leave 5, so index 6 is too
    // large.
    shortest = std::min(shortest, other.shortest);
    may_be_missing |= other.may_be_missing;
}

void WalkNodes(const Model& model, const NodeVisitor& visit)
{
    Walk walk(visit);
    NodeContext context;
    for (const auto& node : model.nodes) {
        walk.Visit(*node, context);
        // Lists go on to the next component, but a pivot ends with its own.
        context.pivot = nullptr;
        ++context.top;
    }
}

void ResolveReferences(Model& model)
{
    std::map<std::string, const ModelNode*> names;
    std::vector<ModelNode*> references;
    ForEachNode(model.nodes, [&](ModelNode& node) {
        // Where several nodes bear a name, emplace keeps the first.
        if (!node.name.empty()) names.emplace(LowerCase(node.name), &node);
        if (node.kind == NodeKind::Use) references.push_back(&node);
    });
    for (ModelNode* reference : references) {
        const ModelNode* node = reference;
        // A chain without a circle passes each reference at most once, so more steps than there
        // are references mean a circle, and the target becomes null. Going by names instead of
        // targets makes the order of the references irrelevant.
        for (std::size_t steps = 0; node && node->kind == NodeKind::Use; ++steps) {
            const auto named = names.find(LowerCase(std::get<NodeReference>(node->data).name));
            const bool runs_in_a_circle = steps > references.size();
            node = named == names.end() || runs_in_a_circle ? nullptr : named->second;
        }
        std::get<NodeReference>(reference->data).target = node;
    }
}
