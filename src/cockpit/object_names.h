// What objects are called on the panel and on the map, in the colours of their sides. The names
// themselves are asked for by FormatObjectName (player/reports.h).
#pragma once

#include <string_view>

#include "world/records.h"

std::string_view GetOtherTypeName(int object_type);  // of weapons, mines, buoys and the like
int GetCraftNumberInGroup(int flight_group,
                          const CraftRecord& craft);  // 0: it is shown without one
