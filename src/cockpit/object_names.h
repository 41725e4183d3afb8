// What objects are called on the panel and on the map, in the colours of their sides.
#pragma once

#include <string_view>

#include "world/records.h"

// Style: 1 the type, 2 the flight group, 3 both, 4 more: a colon after the type. The name lasts
// until the next one is made.
std::string_view FormatObjectName(int row, int style);

int GetCraftNumberInGroup(int flight_group,
                          const CraftRecord& craft);  // 0: it is shown without one
