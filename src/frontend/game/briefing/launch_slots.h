// The slots that tell the flight who flies what, and that bring each player's results back. They
// are part of the pilot's record.
#pragma once

// Empties the slots and the results when a game is set up.
void ResetLaunchSlots();
// Fills the slots from the lobby's tables, once all craft are chosen.
void BuildLaunchSlots();

// These prepare another flight with the same slots. The second also takes back the choices of
// craft.
void ClearLaunchResults();
void ClearLaunchChoices();
