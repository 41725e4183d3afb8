// One kind of question decides when groups arrive, when orders end, which messages are shown and
// who has won: to how many of the craft that a trigger names has something happened, and can it
// still happen to enough of them?
#pragma once

#include "world/mission/mission_records.h"

enum TriggerResult : int {
    kTriggerNone = 0,
    kTriggerMet = 1,
    kTriggerFailed = 2,
    kTriggerPending = 4
};
constexpr int kAnyTeam = 10;  // in place of a team: no matter which team has done it

struct TriggerState {
    int result;
    int done = 0, total = 0;  // craft counted
};
// What craft that have left are to a condition that asks for destroyed ones.
enum class Departed { Escaped, CountAsDestroyed };
// Only the team's deeds count.
TriggerState EvaluateTrigger(const Trigger& trigger, Departed departed = Departed::Escaped,
                             int team = kAnyTeam);
bool HasTrigger(const TriggerPair& pair);  // false when both always hold
// Returns the team whose deeds the pair's first trigger counts.
int GetCountingTeam(const TriggerPair& pair);
// Returns bits of TriggerResult. The pair holds when kTriggerMet is among them.
int EvaluateTriggerPair(const TriggerPair& pair, Departed departed = Departed::Escaped);
// Says whether the pair can no longer be met, whatever happens now.
bool IsOutOfReach(const TriggerPair& pair);
bool FlightGroupMatchesTarget(int group, int target_kind, int value);
bool ObjectMatchesTarget(int row, int target_kind, int value);
