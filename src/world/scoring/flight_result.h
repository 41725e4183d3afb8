// The outcome of a flight for this machine's pilot. Scoring works it out once, and every record and
// award goes by it.
#pragma once

#include <algorithm>
#include <cstdint>

#include "world/session_records.h"

enum Category { kTrainingCategory = 0, kMeleeCategory = 1, kCombatCategory = 2 };

// Awards go from 1, the best, to 5. A failure mark is a reprimand.
constexpr int kNoAward = 0, kLowestAward = 5, kFailureMark = 6;

struct FlightResult {
    Category category;
    bool in_sequence;  // a tournament, battle or campaign
    int player, team;  // slot and team of the pilot
    int players;       // of the whole session
    int teams;         // that have seats for players and have arrived
    int score;
    GoalOutcome primary, failure;

    bool IsWon() const  // failure conditions spoil a victory
    {
        return primary == GoalOutcome::Complete && failure != GoalOutcome::Complete;
    }
    bool IsLost() const
    {
        return primary == GoalOutcome::Failed || failure == GoalOutcome::Complete;
    }
    bool IsSinglePlayer() const { return players <= 1; }
};

struct Standing {
    std::int32_t place = 1;
    std::int32_t margin = 0;  // the smallest lead over another team, 0: none

    void CompareWithOther(int lead)
    {
        if (lead < 0)
            ++place;
        else if (margin == 0 || lead < margin)
            margin = lead;
    }
};
template <class Record>
void RecordStanding(Record& record, const Standing& standing)
{
    if (record.best_place == 0 || standing.place < record.best_place)
        record.best_place = standing.place;
    if (standing.place == 1) record.best_margin = std::max(record.best_margin, standing.margin);
    if constexpr (requires { record.firsts; }) {
        record.firsts += standing.place == 1;
        record.seconds += standing.place == 2;
        record.thirds += standing.place == 3;
    }
}
