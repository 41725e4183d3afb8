// After the flight: score, promotion, and the tables that the debriefing and the pilot's career
// show.
#pragma once

// Writes the flight's results into the pilot's record.
void ScoreMission();

// Returns the sum of the team's points for goals and for kills.
int GetTeamScore(int team);
