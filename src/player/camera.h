// Where a player looks from, and the turn from the world to the picture. The rows of a camera are
// 1.15 numbers: right, down and forward in world axes.
#pragma once

#include <cstdint>

#include "base/matrix.h"
#include "world/session_records.h"

struct CameraRows {
    Vector32 x, y, depth;
};
struct Viewport {
    int width = 640, height = 480;
    int left = 0, top = 0;     // on the draw target
    int projection_shift = 9;  // 8 in a view 320 wide
    int vertical_offset = 0;   // of the projection's centre
    int CentreX() const { return width / 2; }
    int CentreY() const { return height / 2; }
    float ProjectionScale() const { return static_cast<float>(1 << projection_shift); }
};
struct Camera {
    CameraRows rows;
    Vector32 eye;
    Viewport viewport;
};
extern Camera camera;  // the one current view

// camera.cpp
// The look angles turn the camera after everything else: to the side, and then up from there.
CameraRows MakeViewRows(std::uint16_t roll, std::uint16_t pitch, std::uint16_t yaw,
                        std::uint16_t look_pitch = 0, std::uint16_t look_turn = 0);
// Turns a place into the camera's space: x right, y down, z forward. The result is not saturated.
Vector32 ToCamera(const CameraRows& rows, const Vector32& world_offset);
Vector32 ToCamera(const Vector32& world_offset);
// Returns the camera's rows in an object's own axes, which are those of its model: right, back, up.
CameraRows GetCameraRowsInObject(const Basis& object);
// `depth` must be above 0. Far outside the view the result stops at the largest number.
int ProjectScreenX(int x, int depth);
int ProjectScreenY(int y, int depth);
// Moves a point behind the eye towards `other`, to the least depth that can be projected.
Vector32 ClipToNearPlane(const Vector32& point, const Vector32& other);

// place_camera.cpp
// Sets the current camera from the view that the player's record describes.
void PlaceCamera(int player);
// Places the cameras of all players, which the simulation reads. The local player's stays current.
void PlaceCameras();
// Looks at an object from the player's side, from so near that it fills a window of this height, or
// without one about a quarter of the view's height.
void LookAtObject(int row, int player, int window_height = 0);
// Returns the rows of a camera that looks as the player's record says.
CameraRows GetCameraRows(const PlayerRecord& player);
// These turn the player's camera the way an object is turned, or towards an object.
void TurnCameraLike(PlayerRecord& player, int row);
void TurnCameraTowards(PlayerRecord& player, int row);
// Returns the point at this distance from another one, along one of a camera's rows.
Vector32 GoAlong(const Vector32& from, const Vector32& row, std::int32_t distance);

// map_camera.cpp
// Places the camera of a player who looks at the map.
void UpdateMapCamera(int player);
CameraRows GetMapCameraRows(const PlayerRecord& player);
int GetNearestDistance(int row);  // the least at which it may look at an object
// Moves the camera on its way to look straight down, or back. `holds_look`: its look angles stay,
// because the player turns them.
void MoveMapTransition(PlayerRecord& player, int ticks, bool holds_look);
void RotateMapView(PlayerRecord& player, int pitch_step, int turn_step, bool rolls);
int FindNearestInView(int player);  // the object nearest the middle of the map, or kNoRow
// Says whether a ball, given in the camera's space, reaches into the map's view. One that is far
// enough away to be shown as an icon counts as larger.
bool IsInMapView(const Vector32& place, int radius);
