// Triggers, goals, and what a mission was worth.
#pragma once

#include <cstdint>

#include "world/mission/mission_records.h"

enum TriggerResult : int {
    kTriggerNone = 0,
    kTriggerMet = 1,
    kTriggerFailed = 2,
    kTriggerPending = 4
};
constexpr int kWholeGroup = 10;  // in place of a team

struct TriggerState {
    int result;
    int done, total;  // craft counted
};
TriggerState EvaluateTrigger(const Trigger& trigger, bool include_departed, int team = kWholeGroup);
int GetCountingTeam(const TriggerPair& pair);  // whose deeds its first trigger counts
int EvaluateTriggerPair(const TriggerPair& pair, bool include_departed);
bool IsOutOfReach(const TriggerPair& pair);  // whatever happens now
bool FlightGroupMatchesTarget(int group, int target_kind, int value);
bool ObjectMatchesTarget(int row, int target_kind, int value);
void EvaluateMissionGoals();

constexpr int kPointUnit = 250;  // the points of goals are stored in it
bool IsInTime(const GroupGoal& goal);
constexpr int kPlaceTexts = 294;  // + 1: "first"

int MissionSeconds(int hours, int minutes, int seconds);
void ScoreMission();  // into the pilot's record
