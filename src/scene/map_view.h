// The map of the battle. It draws each object by itself over a grid, the farthest first: those that
// are near enough as models, the others as icons.
#pragma once

#include <cstdint>

#include "base/fixmath.h"

void DrawMapView();

// ---- Its parts

constexpr std::int32_t kMapPlane = -0x10000;  // the grid's height in world units

// Draws a line between two places in the camera's axes, as far as it lies in front of the eye.
void DrawLineInView(const Vector32& from, const Vector32& to, int color);
