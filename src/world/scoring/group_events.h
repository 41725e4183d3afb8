// What has happened to the craft of a flight group, and what no longer can. Triggers and goals go
// by these counters.
#pragma once

#include "world/mission/mission_records.h"

// Counts in the group's statistics what has happened to a craft. With -1 it takes back what no
// longer holds. The group's special craft also sets a flag.
void CountGroupEvent(int row, GroupEvent event, int change = 1);
bool IsSpecialCraft(int row);  // never for an object without a craft record
// Records that a craft is out of the mission: destroyed, jumped out, or aboard a carrier. Only the
// first call for a craft counts.
void RecordCraftRemoved(int row, GroupEvent how);
// Writes off the group's craft that have not come yet: they count as gone in this way, and nothing
// else can happen to them any more. Returns how many they are.
int WriteOffUnarrived(int flight_group, GroupEvent how);
