// An object as the camera sees it now.
#pragma once

#include "base/vec3.h"
#include "player/camera.h"

constexpr float kAxisLength = 32767;  // of the axes of a Basis and of CameraRows

struct ObjectView {
    int row;
    Vector32 place;   // from the eye: x right, y down, z forward
    Basis basis;      // its own axes in the world
    CameraRows axes;  // the camera's in its own
};
ObjectView ViewObject(int row);
ObjectView ViewObject(int row, const Basis& turned);  // as if it lay so

Vector32 GetPlaceInView(int row);

// Row i: camera axis i in the object's own axes, 1 long.
Mat3 ToMat3(const CameraRows& axes);

// By its place and radius: is it in the view, and large enough to be seen from there?
bool IsObjectInView(const Vector32& place, int radius);

struct PixelPoint {
    int x, y;  // in the view
};
inline PixelPoint Project(const Vector32& place)  // in front of the eye
{
    return {ProjectScreenX(place.x, place.z), ProjectScreenY(place.y, place.z)};
}
