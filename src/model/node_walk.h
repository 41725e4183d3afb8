// A walk for the code that makes and checks models. It visits every node that drawing may reach,
// through references and into all choices, and tells which lists are in effect there.
#pragma once

#include <functional>

#include "model/model.h"

constexpr int kDeepestNode = 64;  // levels of nodes below the top, also through references

// After a choice, any of several lists may be in effect.
struct ListInEffect {
    const ModelNode* node = nullptr;  // the first of them
    std::size_t shortest = SIZE_MAX;  // entries of the shortest of them
    bool may_be_missing = true;

    void Include(const ListInEffect& other);
};

struct NodeContext {
    std::size_t top = 0;  // which top-level node it belongs to
    ListInEffect points, texture_points, normals;
    const PivotRecord* pivot = nullptr;
    bool is_finest = true;  // not below a coarser level of detail

    std::span<const Vec3> Points() const
    {
        return points.node ? points.node->Points() : std::span<const Vec3>();
    }
    std::span<const TexturePoint> TexturePoints() const
    {
        return texture_points.node ? texture_points.node->TexturePoints()
                                   : std::span<const TexturePoint>();
    }
};

using NodeVisitor = std::function<void(const ModelNode& node, const NodeContext& context)>;

// Throws ModelError where a walk would not end.
void WalkNodes(const Model& model, const NodeVisitor& visit);

// Gives each reference the node that it names. References that run in a circle or name nothing stay
// without a target.
void ResolveReferences(Model& model);
