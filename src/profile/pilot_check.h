// The one check of a pilot's numbers and texts, made where they are read. Whoever uses the record
// afterwards may index tables with its codes and add up its counters.
#pragma once

#include <string>

#include "profile/pilot_record.h"

// Puts right what is out of range. Returns the first such value in words, or nothing.
std::string MendPilotRecord(PilotRecord& record);
// Holds numbers at their limits that a flight has brought beyond them.
void HoldPilotRecord(PilotRecord& record);
