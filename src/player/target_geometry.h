// Where targets are, seen from a player's craft.
#pragma once

#include <cstdint>

#include "world/records.h"

// Measures from the player's craft, or without one from the camera.
std::uint32_t GetDistanceToObject(int player, int row);
// Measures from an object to a component of another one, or to its middle for kNoComponent.
std::uint32_t GetDistanceToComponent(int from_row, int row, int component);
std::int32_t GetObjectRadius(int row);
struct SightView {
    bool in_view;
    std::uint32_t distance;
    std::uint16_t aim_offset;  // how far beside the sight, in 256ths of the way ahead
};
// Says whether an object lies under a player's sight. The wide test takes it for three times as
// large as it is.
enum class AimTest { Strict, Wide };
SightView LookAlongSight(int row, AimTest test, int player);
bool CanTargetComponent(int type, int component);

struct ProjectedPoint {
    int x = 0, y = 0;
    int depth = 0;  // 0 or below: behind the eye, x and y mean nothing
};
// Returns where on the screen the local player sees an object, or a component of it.
ProjectedPoint ProjectObjectToScreen(int row, int component = kNoComponent);
