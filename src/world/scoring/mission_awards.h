// What a mission earns, and how the pilot's records keep the best of it.
#pragma once

#include <cstdint>

#include "profile/pilot_record.h"
#include "world/scoring/flight_result.h"

int GetMissionAward(const FlightResult& flight);
// Returns the award for a place among several teams of players, or 0.
int GetPlaceAward(int teams, int place);

// How the pilot's counts of awards follow the records of missions.
enum class AwardCounting {
    BestOnly,   // each record counts once, with the best it has earned
    EachAward,  // every award counts, a failure mark never
    EachMark,   // the same, with failure marks
};
void RecordAward(std::int32_t& record, AwardCounts& counts, int award, AwardCounting counting);

void UpdateMissionRecord(const FlightResult& flight, int award);
