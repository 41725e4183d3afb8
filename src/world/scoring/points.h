// What craft are worth, and the bonus goals that a mission attaches to what happens to them.
#pragma once

// Bonus goals that pay for each event, to a player's score or (-1) to his team's kills. The level
// is 1 for the first or only one to whom the event is due; later ones get less. Returns the points.
int AwardGoalBonusPoints(int condition, int flight_group, int player, int level, bool special,
                         int team);
void PayGroupBonusGoals(int condition, int flight_group, bool special);
void PayTeamBonusGoals(int condition, int flight_group, bool special, int team);
int GetCraftValue(int row);      // of any object of a group
int ComputeCraftValue(int row);  // of a craft, with the warheads that it still has

int MissionSeconds(int hours, int minutes, int seconds);
