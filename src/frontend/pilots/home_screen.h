// The home screen: the list of pilots, and the records of the current one.
#pragma once

// Draws the backdrop of the current page and career. Call it when they have changed, and after a
// film.
void DrawHomeBackdrop();

// Selects the game that was set up last in the current career.
void TakeCareerSelection();

// ---- pilot_roster.cpp

// Runs the list of pilots at the right, with its field for a new one. Returns true when the records
// must be read again: a pilot was chosen, created or deleted.
bool DoPilotRoster(int frame);
