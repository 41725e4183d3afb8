// What the instruments tell of the player's target. In a game of teams an enemy keeps his secrets
// until somebody has had a look at him.
#pragma once

#include <string_view>

bool IsConcealed(int row);   // an enemy whom nobody has looked at
bool KeepsSecrets(int row);  // ... in a game of teams
int GetTargetNameStyle(int row);

// The cargo, or why it is not named. The code changes with the text.
struct CargoLine {
    int code;
    std::string_view text;
};
CargoLine GetCargoLine(int row);

// The slot of the plan that a computer pilot seems to fly: a craft that stands about on its way
// home waits. player/wingmen.h has the text for it.
int GetShownPlan(int row);
