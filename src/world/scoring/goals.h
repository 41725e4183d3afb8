// Has a team reached its goals, or can it no longer?
#pragma once

#include "world/mission/mission_records.h"

void EvaluateMissionGoals();

constexpr int kPointUnit = 250;  // the points of goals are stored in it
bool IsInTime(const GroupGoal& goal);
constexpr int kPlaceTexts = 294;  // + 1: "first"
