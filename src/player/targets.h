// How a player finds and keeps his target: an object under his sight, the next one in the order of
// rows, or the nearest of a kind. Every machine runs these for every player and must come to the
// same answer, so nothing here depends on what the local player sees.
#pragma once

#include <cstdint>

#include "player/player.h"
#include "world/objects/objects.h"

// Friend or foe goes by the flight group's team, whoever has captured the craft.
bool IsFoe(int row, int player);
bool MayTarget(int row);  // is anything there that players can aim at?

enum class Relation { Any, Friendly, Hostile };  // the latter two: of ships and buoys alone
// The next target from a row on, upwards (1) or downwards (-1); the start row itself is the last
// candidate.
int NextTarget(int start_row, int direction, int player, Relation relation = Relation::Any);
int FindEnemyOf(int player, int excluded_row);  // the nearest that fights

struct ScreenPoint {
    int x = 0, y = 0;
    int depth = 0;  // 0 or below: behind the eye, x and y mean nothing
};
// Where the local player sees an object, or a component of it.
ScreenPoint ProjectObjectToScreen(int row, int component = kNoRow);
