// Decides when a team has reached its goals, and when it no longer can.
#pragma once

#include "world/mission/mission_records.h"

void EvaluateMissionGoals();

constexpr int kPointUnit = 250;  // goals store their points in this unit
bool IsInTime(const GroupGoal& goal);
constexpr int kPlaceTexts = 294;  // the texts "first", "second" and so on follow it
