// The home screen: the Register of pilots, and the records of the current one.
#pragma once

// Draws the backdrop anew. Call it when its content has changed or another picture was there.
void DrawRegistrationBackdrop();

// pilot_roster.cpp: Runs the list of pilots at the right, with its field for a new one. Returns
// true when another pilot, or nobody, has become the current one.
bool DrawPilotRoster(int frame);

// Selects the game that was set up last in the current career.
void TakeCareerSelection();
