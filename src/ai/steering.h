// Turning a point to fly at, or a speed, into the goals that the motion step flies to.
#pragma once

#include <cstdlib>

#include "ai/ai_context.h"
#include "world/objects/craft_motion.h"

constexpr std::uint16_t kQuarterThrottle = 0x4000, kHalfThrottle = 0x8000,
                        kThreeQuarterThrottle = 0xc000;

// How hard a craft turns is a fraction of the fastest that its type can.
constexpr std::uint16_t kHalfRate = 0x8000, kFullRate = 0xffff;

// These return how hard a pilot turns; the rate rises with the pilot's skill.
inline std::uint16_t GetSteerRate(const AiContext& ai)
{
    return ai.skill / 2 + kHalfRate / 2;
}
inline std::uint16_t GetHardTurnRate(const AiContext& ai)
{
    return ai.skill / 2 + kHalfRate;
}

void TurnTowardHeading(AiContext& ai, std::uint16_t rate);  // toward the heading goal
void TurnHardTo(AiContext& ai, std::uint16_t heading);
void PitchTo(CraftRecord& craft, std::uint16_t pitch);  // at full rate, without climb or descent
void RollTo(CraftRecord& craft, std::uint16_t roll);    // at full rate
void StartSpin(CraftRecord& craft, std::uint16_t roll_goal);  // the goal's sign bit: which way
void LevelOut(AiContext& ai);
void StopTurning(CraftRecord& craft);

// Turns toward the target point, or with an offset of kHalfTurn away. Returns where it lies.
Direction SteerTowardPoint(AiContext& ai, std::uint16_t heading_offset = 0);
int GetTurnRadius(const AiContext& ai, std::uint16_t rate);  // at its present speed
// Says whether the craft turns too widely to reach the point from here: it would circle about it
// for ever.
bool IsInsideTurn(const AiContext& ai, const Direction& aim);
void PursueTarget(AiContext& ai);  // leads its aim when the target moves

void SetAiThrottleForSpeed(AiContext& ai, int speed);

inline int GetRoughLength(const Vector32& way)  // the sum along the three axes
{
    return std::abs(way.x) + std::abs(way.y) + std::abs(way.z);
}

// Drops a decoy if the craft has one ready.
void LaunchDecoy(AiContext& ai);
