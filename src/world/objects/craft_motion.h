// Every craft turns toward the angles that its pilot wants and comes to the wanted speed. Players
// turn their craft themselves; only their speed is kept here.
#pragma once

#include <algorithm>
#include <cstdint>

#include "world/records.h"

constexpr int kJumpSpeed = 3600;  // nothing flies faster

// How the motion step turns a craft toward the goals in its record. Nothing sets kRollUnderWay.
enum PitchMode : std::uint8_t { kPitchIdle, kPitchNoseUp, kPitchNoseDown, kPitchReached };
enum RollMode : std::uint8_t { kRollIdle, kRollToGoal, kRollUnderWay, kRollSpin, kRollReached };
enum HeadingMode : std::uint8_t { kHeadingIdle = 0, kHeadingTurning = 2, kHeadingReached = 3 };

// Returns the angle after one turn toward its goal, by the shorter way.
inline std::uint16_t TurnToward(std::uint16_t angle, std::uint16_t goal, int turn)
{
    const int rest = static_cast<std::int16_t>(goal - angle);
    return static_cast<std::uint16_t>(angle + std::clamp(rest, -turn, turn));
}

void UpdateCraftMotion();
// Returns the throttle that gives this speed at the craft's present energy settings, or full
// throttle when the craft is slower than that.
std::uint16_t GetThrottleForSpeed(const CraftRecord& craft, int speed);
void Accelerate(int row, int per_second);
void Decelerate(int row, int per_second);
