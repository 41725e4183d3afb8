// Keeping a place beside another craft: with the leader in formation, or beside the craft that is
// escorted. No steering holds the place: the craft is moved aside to it (`push`), a little in every
// step. One that is far away flies there first.
#include <algorithm>

#include "ai/manoeuvre_handlers.h"
#include "ai/steering.h"
#include "world/mission/formations.h"
#include "world/objects/objects.h"
#include "world/objects/type_tables.h"

namespace {

bool IsLarge(int row)
{
    return object_types[world.objects[row].type].size >= 3000;
}

void FlyTo(AiContext& ai, int row, std::uint16_t throttle, std::uint16_t heading_offset = 0)
{
    ai.craft.target_point = world.objects[row].position;
    SteerTowardPoint(ai, heading_offset);
    ai.craft.throttle = throttle;
    ai.craft.push = {};
}

void MatchHeading(AiContext& ai, int row)
{
    const CraftRecord& other = world.craft[row];
    const bool turning = other.heading_mode == kHeadingTurning;
    if (!turning && ai.object.heading == world.objects[row].heading) return;
    ai.craft.heading_goal = turning ? other.heading_goal : world.objects[row].heading;
    const std::uint16_t gentle_rate = ai.skill / 8 + kHalfRate / 2;
    TurnTowardHeading(ai, gentle_rate);
}

// Wingmen fly their leader's type, so his throttle gives them his speed. That of a player says too
// little, for he shifts energy to and from the engines: there the speeds themselves are compared.
void MatchSpeed(AiContext& ai, int row)
{
    if (!world.objects[row].IsFlownByPlayer()) {
        ai.craft.throttle = world.craft[row].throttle;
        return;
    }
    constexpr int kThrottlePerSpeed = 50;
    const int slower_by = world.extensions[row].speed - ai.extension.speed;
    ai.craft.throttle = static_cast<std::uint16_t>(
        std::clamp<int>(ai.craft.throttle + kThrottlePerSpeed * slower_by, 0, kFullThrottle));
}

constexpr int kSameAngle = 0x400;

void MatchPitch(AiContext& ai, int row)
{
    const std::uint16_t pitch = world.craft[row].pitch_command;
    if (GetAngleBetween(ai.craft.pitch_command, pitch) <= kSameAngle) {
        ai.craft.pitch_command = static_cast<std::int16_t>(pitch);
        ai.craft.pitch_mode = kPitchIdle;
    } else {
        PitchTo(ai.craft, pitch);
    }
}

void MatchRoll(AiContext& ai, int row)
{
    const std::uint16_t roll = world.objects[row].roll;
    if (GetAngleBetween(ai.object.roll, roll) <= kSameAngle) {
        ai.object.roll = roll;
        ai.extension.matrix_is_stale = 1;  // but not the forward vector, which a roll leaves
        ai.craft.roll_mode = kRollIdle;
    } else {
        RollTo(ai.craft, roll);
    }
}

void HoldPlace(AiContext& ai, int row, const Vector32& offset)
{
    ai.craft.push = world.objects[row].position - ai.object.position + offset;
}

// Craft are not pushed into their places beside a player who has all but stopped.
bool IsPlayerAtRest(int row)
{
    return world.objects[row].IsFlownByPlayer() && world.extensions[row].speed <= 10;
}

// Holds the member's place in the formation, measured from the leader's and turned with him.
void HoldFormation(AiContext& ai)
{
    const CraftRecord& craft = ai.craft;
    const CraftTypeRecord& type = GetCraftType(craft);
    const auto place_of = [&](int member) {
        return GetFormationOffset(type, craft.formation, member, world.craft[craft.leader].spacing,
                                  kClosestInFlight);
    };
    const Vector32 way = place_of(craft.member) - place_of(0);
    const int divisor = GetFormationDivisor(craft.formation);
    const Vector32 offset =
        ObjectLocalToWorld(craft.leader, way.x / divisor, way.y / divisor, way.z / divisor);
    HoldPlace(ai, craft.leader, offset * (1 << type.size_shift));  // undoes the halving of sizes
}

// Returns the way from the escorted craft to the escort's place: one of three layers of three rows
// of three places, or the middle.
Vector32 GetEscortOffset(const AiContext& ai, int row)
{
    constexpr int kSpread = 3072, kMiddle = 27;
    const int place = ai.Order().count;  // what an escort order's count means
    if (place >= kMiddle) return {};
    const Vector32 offset = ObjectLocalToWorld(
        row, (place % 3 - 1) * kSpread, (1 - place / 9) * kSpread, (1 - place / 3 % 3) * kSpread);
    return IsLarge(row) ? offset * 16 : offset;
}

}  // namespace

bool TickFollowLeaderManoeuvre(AiContext& ai)
{
    const int leader = ai.craft.leader;
    if (!GetCraft(leader) || !IsInUse(leader)) return false;

    const unsigned reach = ai.object.object_class == kCapitalShipClass ? 0x50000 : 0x10000;
    if (GetDirectionBetween(leader, ai.row).distance > reach) {
        FlyTo(ai, leader, kFullThrottle);
        return false;
    }
    MatchHeading(ai, leader);
    MatchSpeed(ai, leader);
    MatchPitch(ai, leader);
    const bool leader_tumbles = world.craft[leader].last_contact != -1;  // he has hit something
    if (!leader_tumbles) MatchRoll(ai, leader);
    if (IsPlayerAtRest(leader))
        ai.craft.push = {};
    else
        HoldFormation(ai);
    return false;
}

bool TickEscortManoeuvre(AiContext& ai)
{
    const int charge = ai.craft.escort_group == kNoFlightGroup
                           ? kNoRow
                           : FindFlightGroupLeader(ai.craft.escort_group);
    if (charge == kNoRow) {
        SteerTowardPoint(ai);  // the plan's waypoint
        ai.craft.throttle = kHalfThrottle;
        return false;
    }
    const unsigned distance = GetDirectionBetween(charge, ai.row).distance;
    const bool is_disabled = world.craft[charge].IsDisabled();
    if (distance > (IsLarge(charge) ? 0x20000u : 0x8000u) || is_disabled) {
        // Circles a craft that lies disabled, and flies straight to any other.
        FlyTo(ai, charge, distance < 0x10000 ? kQuarterThrottle : kFullThrottle,
              is_disabled ? kQuarterTurn : 0);
        return false;
    }
    MatchHeading(ai, charge);
    SetAiThrottleForSpeed(ai, world.extensions[charge].speed);
    MatchPitch(ai, charge);
    MatchRoll(ai, charge);
    if (IsPlayerAtRest(charge))
        ai.craft.push = {};
    else
        HoldPlace(ai, charge, GetEscortOffset(ai, charge));
    return false;
}
