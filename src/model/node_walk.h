// For the code that makes models: comes to every node that drawing may come to, through references
// and into all choices, with what is in effect there.
#pragma once

#include <functional>

#include "model/model.h"

struct NodeContext {
    std::size_t top = 0;  // which top-level node it belongs to
    const ModelNode* points = nullptr;
    const ModelNode* texture_points = nullptr;
    const ModelNode* normals = nullptr;
    const PivotRecord* pivot = nullptr;
    bool is_finest = true;  // not below a coarser level of detail

    std::span<const Vec3> Points() const
    {
        return points ? points->Points() : std::span<const Vec3>();
    }
};

using NodeVisitor = std::function<void(const ModelNode& node, const NodeContext& context)>;

// Throws ModelError where a walk would not end.
void WalkNodes(const Model& model, const NodeVisitor& visit);

// Points references to what they name. Those that name each other stay without a target, like those
// that name nothing.
void ResolveReferences(Model& model);
