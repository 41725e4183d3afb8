// The slots that tell the flight who flies what, and that bring each player's results back. They
// are part of the pilot's record.
#pragma once

// Empties the slots and the results when a game is set up.
void ResetLaunchSlots();
// Makes the pilot's record ready for the flight, once all craft are chosen: fills the slots from
// the lobby's tables, clears the last results, and chooses the career that the flight counts for.
void BuildLaunchSlots();

// Forgets how the last flight went. The slots keep who flies what.
void ClearLaunchResults();
// Clears the slots' choices of craft, and their players' results.
void ClearLaunchChoices();
