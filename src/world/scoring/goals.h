// Decides when a team has reached its goals, and when it no longer can. Shows the messages of the
// mission when they are due.
#pragma once

#include "world/mission/mission_records.h"

void UpdateGoalsAndMessages();  // the goals once a game second, the messages every five seconds

constexpr int kPointUnit = 250;  // goals store their points in this unit
bool IsInTime(const GroupGoal& goal);
constexpr int kPlaceTexts = 294;  // + 1 is the text "first", + 2 "second" and so on
