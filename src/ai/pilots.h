// The computer pilots, as the rest of the simulation calls them. A craft's record names its plans
// by their slots in the plan table; the rules compare them as BuiltinPlan.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "ai/builtin_plans.h"
#include "base/fixmath.h"
#include "world/mission/mission_records.h"
#include "world/records.h"

// plan_compiler.cpp
// Loads the plan file of this name. Returns an empty string, or what is wrong with it.
std::string LoadPlans(std::string_view base_name);

// plan_table.cpp
void ResolveBuiltinPlans();  // after LoadPlans: finds the slots of the built-in plans
void IndexBuiltinPlans();    // after every restore of the world: makes GetBuiltinPlan fit it again
BuiltinPlan GetBuiltinPlan(int slot);
std::uint8_t GetPlanSlot(BuiltinPlan plan);
int FindPlanSlot(std::string_view name);  // slot; 0 when there is none

// These return the plans that a leader and the followers fly for a group's order.
BuiltinPlan GetLeaderPlan(int order_code);
BuiltinPlan GetFollowerPlan(int order_code);
// Returns the throttle for the order's speed.
std::uint16_t GetOrderThrottle(const MissionOrder& order);
// Returns the throttle with which a craft under this order begins.
std::uint16_t GetStartThrottle(const MissionOrder& order);

// plan_driver.cpp
void UpdatePilots();           // lets those pilots decide whose time has come
void StartCraftPlan(int row);  // the current one
// Makes the plan the current one, and starts it.
void StartCraftPlan(int row, BuiltinPlan plan);

// ai_context.cpp
void SetGroupFormation(int group, int formation, int spacing);
int FindFlightGroupLeader(int group);                 // kNoRow: none
Direction GetDirectionBetween(int row_a, int row_b);  // heading, pitch and exact distance
std::uint32_t EstimateDistanceBetween(int row_a, int row_b);

// target_search.cpp
// Finds the nearest living target within the reach of a mine, measured from `from`, or kNoRow.
int FindTargetNearMine(int row, const TargetCriteria& criteria, const Vector32& from,
                       bool only_working);
// Says whether the target is what that order of the craft's group is about.
bool IsOrderTarget(int row, int order, int target_row);
// Says whether one of the group's orders that this plan flies is about the target.
bool HasOrderAbout(int row, BuiltinPlan leader_plan, int target_row);
