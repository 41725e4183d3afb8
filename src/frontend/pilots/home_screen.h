// The home screen: the Register of pilots, and the records of the current one.
#pragma once

void DrawRegistrationBackdrop();  // once what it shows has changed, or another picture was there

// The list of pilots at the right, with its field for a new one. True when another pilot, or
// nobody, has become the current one.
bool DrawPilotRoster(int frame);

// The game that was set up last in the current career is the one to set up next.
void TakeCareerSelection();
