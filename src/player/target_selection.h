// How a player finds and keeps his target: an object under his sight, the next one in the order of
// rows, or the nearest of a kind. Every machine runs these for every player and must come to the
// same answer, so nothing here depends on what the local player sees.
#pragma once

int FindNearestTarget(int player);
void SetPlayerTarget(int row, int player);
void ValidatePlayerTarget(int player);
void ValidateAllTargets();
bool IsUntargetable(int row);

void LoseLock(int player);  // of his warheads

// Friend or foe goes by the flight group's team, whoever has captured the craft.
bool IsFoe(int row, int player);
bool MayTarget(int row);  // is anything there that players can aim at?

enum class Relation { Friendly, Hostile };
// The next target from a row on, upwards (1) or downwards (-1); the start row itself is the last
// candidate.
int NextTarget(int start_row, int direction, int player);
// The same among the ships and buoys of one side.
int NextTargetInGroup(int start_row, int direction, int player, Relation relation);
int FindEnemyOf(int player, int excluded_row);  // the nearest that fights
