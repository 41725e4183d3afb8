/*
 * Turns an object's world position and axes into the camera's frame, and tests a sphere around it
 * against the view.
 */
#include "scene/object_view.h"

#include <cstdlib>

#include "world/objects/objects.h"
#include "world/world.h"

namespace {

constexpr float kAxisLength = 32767;  // of the axes of a Basis and of CameraRows

}  // namespace

Vector32 GetPlaceInView(int row)
{
    return ToCamera(world.objects[row].position - camera.eye);
}

ObjectView ViewObject(int row)
{
    return ViewObject(row, GetObjectBasis(row));
}

ObjectView ViewObject(int row, const Basis& turned)
{
    return {row, GetPlaceInView(row), turned, GetCameraRowsInObject(turned)};
}

Vec3 ToObjectAxes(const Vec3& vector, const Basis& basis)
{
    const auto along = [&](const Vector32& axis) {
        return Dot3(vector, ToVec3(axis)) / kAxisLength;
    };
    return {along(basis.right), along(basis.back), along(basis.up)};
}

Mat3 ToMat3(const CameraRows& axes)
{
    return {{ToVec3(axes.x) / kAxisLength, ToVec3(axes.y) / kAxisLength,
             ToVec3(axes.depth) / kAxisLength}};
}

bool IsObjectInView(const Vector32& place, int radius)
{
    // The depth of the sphere's far side bounds both its sideways offset and its smallest size. At
    // radius 100 a depth of 25600 passes, since 25700 >> 8 is 100, but 25900 fails, since 26000 >>
    // 8 is 101.
    const int reach = place.z + radius;
    return reach >= 0 && radius >= reach >> 8 && reach >= std::abs(place.x) - radius &&
           reach >= std::abs(place.y) - radius;
}
