// The list that drops down over a screen to choose a mission from. It shows what the pilot has
// reached in each.
#pragma once

#include <vector>

#include "frontend/shared/mission_lists.h"
#include "frontend/ui/screens.h"

void DrawSelectedMission();                      // its title, which is also the head of the list
void DoMissionListButton(ScreenFrameFn choice);  // opens the popup that runs the list

// The popup opens the list in its first frame and runs it in each. Locked missions are left out;
// choose gets the one that was clicked.
void OpenMissionList(std::vector<MissionListEntry> missions);
void CloseMissionList();  // when there is something more important
void RunMissionList(void (*choose)(const MissionListEntry& mission));
