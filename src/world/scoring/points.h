// What craft are worth, and the bonus goals that a mission attaches to what happens to them.
#pragma once

// Pays the bonus goals for an event, to a player's score or, with player -1, to the team's kills.
// Level 1 pays in full; higher levels, for later or partial credit, pay less. Returns the points.
int AwardGoalBonusPoints(int condition, int flight_group, int player, int level, bool special,
                         int team);
void PayGroupBonusGoals(int condition, int flight_group, bool special);
void PayTeamBonusGoals(int condition, int flight_group, bool special, int team);
// Returns the points that any object of a group is worth.
int GetCraftValue(int row);
// Returns the points that a craft is worth with the warheads that it still has.
int ComputeCraftValue(int row);
