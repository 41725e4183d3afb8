// Where a player looks from, and the turn from the world to what he sees. The rows of a camera are
// 1.15: right, down and forward in world axes.
#pragma once

#include <cstdint>

#include "base/matrix.h"

struct CameraRows {
    Vector32 x, y, depth;
};
struct Viewport {
    int width = 640, height = 480;
    int left = 0, top = 0;     // on the draw target
    int projection_shift = 9;  // 8 in a view 320 wide
    int vertical_offset = 0;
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

// The look angles turn the view after everything else.
CameraRows MakeViewRows(std::uint16_t roll, std::uint16_t pitch, std::uint16_t yaw,
                        std::uint16_t turn, std::uint16_t look_pitch, std::uint16_t look_turn);
Vector32 ToCamera(const Vector32& world_offset);  // x right, y down, z forward; not saturated
// The camera's rows in an object's own axes, which are those of its model: right, back, up.
CameraRows ComposeObjectMatrix(const Basis& object);
int ProjectScreenX(int x, int depth);  // depth above 0; far outside it stops at the largest number
int ProjectScreenY(int y, int depth);
// Moves the point along the way to another one, up to depth 0, and sets its depth to 1.
Vector32 ClipToNearPlane(const Vector32& point, const Vector32& other);

void PlaceCamera(int player);  // the player's camera, from his view's state
bool SetPlayerView(int view_mode, int player);
void UpdateMapCamera(int player);
void RotateMapView(int pitch_step, int turn_step, int player);
int FindNearestInView(int player);  // the row nearest the middle of the view, or kNoRow
void LookAtObject(int row, int player);
