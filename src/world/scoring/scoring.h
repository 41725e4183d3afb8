// After the flight: score, promotion, and the tables that the debriefing and the pilot's career
// show.
#pragma once

void ScoreMission();  // into the pilot's record

bool IsTeamGame();           // a melee: teams are ranked, not players
int GetTeamScore(int team);  // goals and kills
