// How objects move, age and fall apart.
#pragma once

#include <algorithm>
#include <cstdint>

#include "base/fixmath.h"
#include "world/records.h"

// How far an object of this speed comes in a time.
inline std::int32_t GetTravel(int speed, int ticks)
{
    return static_cast<std::int32_t>(std::int64_t{ticks} * ((speed * 4660 + 128) >> 8) /
                                     kTicksPerSecond);
}

// An angle one turn nearer to its goal, by the shorter way.
inline std::uint16_t TurnToward(std::uint16_t angle, std::uint16_t goal, int turn)
{
    const int rest = static_cast<std::int16_t>(goal - angle);
    return static_cast<std::uint16_t>(angle + std::clamp(rest, -turn, turn));
}

void MoveObjects();
void ApplyObjectVelocity(int row, const Vector32& velocity);
void UpdateMineGun(int row);

void UpdateCraftMotion();
void ApproachSpeed(int row, int target_speed, bool allow_braking, std::uint16_t throttle);
// At its present energy settings; full throttle when the craft is slower than that.
std::uint16_t GetThrottleForSpeed(const CraftRecord& craft, int speed);
void Accelerate(int row, int per_second);
void Decelerate(int row, int per_second);

int RandomModulo(int n);
int GiveRandomSign(int value);
void SpawnCraftDebris(int row, bool all);
int TearOffComponent(int row, int component);  // the piece that flies off; the rest burns
int SpawnDebrisPiece(int row, int component);
int SpawnExplosion(int row);
int SpawnBurningPiece(int row);
void SpawnSpaceDust();

void AnimateObjects();
