// Where a part of a model lies for the camera (x right, y down, z forward), and the camera's eye
// for the part. The nodes of a model move the parts below them, each in the axes of the one before.
#pragma once

#include "base/vec3.h"
#include "model/model.h"

struct Placement {
    Mat3 turn, normal_turn;  // normal_turn applies to normals, and differs after scaling.
    Vec3 origin, eye;

    Placement() = default;
    Placement(const Mat3& part_turn, const Vec3& part_origin)
        : turn(part_turn),
          normal_turn(part_turn),
          origin(part_origin),
          eye(RotateVec3(part_origin, Transpose(part_turn)) * -1)
    {
    }

    Vec3 ToCamera(const Vec3& point) const { return RotateVec3(point, turn) + origin; }

    void Move(const Vec3& way)
    {
        origin = ToCamera(way);
        eye = eye - way;
    }
    void Turn(const Mat3& rotation)
    {
        turn = TransposeAndMultiply(rotation, turn);
        normal_turn = TransposeAndMultiply(rotation, normal_turn);
        eye = RotateVec3(eye, rotation);
    }
    void Turn(const PartTurn& part)
    {
        Move(part.center);
        Turn(part.matrix);
        Move(part.center * -1);
    }
    void Scale(const Vec3& scale)
    {
        for (int axis = 0; axis < 3; ++axis) {
            turn.rows[axis] = turn.rows[axis] * scale[axis];
            normal_turn.rows[axis] = normal_turn.rows[axis] / scale[axis];
        }
        eye = {eye.x / scale.x, eye.y / scale.y, eye.z / scale.z};
    }

    // Applies a Transform, Translation, Rotation or Scale node, and ignores any other.
    void Enter(const ModelNode& node)
    {
        if (node.kind == NodeKind::Transform) {
            Move(node.Transform().translation);
            Turn(node.Transform().matrix);
        } else if (node.kind == NodeKind::Translation) {
            Move(node.Vector());
        } else if (node.kind == NodeKind::Rotation) {
            Turn(node.Matrix());
        } else if (node.kind == NodeKind::Scale) {
            Scale(node.Vector());
        }
    }
};
