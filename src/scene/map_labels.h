// The icons, lines and texts with which the map shows an object. A `place` is the object's position
// in the camera's axes.
#pragma once

#include <cstdint>
#include <vector>

#include "base/fixmath.h"

// The pictures of the icons, for DrawRleSprite. The flight loads and frees them. There is a block
// of icons for each of four colours.
extern std::vector<std::vector<std::uint8_t>> map_icons;
constexpr int kIconBlocks = 4, kIconsInBlock = 72;

void DrawObjectIcon(int row, const Vector32& place);
// Draws an object's line down to the grid, its heading, its name and its distance.
void DrawObjectLabel(int row, const Vector32& place);
