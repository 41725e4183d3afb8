// Adds a mission's results to the campaign, tournament or battle that it is part of.
#pragma once

#include "world/scoring/flight_result.h"

void UpdateSequence(const FlightResult& flight);
