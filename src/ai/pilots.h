// The computer pilots, as the rest of the simulation calls them.
#pragma once

#include <cstdint>
#include <string_view>

#include "base/fixmath.h"
#include "world/records.h"

bool LoadPlans(std::string_view base_name);
void ResolveBuiltinPlans();
int FindPlanIndex(std::string_view name);           // slot; 0 when there is none
bool IsPlanNamed(int slot, std::string_view name);  // for rare use; pilots compare BuiltinPlan
int GetLeaderPlan(int order_code);                  // slots of the plans of a group's order
int GetFollowerPlan(int order_code);

void UpdatePlanTimers();
// Loads the craft into the pilots' context and starts its current plan.
void StartCraftPlan(int row, int stagger);
void StartCraftPlan(int row, int plan, int stagger);  // makes it the current one first
void SetGroupFormation(int group, int formation, int spacing);
int FindFlightGroupLeader(int group);  // kNoRow: none
void ReleaseMissionLists();
int FindTargetByCriteria(int row, int kind_a, int value_a, bool either, int kind_b, int value_b);
int ChooseTargetComponent(int row);
bool IsOrderTarget(int row, int target_row);
bool SelectOrderByCode(int row, int plan_place, int target_row);

Direction ObjectDistance(int row_a, int row_b);  // heading, pitch and exact distance
std::uint32_t ApproxObjectDistance(int row_a, int row_b);
