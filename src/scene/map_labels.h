// What the map tells of an object besides its picture.
#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "base/fixmath.h"

extern std::vector<std::vector<std::uint8_t>> map_icons;  // the flight loads and frees them
// A set has a block of icons for each of four colours.
constexpr int kIconBlocks = 4, kIconsInBlock = 72;
int CountMapIcons();
std::span<const std::uint8_t> GetMapIcon(int number);  // for DrawRleImage

void DrawObjectIcon(int row, const Vector32& place);
// The line down to the grid, where it flies, what it is called and how far away it is.
void DrawTargetLine(int row, const Vector32& place);
