// Runs at a target. A run aims the craft; the orders fire its weapons. It ends close to the target,
// or after too many hits: then the pilot turns away for the next one, or shakes off a pursuer.
#include <algorithm>
#include <limits>

#include "ai/manoeuvre_handlers.h"
#include "ai/steering.h"
#include "ai/target_search.h"
#include "world/combat/craft_systems.h"
#include "world/combat/ship_systems.h"
#include "world/objects/object_motion.h"
#include "world/objects/type_tables.h"

namespace {

// Says whether two angles are within 67 degrees.
bool IsRoughlySame(std::uint16_t a, std::uint16_t b)
{
    return GetAngleBetween(a, b) < 0x3000;
}

bool IsOnCourse(const AiContext& ai)
{
    return IsRoughlySame(ai.object.heading, ai.craft.heading_goal);
}

// Returns how far from the middle of a large target the craft must turn away.
unsigned GetTurningRoom(const AiContext& ai, const SpaceObject& target)
{
    return object_types[target.type].half_size + GetTurnRadius(ai, GetHardTurnRate(ai));
}

// Returns how near a run comes to its target. Large craft are longer along their axis.
unsigned GetBreakOffDistance(const AiContext& ai, const Direction& aim)
{
    constexpr unsigned kByRank[] = {0x1400, 0x1400, 0x1000, 0xc00, 0x900, 0x600};
    const int row = ai.craft.target_word;
    if (row >= kStartPointWord) return kByRank[0];  // a waypoint

    const SpaceObject& target = world.objects[row];
    if (IsLargeCraftClass(target.object_class)) {
        const bool is_among_largest =
            target.type == kFlagship || target.type == kDonjon || target.type == kRoadstead;
        const std::uint16_t angle = GetAngleBetween(aim.heading, target.heading);
        const bool along_axis = angle < 0x2800 || angle > 0x5800;
        const unsigned distance = is_among_largest ? 0xa000 : 0x2000;
        return std::max(along_axis ? 2 * distance : distance, GetTurningRoom(ai, target));
    }
    const bool is_oncoming = GetAngleBetween(ai.object.heading, target.heading) > kQuarterTurn ||
                             GetAngleBetween(ai.object.pitch, target.pitch) > kQuarterTurn;
    const unsigned distance = kByRank[ai.flight_group.ai_rank];
    return is_oncoming ? 2 * distance : distance;
}

// Returns how many hits end a run.
int GetHitAllowance(const AiContext& ai)
{
    const CraftRecord& craft = ai.craft;
    const int allowance = GetCraftType(craft).hits_to_break_off;
    if (!(craft.systems_fitted & kShieldBit)) return allowance;  // they press on, however weak
    if (craft.IsHullWeak()) return 1;
    return craft.front_shield < GetShieldMaximum(craft) / 8 ? allowance / 2 : allowance;
}

// Returns the row of the pilot who has just hit this craft, if he flies a fighter; else kNoRow.
int GetFighterWhoHit(const AiContext& ai)
{
    const int shooter = ai.craft.last_shooter;
    return GetCraft(shooter) && IsInUse(shooter) &&
                   world.objects[shooter].object_class == kFighterClass
               ? shooter
               : kNoRow;
}

void ShakeOff(AiContext& ai, int shooter)
{
    const bool is_on_tail = IsRoughlySame(world.objects[shooter].heading, ai.object.heading) &&
                            IsRoughlySame(world.objects[shooter].pitch, ai.object.pitch);
    if (is_on_tail) LaunchDecoy(ai);
    ai.craft.attacker_row = static_cast<std::uint16_t>(shooter);
    StartManoeuvre(ai, ChooseDodge(is_on_tail, GetGameRandom()));
}

void TurnAwayForNextRun(AiContext& ai)
{
    const int turn = (GetGameRandom() & 0x3fff) + 0x3000;
    const bool left = GetGameRandom() >= 0x8000;
    TurnHardTo(ai, ai.object.heading + (left ? -turn : turn));
    const int target = ai.craft.target_word;
    const bool is_large =
        target < kObjectRows && IsLargeCraftClass(world.objects[target].object_class);
    std::uint16_t pitch = GetGameRandom() & 0x7fff;  // from straight up to straight down
    // Above a hull the craft climbs, below it dives, or it would fly into the hull.
    if (is_large && (pitch > kLevel) == (GetDirectionTo(ai, target).pitch > kLevel))
        pitch = 0x7fff - pitch;
    PitchTo(ai.craft, pitch);

    ai.craft.manoeuvre_timer = is_large ? RandomSeconds(20, 27) : RandomSeconds(2, 5);
    ai.craft.manoeuvre_phase = kTurningAway;
}

void BreakOff(AiContext& ai, bool hit_too_often = false)
{
    ai.craft.warheads_this_run = 0;
    ai.craft.lock_ticks = 0;
    const int shooter = hit_too_often ? GetFighterWhoHit(ai) : kNoRow;
    if (shooter != kNoRow)
        ShakeOff(ai, shooter);
    else
        TurnAwayForNextRun(ai);
    ai.craft.throttle = kFullThrottle;
}

// Good pilots stay behind a target instead of flying past it. They still close in: at a distance
// that never changes, a pair of guns may miss it on both sides for ever.
std::uint16_t GetThrottleBehind(const AiContext& ai, int target_row)
{
    constexpr int kFaster = 20;
    if (ai.flight_group.ai_rank < kAce ||
        !IsRoughlySame(ai.object.heading, world.objects[target_row].heading))
        return kFullThrottle;
    const int speed = world.extensions[target_row].speed + kFaster;
    return speed < ai.craft.own_top_speed
               ? DivToFraction(static_cast<std::uint16_t>(speed),
                               static_cast<std::uint16_t>(ai.craft.own_top_speed))
               : kFullThrottle;
}

std::uint16_t GetRunThrottle(const AiContext& ai, unsigned distance)
{
    constexpr std::uint16_t kTwoThirds = 0xaaaa;
    if (ai.craft.manoeuvre == Manoeuvre::RocketAttack) return kThreeQuarterThrottle;
    if (!IsOnCourse(ai)) return kTwoThirds;
    if (distance > 0x8000) return kFullThrottle;
    const int target = ai.craft.target_word;
    const bool can_move = GetExtension(target) != nullptr;  // mines and the like lie still
    return can_move ? GetThrottleBehind(ai, target) : kHalfThrottle;
}

int GetTicksToCircle(const AiContext& ai)
{
    constexpr int kFullTurn = 0x10000;
    const int turn_per_second = ScaleByFraction(ai.craft.heading_rate, GetHardTurnRate(ai));
    return kFullTurn * kTicksPerSecond / std::max(turn_per_second, 1);
}

// Two pilots who turn after each other would circle for ever. One who has flown a whole circle
// without getting his target ahead of him breaks off and begins anew.
void EndVainCircling(AiContext& ai)
{
    if (IsOnCourse(ai)) ai.craft.manoeuvre_timer = GetTicksToCircle(ai);
    if (ai.craft.manoeuvre_timer == 0) BreakOff(ai);
}

// Pushes the craft away from a wingman who is too close. Who has the higher number gives way; of
// several the lowest number counts.
void KeepClearOfWingmen(AiContext& ai)
{
    constexpr int kTooClose = 1000;
    int lowest_member = ai.craft.member;
    for (int row = 0; row < kCraftRows; ++row) {
        if (!IsCraftPresent(row) || world.objects[row].flight_group != ai.group ||
            world.craft[row].member >= lowest_member || !IsObjectWithinRange(ai, row, kTooClose))
            continue;
        lowest_member = world.craft[row].member;
        ai.craft.push = ai.object.position - world.objects[row].position;
        ai.craft.push.z *= 2;  // rather up or down than aside
    }
}

}  // namespace

