// The map of the battle: every object for itself over a grid, the farthest first, large ones as
// they are and others as icons.
#pragma once

#include <cstdint>

#include "player/camera.h"

void DrawMapView();

// ---- Its parts

constexpr std::int32_t kMapPlane = -0x10000;  // the height of the grid

// Between two places before the camera, as far as it lies before the eye.
void DrawLineInView(const Vector32& from, const Vector32& to, int color);
