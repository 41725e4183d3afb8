// An object as the camera sees it now: its place and axes in the camera's frame, whether it is in
// the view, and where it lies on the screen.
#pragma once

#include "base/vec3.h"
#include "player/camera.h"

struct ObjectView {
    int row;
    Vector32 place;   // from the eye: x right, y down, z forward
    Basis basis;      // its own axes in the world
    CameraRows axes;  // the camera's axes in the object's
};
ObjectView ViewObject(int row);
ObjectView ViewObject(int row, const Basis& turned);  // Uses `turned` for the object's own axes.

Vector32 GetPlaceInView(int row);

// Turns a vector from the world's axes into an object's own.
Vec3 ToObjectAxes(const Vec3& vector, const Basis& basis);

// Returns a matrix whose row i is camera axis i in the object's axes, with length 1.
Mat3 ToMat3(const CameraRows& axes);

// Tells whether a sphere reaches into the view and is large enough to be seen from so far.
bool IsObjectInView(const Vector32& place, int radius);

struct PixelPoint {
    int x, y;  // pixels from the view's top left corner
};
inline PixelPoint Project(const Vector32& place)  // The place must lie in front of the eye.
{
    return {ProjectScreenX(place.x, place.z), ProjectScreenY(place.y, place.z)};
}
