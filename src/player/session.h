// Who still flies this mission.
#pragma once

void NoteActivePlayers();  // in local_flight: how many fly or watch
// Also ends the mission once nobody flies any more.
bool IsSessionOver();
// Notes for the debriefing that the player left before the end.
void MarkPlayerGone(int player);
