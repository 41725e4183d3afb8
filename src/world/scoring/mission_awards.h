// What a mission earns, and how the pilot's records keep the best of it.
#pragma once

#include <cstdint>

#include "profile/pilot_record.h"
#include "world/scoring/flight_result.h"

int GetMissionAward(const FlightResult& flight);
// Returns the award for a place among several teams of players, or 0.
int GetPlaceAward(int teams, int place);

// What the pilot's counts of awards count.
enum class AwardCounting {
    BestOnly,      // the best award of each record
    EachAward,     // every award that is earned, but no failure marks
    EachWithMark,  // every award and every failure mark
};
// Keeps the award in a record if it is better than the one there, and counts it.
void RecordAward(std::int32_t& record, AwardCounts& counts, int award, AwardCounting counting);

void UpdateMissionRecord(const FlightResult& flight, int award);
