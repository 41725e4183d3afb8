#include "ai/steering.h"

#include <algorithm>
#include <cstdlib>

#include "world/combat/shots.h"
#include "world/combat/weapons.h"
#include "world/objects/craft_motion.h"
#include "world/objects/object_motion.h"
#include "world/objects/type_tables.h"

void TurnTowardHeading(AiContext& ai, std::uint16_t rate)
{
    constexpr int kNearEnough = 0x300;
    CraftRecord& craft = ai.craft;
    if (GetAngleBetween(ai.object.heading, craft.heading_goal) > kNearEnough) {
        craft.heading_mode = kHeadingTurning;
        craft.heading_effort = rate;
        return;
    }
    ai.object.heading = craft.heading_goal;
    ai.extension.MarkTurned();
    craft.heading_mode = kHeadingReached;
}

void TurnHardTo(AiContext& ai, std::uint16_t heading)
{
    ai.craft.heading_goal = heading;
    TurnTowardHeading(ai, GetHardTurnRate(ai));
}

void PitchTo(CraftRecord& craft, std::uint16_t pitch)
{
    craft.pitch_goal = pitch;
    craft.pitch_effort = kFullRate;
    craft.pitch_mode =
        static_cast<std::uint16_t>(craft.pitch_command) < pitch ? kPitchNoseDown : kPitchNoseUp;
    craft.pitch_mode_hold = 0;
    craft.climb_mode = craft.descent_mode = 0;
}

void RollTo(CraftRecord& craft, std::uint16_t roll)
{
    craft.roll_mode = kRollToGoal;
    craft.roll_effort = kFullRate;
    craft.roll_goal = roll;
}

void StartSpin(CraftRecord& craft, std::uint16_t roll_goal)
{
    craft.roll_mode = kRollSpin;
    craft.roll_effort = kFullRate;
    craft.roll_goal = roll_goal;
}

void LevelOut(AiContext& ai)
{
    CraftRecord& craft = ai.craft;
    PitchTo(craft, kLevel);
    if (craft.pitch_command == kLevel) craft.pitch_mode = kPitchReached;
    RollTo(craft, 0);
    craft.heading_mode = kHeadingIdle;
}

void StopTurning(CraftRecord& craft)
{
    craft.roll_mode = kRollIdle;
    craft.pitch_mode = kPitchIdle;
    craft.heading_mode = kHeadingIdle;
}

Direction SteerTowardPoint(AiContext& ai, std::uint16_t heading_offset)
{
    const Direction aim = GetDirectionToTargetPoint(ai);
    ai.craft.heading_goal = aim.heading + heading_offset;
    TurnTowardHeading(ai, GetSteerRate(ai));
    PitchTo(ai.craft, aim.pitch);
    return aim;
}

int GetTurnRadius(const AiContext& ai, std::uint16_t rate)
{
    constexpr int kAnglePerRadian = 10430;
    const int turn_per_second = ScaleByFraction(ai.craft.heading_rate, rate);
    return MulDiv64(GetTravel(ai.extension.speed, kTicksPerSecond), kAnglePerRadian,
                    std::max(turn_per_second, 1));
}

bool IsInsideTurn(const AiContext& ai, const Direction& aim)
{
    // The craft's course is a tangent to the circle on which it turns. A point at this angle to the
    // course lies inside the circle when it is nearer than the chord, 2 r sin(angle).
    const int radius = GetTurnRadius(ai, GetSteerRate(ai));
    const std::uint16_t angle = GetAngleBetween(aim.heading, ai.object.heading);
    const std::uint16_t part = angle < kQuarterTurn ? SinFixed(angle) : 0xffff;  // else all of it
    return aim.distance < 2 * static_cast<std::uint32_t>(MulFraction32(radius, part));
}

namespace {

// Returns the type of shot that the pilot will fire at his target: ion bolts to disable it.
int GetShotKind(const AiContext& ai)
{
    if (ai.MissionPlan() == BuiltinPlan::disableldr1pln && ai.craft.target_chosen) return kIonBolt;
    return std::max<int>(ai.craft.bank_kind[0], kTovanBolt);  // 0 without guns
}

// Returns how many steps ahead of a moving target to aim. The best pilots aim where it will be when
// their shots arrive, the worst at where it is.
int GetLead(const AiContext& ai, int target_row)
{
    const ObjectExtension& target = world.extensions[target_row];
    if (target.speed == 0) return 0;

    const std::uint16_t angle =
        GetAngleBetween(world.objects[target_row].heading, ai.object.heading);
    // A target that comes toward the craft counts like one that flees.
    const int along = std::abs(MulCosFixed(static_cast<std::int16_t>(target.speed), angle));
    const int closing = GetWeaponKind(GetShotKind(ai)).speed + ai.extension.speed - along;
    int travel_per_second = closing * 18 + closing / 5;  // 18.2 for a speed of 1
    if (travel_per_second == 0) travel_per_second = 19;  // it divides
    // The lead counts steps, for lasers fly for less than a second. A target that outruns the shots
    // gets none.
    constexpr int kMostSteps = 2000;
    const auto distance = static_cast<int>(GetDirectionBetween(ai.row, target_row).distance);
    const int steps =
        std::clamp(MulDiv64(distance, step.per_second, travel_per_second), 0, kMostSteps);
    return ScaleByFraction(static_cast<std::uint16_t>(steps), ai.skill);
}

void LeadTargetPoint(AiContext& ai, int target_row)
{
    ai.craft.target_point = GetPlaceAfter(target_row, GetLead(ai, target_row));
}

}  // namespace

void PursueTarget(AiContext& ai)
{
    CraftRecord& craft = ai.craft;
    if (craft.manoeuvre == Manoeuvre::RocketAttack || !GetExtension(craft.target_word))
        UpdateTargetPoint(ai);
    else
        LeadTargetPoint(ai, craft.target_word);

    const Direction aim = GetDirectionToTargetPoint(ai);
    craft.heading_goal = aim.heading;
    // In a roll under way, which nothing begins, small corrections wait for a near target.
    if (craft.roll_mode != kRollUnderWay || aim.distance < 0x10000 ||
        GetAngleBetween(ai.object.heading, aim.heading) > kQuarterTurn / 2)
        TurnTowardHeading(ai, GetHardTurnRate(ai));
    if (craft.roll_mode == kRollSpin) craft.roll_mode = kRollIdle;

    if (static_cast<std::uint16_t>(craft.pitch_command) != aim.pitch) {
        PitchTo(craft, aim.pitch);
        craft.throttle = kFullThrottle;
    }
}

void SetAiThrottleForSpeed(AiContext& ai, int speed)
{
    ai.craft.throttle = GetThrottleForSpeed(ai.craft, speed);
}

void LaunchDecoy(AiContext& ai)
{
    const CraftRecord& craft = ai.craft;
    if (craft.countermeasure_kind == kDecoys && craft.countermeasure_count != 0 &&
        craft.countermeasure_cooldown == 0)
        LaunchCountermeasure(ai.row);
}