void StartAttackManoeuvre(AiContext& ai)
{
    ai.craft.throttle = kFullThrottle;
    ai.craft.manoeuvre_timer = GetTicksToCircle(ai);
    PursueTarget(ai);
}

bool TickAttackManoeuvre(AiContext& ai)
{
    CraftRecord& craft = ai.craft;
    craft.push = {};
    if (craft.manoeuvre_phase == kTurningAway) return craft.manoeuvre_timer == 0;

    const Direction aim = GetDirectionTo(ai, craft.target_word);
    const bool hit_too_often = craft.hits_taken >= GetHitAllowance(ai);
    if (hit_too_often || aim.distance < GetBreakOffDistance(ai, aim)) {
        BreakOff(ai, hit_too_often);
        return false;
    }
    PursueTarget(ai);
    craft.throttle = GetRunThrottle(ai, aim.distance);
    KeepClearOfWingmen(ai);
    EndVainCircling(ai);
    return false;
}

int GetTicksToBreakOff(const AiContext& ai)
{
    const CraftRecord& craft = ai.craft;
    const int target = craft.target_word;
    if (!IsAttackRun(craft.manoeuvre) || craft.manoeuvre_phase == kTurningAway ||
        !IsInUse(target) || !IsLargeCraftClass(world.objects[target].object_class))
        return std::numeric_limits<int>::max();
    const Direction aim = GetDirectionBetween(ai.row, target);
    const int way = static_cast<int>(aim.distance) - static_cast<int>(GetBreakOffDistance(ai, aim));
    const int travel = std::max(GetTravel(ai.extension.speed, kTicksPerSecond), 1);
    return std::max(MulDiv64(way, kTicksPerSecond, travel), 0);
}

bool TickSetUpAttackManoeuvre(AiContext& ai)
{
    PursueTarget(ai);
    ai.craft.throttle = IsOnCourse(ai) ? kFullThrottle : kHalfThrottle;
    return false;
}

void StartHeadOnAttackManoeuvre(AiContext& ai)
{
    SetTarget(ai, GetAttacker(ai));
    ai.craft.manoeuvre_timer = 8 * kTicksPerSecond;
    TickHeadOnAttackManoeuvre(ai);
}

bool TickHeadOnAttackManoeuvre(AiContext& ai)
{
    if (ai.craft.manoeuvre_timer == 0) return true;
    if (IsInUse(ai.craft.target_word)) UpdateTargetPoint(ai);
    SteerTowardPoint(ai);
    ai.craft.throttle = kFullThrottle;
    return false;
}
