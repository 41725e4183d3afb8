// Who still flies this mission.
#pragma once

void NoteActivePlayers();  // in local_flight: how many fly or watch
// Ends the mission once nobody flies any more, and returns whether it is over.
bool CheckSessionOver();
// Notes for the debriefing that the player left before the end.
void MarkPlayerGone(int player);
