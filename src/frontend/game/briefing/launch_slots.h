// The slots by which the flight knows who flies what, and which bring the results back. They are
// part of the pilot's record.
#pragma once

void ResetLaunchSlots();  // when a game is set up: no players, no results
void BuildLaunchSlots();  // from the lobby's tables, once all craft are chosen

// Before another flight with the same slots; and with the choices taken back, too.
void ClearLaunchResults();
void ClearLaunchChoices();
