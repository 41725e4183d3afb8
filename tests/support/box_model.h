// Models whose pictures tell what they show: boxes with a colour of their own on each side.
#pragma once

#include <algorithm>
#include <memory>
#include <vector>

#include "model/model.h"

inline std::unique_ptr<ModelNode> MakePlainTexture(int color)
{
    auto texture = std::make_shared<Texture>();
    texture->width = texture->height = 8;
    texture->pixels.assign(64, 0);
    texture->shades = std::make_shared<ShadeTable>();
    texture->shades->remap.fill(static_cast<std::uint8_t>(color));
    texture->shades->hicolor.fill(static_cast<std::uint16_t>(color));
    return MakeNode(NodeKind::Texture2, texture);
}

// Side 2 x axis faces against the axis, side 2 x axis + 1 along it. A corner's number has a bit for
// each axis, which is set at the far end.
inline std::unique_ptr<ModelNode> MakeBoxSide(int side)
{
    const int axis = side / 2, a = 1 << (axis + 1) % 3, b = 1 << (axis + 2) % 3;
    const int base = side & 1 ? 1 << axis : 0;
    ModelFace face{{base, base | a, base | a | b, base | b}, {0, 1, 2, 3}, {}, {}};
    if (side & 1) std::swap(face.vertex[1], face.vertex[3]);
    const float out = side & 1 ? 1 : -1;

    FaceList list;
    list.edge_count = 4;
    list.faces = {face};
    list.normals = {{axis == 0 ? out : 0, axis == 1 ? out : 0, axis == 2 ? out : 0}};
    list.axes = {{{100, 0, 0}, {0, 100, 0}}};
    return MakeNode(NodeKind::IndexedFaceSet, list);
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
