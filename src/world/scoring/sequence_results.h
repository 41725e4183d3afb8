// A mission may be part of a campaign, a tournament or a battle: these add it up.
#pragma once

#include "world/scoring/flight_result.h"

void UpdateSequence(const FlightResult& flight);
