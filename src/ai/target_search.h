// Whom to attack, to protect, to escort, to board. The criteria come from the group's mission
// order; its first pair is always tried before the second.
#pragma once

#include "ai/ai_context.h"

// From so near, pilots see a player whose craft is veiled (IsVeiled).
constexpr std::uint32_t kSeesThroughVeil = 0x4000;

// The orders of these plans name the targets themselves, not whom they threaten or escort.
constexpr PlanSet kAttackingPlans = {BuiltinPlan::capfreeldr1pln, BuiltinPlan::disableldr1pln,
                                     BuiltinPlan::kamikaze1pln};
constexpr PlanSet kBoardingPlans = {BuiltinPlan::boardtogivepln,     BuiltinPlan::boardtotakepln,
                                    BuiltinPlan::boardtoexchangepln, BuiltinPlan::boardtocapturepln,
                                    BuiltinPlan::boardtodestroypln,  BuiltinPlan::boardtopickuppln,
                                    BuiltinPlan::boardtocontactpln,  BuiltinPlan::boardtorepairpln};

struct SearchRules {
    bool only_working = false;       // the order is to disable: neither disabled nor own captives
    bool with_room = false;          // not those that enough others attack already
    bool in_reach = false;           // only those within a distance that grows with skill
    bool near_enemies = false;       // only hostile ones within 1.6 km
    const Vector32* from = nullptr;  // where to measure the way to craft from, if not the searcher
};

bool IsTargetAlive(int searcher_row, int row);  // false for waypoints
bool IsHostile(int searcher_row, int row);      // by the team that the candidate's group belongs to
// Says whether the row is a player's craft on the searcher's side. Pilots who defend a friend do
// not turn on it: its hit may have been a stray bolt.
bool IsFriendlyPlayer(int searcher_row, int row);
bool IsCaptor(const AiContext& ai, int row);  // on the side of those who have captured the craft
// Says whether the craft is neither disabled nor a captive of the searcher's team.
bool IsWorking(int searcher_row, int row);
bool MayPilotsTarget(int extra_row);  // mines, buoys and the like that pilots may target
bool MatchesCriteria(int row, const TargetCriteria& criteria);
// Says whether a wingman may join in an attack on the target. He goes a third farther for his
// leader's prey than for one that he has found himself.
bool MayJoinAttackOn(const AiContext& ai, int row);
// Says whether one more attacker may go for the craft. The limit is higher for an only candidate.
bool HasAttackerRoom(int row, bool is_only_one = false);

// Returns the craft's recorded attacker if that still exists, or kNoRow.
int GetAttacker(int row);
inline int GetAttacker(const AiContext& ai)
{
    return GetAttacker(ai.row);
}
// A threat is in an attack run at the craft, is its attacker or the last who hit it, or is a player
// who aims at it.
bool IsThreatTo(int row, int other);

// Finds the craft's next prey by what the plan calls for: the order's targets themselves, those who
// escort them, or those who threaten them. It is in reach, and has room for another attacker.
int FindOrderTarget(const AiContext& ai, int order, BuiltinPlan plan);
int FindOrderEscorter(const AiContext& ai, int order, const SearchRules& rules);
int FindOrderThreat(const AiContext& ai, int order, const SearchRules& rules);
int FindOrderBoardingTarget(const AiContext& ai, int order);
// Returns the group of the nearest object to escort, or kNoFlightGroup.
int FindEscortGroup(const AiContext& ai);
bool HasOrderTarget(const AiContext& ai, int order);  // one that FindOrderTarget finds
bool HasOrderBoardingTarget(const AiContext& ai, int order);
// These say whether a target of the present order is in the world, however far away, and whether
// one is still to come.
bool IsOrderTargetPresent(const AiContext& ai);
bool IsOrderTargetToCome(const AiContext& ai);

// Returns the part of the hull to aim at: of the flagship the nearest, of other craft any.
int ChooseTargetComponent(const AiContext& ai, int row);
