// From a mission file to a living world: loading, setting up, arrivals, waves, craft.
#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <string_view>

#include "world/mission/mission_records.h"
#include "world/records.h"

// Fills the mission's records and tables. An empty string, or what is wrong with the file.
std::string LoadMissionFile(std::string_view name);
// The same, and fits the mission to the launch; the world is empty then, its clock at 0. With
// no_pilot seats are given out by their numbers, not by the launch screen.
std::string SetupMission(std::string_view name, bool no_pilot = false);
void CreateInitialFlightGroups();

// Arrivals. A member alone arrives in his place of the wave; -1 brings the whole wave.
void CheckFlightGroupArrivals();
void CheckFlightGroupWaves(int group);  // for a player who has lost his craft
void ArriveFlightGroup(int group, int member, bool at_start = false);
bool IsMoreToCome(int group);  // first craft, or further waves
bool HasFreeCraftSlots(int group);
bool CreateFighterGroup(int group, int member, bool at_start = false);
void CreateOtherGroup(int group, int member);
Vector32 FormationPoint(int group, int member, int leader_row);

// A player's hand on a craft of the groups that are his.
bool TakeOverFlightGroupCraft(int player, int start_row, int serial,
                              bool reset);  // true: flies one
bool CanBeTaken(int row, int player);       // a craft that he could fly now
bool ReleasePlayerCraft(int player, bool only_if_others, bool give_orders);
void CopyCraftStatusToPlayer(int player);
Vector32 GetEyeOffset(int row);  // of the pilot's eye from the craft, in the world
void MapNetworkPlayers(std::span<const std::int32_t> ids);  // of the session's players, by slot

// The training course: a ring of twelve gates, in the rows from 1 on.
constexpr int kFirstGate = 1, kGates = 12;
void BuildTrainingCourse();
void SetCourseLevel(int level);
void UpdateTrainingCourse();
int GetCourseGate();        // the row of the gate that was passed last
int GetNextGate(int gate);  // in the ring
bool SegmentPassed(int row);
void RecordCoursePosition();
void ReturnToCourse(int row);  // after a collision: stopped, where it was three steps ago
