// What the instruments tell of the player's target. In a melee of several players an enemy craft
// keeps its secrets until the player's team has identified it.
#pragma once

#include <string_view>

bool IsConcealed(int row);   // True for an enemy that the team has not identified.
bool KeepsSecrets(int row);  // True for a concealed craft in a melee of several players.
int GetTargetNameStyle(int row);

// The text names the cargo, or says that it is unknown or none. The code changes with the text.
struct CargoLine {
    int code;
    std::string_view text;
};
CargoLine GetCargoLine(int row);

// Returns the target of whoever flies the craft, a player or a computer pilot: a row, kNoRow, or
// for a computer pilot also kStartPointWord + a waypoint.
int GetPilotsTarget(int row);

// Returns the slot of the plan that a computer pilot seems to fly: a craft that stands still on its
// way home is shown as waiting. GetActivityText has the text for it.
int GetShownPlan(int row);
