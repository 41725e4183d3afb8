// What craft are worth, and the bonus goals that a mission attaches to what happens to them.
#pragma once

// Pays the bonus goals for an event, to a player's score or, with kWholeTeam, to the team's kills.
// Late or partial credit has a higher level, which pays less. Returns the points.
constexpr int kWholeTeam = -1;  // in place of a player
constexpr int kPaidInFull = 1;  // the lowest level
int AwardGoalBonusPoints(int condition, int flight_group, int player, int level, bool special,
                         int team);
// These pay the bonus goals in full into the goal points of all teams, or of one.
void PayGroupBonusGoals(int condition, int flight_group, bool special);
void PayTeamBonusGoals(int condition, int flight_group, bool special, int team);
// Returns the points that an object of any kind is worth.
int GetObjectValue(int row);
constexpr int kCraftPointUnit = 40;  // the table of craft types has their values in this unit
// Returns the points that a craft is worth with the warheads that it still has.
int ComputeCraftValue(int row);
