// The icons, lines and texts with which the map shows an object. A `place` is the object's position
// in the camera's axes.
#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "base/fixmath.h"

extern std::vector<std::vector<std::uint8_t>> map_icons;  // The flight loads and frees them.
// A set has a block of icons for each of four colours.
constexpr int kIconBlocks = 4, kIconsInBlock = 72;
int CountMapIcons();
std::span<const std::uint8_t> GetMapIcon(int number);  // Returns a picture for DrawRleSprite.

void DrawObjectIcon(int row, const Vector32& place);
// Draws an object's line down to the grid, its heading, its name and its distance.
void DrawTargetLine(int row, const Vector32& place);
