// The list that drops down over a screen to choose a mission from. It shows what the pilot has
// reached in each.
#pragma once

#include <vector>

#include "frontend/shared/mission_lists.h"
#include "frontend/ui/screens.h"

// Draws the mission's title, which is also the head of the list.
void DrawSelectedMission();
// Runs the button that opens `choice` as the list's popup.
void DoMissionListButton(ScreenFrameFn choice);

// The popup opens the list in its first frame and runs it in each. Locked missions are left out;
// choose gets the one that was clicked.
void OpenMissionList(std::vector<MissionListEntry> missions);
// Closes the popup without a choice.
void CloseMissionList();
void RunMissionList(void (*choose)(const MissionListEntry& mission));
