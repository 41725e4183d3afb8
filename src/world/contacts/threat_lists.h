// Which objects could reach a row soonest. Times count down each step; a pair is tested when its
// time has come, and a list is built anew when something that did not fit into it may be near.
#pragma once

// Says whether a craft is attached to another, or sets something down. Large craft meet nothing
// then, and keep no list.
bool IsTiedUp(int row);

// Has the row's list built anew at the next pass. An object that never moves has no list; it
// enters the lists of the players' craft instead.
void RefreshThreatLists(int row);
// Does the same for every row that stands in this row's list.
void RefreshThreatListsNearby(int row);

// Brings the entry for `other` in the row's own list up to date, unless neither can move.
void UpdateThreatEntry(int row, int other);
void RemoveThreatEntry(int row, int other);
// Builds the row's list, and puts the row into the lists of those who may run into it.
void BuildThreatLists(int row);
