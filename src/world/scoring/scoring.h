// After the flight: score, promotion, and the tables that the debriefing and the pilot's career
// show.
#pragma once

void ScoreMission();  // into the pilot's record

int GetTeamScore(int team);  // goals and kills
