// How a player finds and keeps a target: an object under the sight, the next one in the order of
// rows, or the nearest of a kind. Every machine runs these for every player and must come to the
// same answer, so nothing here depends on what the local player sees.
#pragma once

// Finds the nearest object under the player's sight, or else the one least beside it. When that one
// is veiled, the player only reads so.
int FindTargetUnderSight(int player);
void SetPlayerTarget(int row, int player);  // kNoRow: the old target stays
// These drop targets that are gone, veiled, or lost with the targeting computer.
void ValidatePlayerTarget(int player);
void ValidateAllTargets();
bool IsVeiled(int row);  // a player's craft behind its veil

// Takes the lock of the player's warheads away.
void LoseLock(int player);

// Friend or foe goes by the flight group's team, whoever has captured the craft.
bool IsFoe(int row, int player);
bool IsConcealed(int row, int player);  // a foe that the player's team has not identified
bool MayTarget(int row);                // is anything there that players can aim at?

enum class Relation { Friendly, Hostile };
// Finds the next target from a row on, upwards (1) or downwards (-1). The start row itself is the
// last candidate.
int NextTarget(int start_row, int direction, int player);
// Does the same among the ships and buoys of friends, or of foes.
int NextTargetOnSide(int start_row, int direction, int player, Relation relation);
// Finds the nearest enemy that still fights.
int FindNearestEnemy(int player, int excluded_row);
