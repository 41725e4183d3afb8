// Before the first frame all machines exchange what the world depends on, and then start their
// clocks together. Messages may overtake each other here: each player's progress is noted whenever
// it comes, and a wait ends when all who are still in the session have come so far.
#pragma once

struct GameLetter;

// Both return false when a wait has run out. Alone they only set the local values.
bool StartNetworkGame();
bool StartNetworkClock();

void TakeStartReport(GameLetter& report);
void TakeStartTable(GameLetter& table);
void TakeTaunts(GameLetter& taunts);
void TakeClockRequest(GameLetter& request);
void TakeClockStart(GameLetter& start);
