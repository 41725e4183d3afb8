// What objects are called on the panel and on the map, in the colours of their sides.
// FormatObjectName (player/reports.h) returns the whole names.
#pragma once

#include <string_view>

#include "world/records.h"

// Returns the name of a type that is no craft: a warhead, a mine, a buoy or the like.
std::string_view GetOtherTypeName(int object_type);
// Returns the number that follows the group's name, or 0 if the craft is shown without one.
int GetCraftNumberInGroup(int flight_group, const CraftRecord& craft);
