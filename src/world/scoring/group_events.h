// What has happened to the craft of a flight group, and what no longer can. Triggers and goals go
// by these counters.
#pragma once

#include "world/mission/mission_records.h"

// What happened to a craft, or (-1) no longer holds, in its group's statistics; and for the group's
// special craft in its flags. Objects without a craft record can be nobody special.
void CountGroupEvent(int row, GroupEvent event, int change = 1);
bool IsSpecialCraft(int row);
// A craft is out of the mission: destroyed, jumped out, or aboard a carrier. Counts once.
void RecordCraftRemoved(int row, GroupEvent how);
// Craft that have not come yet never will: they count as gone in this way, and as out of reach of
// whatever might have happened to them. How many they are.
int CountNeverArriving(int flight_group, GroupEvent how);
