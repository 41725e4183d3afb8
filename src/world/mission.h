// From a mission file to a living world: loading, setting up, arrivals, waves, craft.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "world/mission_records.h"
#include "world/records.h"

// Fills the mission's records and tables. An empty string, or what is wrong with the file.
std::string LoadMissionFile(std::string_view name);
bool SetupMission(std::string_view name);
void CreateInitialFlightGroups();

void CheckFlightGroupArrivals();
void CheckFlightGroupWaves(int group);
int ArriveFlightGroup(int group, int member);  // member -1: all of them
bool HasFreeCraftSlots(int group);
bool CreateFighterGroup(int group, int member);
int CreateOtherGroup(int group, int member);
Vector32 FormationPoint(int group, int member, int leader_row);
int GetRemainingCraft(int group);

// A player's hand on a craft of the groups that are his.
bool TakeOverFlightGroupCraft(int player, int start_row, int serial,
                              bool reset);  // true: flies one
bool ReleasePlayerCraft(int player, bool only_if_others, bool give_orders);
void CopyCraftStatusToPlayer(int player);
void MapNetworkPlayers();

// The training course.
void BuildTrainingCourse();
void SetCourseLevel(int level);
void UpdateTrainingCourse();
bool SegmentPassed(int row);
void RecordCoursePosition();
