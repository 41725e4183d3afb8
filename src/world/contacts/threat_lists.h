// Which objects could reach a row soonest. Times count down each step; a pair is tested when its
// time has come, and a list is built anew when something that did not fit into it may be near.
#pragma once

void RefreshThreatLists(int row);
void RefreshThreatListsOfGroup(int row);

// Brings the entry for `other` in the row's own list up to date.
void UpdateThreatEntry(int row, int other);
void RemoveThreatEntry(int row, int other);
void UpdateThreatListsByClass(int row);
