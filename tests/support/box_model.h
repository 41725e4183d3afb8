// Models whose pictures tell what they show: boxes with a colour of their own on each side.
#pragma once

#include <algorithm>
#include <memory>
#include <vector>

#include "model/model.h"

inline std::unique_ptr<ModelNode> MakeNode(NodeKind kind)
{
    auto node = std::make_unique<ModelNode>();
    node->kind = kind;
    return node;
}
template <class Record>
std::unique_ptr<ModelNode> MakeNode(NodeKind kind, const std::vector<Record>& records)
{
    auto node = MakeNode(kind);
    node->words.resize(records.size() * sizeof(Record) / sizeof(std::uint32_t));
    std::ranges::copy(records, node->template Records<Record>().begin());
    return node;
}

inline std::unique_ptr<ModelNode> MakePlainTexture(int color)
{
    auto node = MakeNode(NodeKind::Texture2);
    node->texture = std::make_shared<Texture>();
    node->texture->width = node->texture->height = 8;
    node->texture->pixels.assign(64, 0);
    node->texture->shades = std::make_shared<ShadeTable>();
    node->texture->shades->remap.fill(static_cast<std::uint8_t>(color));
    node->texture->shades->hicolor.fill(static_cast<std::uint16_t>(color));
    return node;
}

// Side 2 x axis looks against the axis, the next one along it.
inline std::unique_ptr<ModelNode> MakeBoxSide(int side)
{
    const int axis = side / 2, a = 1 << (axis + 1) % 3, b = 1 << (axis + 2) % 3;
    const int base = side & 1 ? 1 << axis : 0;
    ModelFace face{{base, base | a, base | a | b, base | b}, {0, 1, 2, 3}, {}, {}};
    if (side & 1) std::swap(face.vertex[1], face.vertex[3]);
    const float out = side & 1 ? 1 : -1;

    auto node = MakeNode(NodeKind::IndexedFaceSet);
    node->faces = std::make_unique<FaceList>();
    node->faces->edge_count = 4;
    node->faces->faces = {face};
    node->faces->normals = {{axis == 0 ? out : 0, axis == 1 ? out : 0, axis == 2 ? out : 0}};
    node->faces->axes = {{{100, 0, 0}, {0, 100, 0}}};
    return node;
}

// About the origin. The sides have the colours from first_color on.
inline std::unique_ptr<ModelNode> MakeBox(const Vec3& half, int first_color)
{
    auto box = MakeNode(NodeKind::Separator);
    std::vector<Vec3> corners;
    for (int i = 0; i < 8; ++i)
        corners.push_back(
            {i & 1 ? half.x : -half.x, i & 2 ? half.y : -half.y, i & 4 ? half.z : -half.z});
    box->children.push_back(MakeNode(NodeKind::Coordinate3, corners));
    box->children.push_back(MakeNode(NodeKind::Normal, std::vector<Vec3>{{0, 0, 1}}));
    for (int side = 0; side < 6; ++side) {
        box->children.push_back(MakePlainTexture(first_color + side));
        box->children.push_back(MakeBoxSide(side));
    }
    return box;
}

struct BoxModel {
    BoxModel(const Vec3& half_size, int color) : half(half_size), first_color(color)
    {
        model.nodes.push_back(MakeBox(half, color));
        FinishModel(model);
    }

    Vec3 half;
    int first_color;
    Model model;
};
