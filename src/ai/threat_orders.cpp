// Orders about what threatens the craft: they notice an attacker, a warhead or a hull in the way,
// begin a dodge, and end it when the threat is gone.
#include "ai/manoeuvre_handlers.h"
#include "ai/orders.h"
#include "ai/steering.h"
#include "ai/target_search.h"
#include "ai/warheads.h"
#include "world/combat/ship_systems.h"
#include "world/contacts/collision.h"
#include "world/objects/type_tables.h"

namespace {

enum class Sector { Ahead, Beside, Behind };

Sector GetSector(const AiContext& ai, int row)
{
    using enum Sector;
    constexpr Sector kEighths[] = {Ahead, Beside, Beside, Behind, Behind, Beside, Beside, Ahead};
    const std::uint16_t bearing = GetDirectionBetween(ai.row, row).heading - ai.object.heading;
    return kEighths[bearing >> 13];
}

// How a pilot dodges a warhead, by where it comes from.
struct WarheadDrill {
    Manoeuvre ahead, elsewhere;
    bool swift_ones_too;  // notices swift missiles from afar as well
    bool prolong_jammer;  // also when it runs already
};
constexpr WarheadDrill kCalmDrill = {Manoeuvre::TurnAway, Manoeuvre::TurnInside, false, true};
constexpr WarheadDrill kAttackDrill = {Manoeuvre::TurnInside, Manoeuvre::Jink, true, false};

bool DodgeWarhead(AiContext& ai, const WarheadDrill& drill)
{
    const int warhead = FindIncomingWarhead(ai, drill.swift_ones_too);
    if (warhead == kNoRow) return false;
    ai.craft.attacker_row = static_cast<std::uint16_t>(warhead);
    StartManoeuvre(ai, GetSector(ai, warhead) == Sector::Ahead ? drill.ahead : drill.elsewhere);
    UseCountermeasure(ai, drill.prolong_jammer);
    return true;
}

// Returns a hostile fighter of the computer's that is near and points at this craft, or kNoRow.
int FindPilotAimingAtUs(const AiContext& ai)
{
    constexpr int kRanges[] = {0x2000, 0x3000, 0x4000};
    if (ai.craft.state != CraftState::Flying) return kNoRow;
    for (int row = 0; row < kCraftRows; ++row) {
        const SpaceObject& object = world.objects[row];
        if (row == ai.row || !IsCraftPresent(row) || object.IsFlownByPlayer() ||
            object.object_class != kFighterClass || !IsHostile(ai.row, row) ||
            !IsObjectWithinRange(ai, row, kRanges[ai.skill_band]))
            continue;
        constexpr int k45Degrees = kQuarterTurn / 2;
        const Direction toward_us = GetDirectionBetween(row, ai.row);
        if (GetAngleBetween(toward_us.heading, object.heading) < k45Degrees &&
            GetAngleBetween(toward_us.pitch, object.pitch) < k45Degrees)
            return row;
    }
    return kNoRow;
}

int GetTopSpeed(int row)
{
    constexpr int kOfShots = 900;
    return GetCraft(row) ? GetCraftType(world.craft[row]).top_speed : kOfShots;
}

Manoeuvre ChooseAnswerTo(const AiContext& ai, int attacker)
{
    constexpr int kOneIn4 = 0x4000, kOneIn2 = 0x8000;
    const std::uint16_t random = GetGameRandom();
    const Sector sector = GetSector(ai, attacker);
    const Manoeuvre dodge = ChooseDodge(sector == Sector::Behind, random);
    switch (sector) {
        case Sector::Beside:
            return IsObjectWithinRange(ai, attacker, 0x2000) && random < kOneIn4
                       ? Manoeuvre::TurnInside
                       : dodge;
        case Sector::Ahead:
            return random > kOneIn2 ? Manoeuvre::HeadOnAttack : dodge;
        default:
            return GetTopSpeed(ai.row) >= GetTopSpeed(attacker) &&
                           EstimateDistance(ai, attacker) > 0x8000
                       ? Manoeuvre::SpeedAway
                       : dodge;
    }
}

// Returns who threatens the craft: as recorded, or a pilot who has just turned up and is recorded
// now; kNoRow if nobody does.
int NoteThreat(AiContext& ai)
{
    const int attacker = GetAttacker(ai);
    if (attacker != kNoRow) return attacker;
    ai.craft.attacker_row = static_cast<std::uint16_t>(FindPilotAimingAtUs(ai));
    return ai.craft.attacker_row;
}

}  // namespace

bool UnderAttackOrder(AiContext& ai)
{
    if (!IsLighterThanTransport(ai.object.object_class) || !ai.FliesPlanManoeuvre()) return false;
    if (GetAttacker(ai) == kNoRow && DodgeWarhead(ai, kCalmDrill)) return false;
    const int attacker = NoteThreat(ai);
    if (attacker != kNoRow) StartManoeuvre(ai, ChooseAnswerTo(ai, attacker));
    return false;
}

// During an attack only warheads are dodged, and players when the craft is weak.
bool AvoidHitOrder(AiContext& ai)
{
    constexpr int kWeakShield = 500;
    const int object_class = ai.object.object_class;
    if (IsShipClass(object_class) || !ai.FliesPlanManoeuvre()) return false;
    if (GetAttacker(ai) == kNoRow && DodgeWarhead(ai, kAttackDrill)) return false;
    const int attacker = NoteThreat(ai);
    if (attacker == kNoRow || object_class == kTransportClass) return false;

    const CraftRecord& craft = ai.craft;
    const bool is_weak =
        ((craft.systems_working & kShieldBit) && craft.front_shield < kWeakShield) ||
        craft.IsHullWeak();
    if (!is_weak) return false;
    if (IsObjectWithinRange(ai, attacker, 0x8000)) LaunchDecoy(ai);
    if (world.objects[attacker].IsFlownByPlayer() && GetCraft(attacker)) {
        StartManoeuvre(ai, Manoeuvre::Jink);
        ai.craft.throttle = kFullThrottle;
    }
    return false;
}

bool OnTailOrder(AiContext& ai)
{
    constexpr Manoeuvre kDodges[] = {Manoeuvre::TurnInside, Manoeuvre::Zoom, Manoeuvre::Scissors,
                                     Manoeuvre::Dive};
    const int attacker = GetAttacker(ai);
    if (attacker != kNoRow && ai.FliesPlanManoeuvre() && GetSector(ai, attacker) == Sector::Behind)
        StartManoeuvre(ai, kDodges[GetGameRandom() & 3]);
    return false;
}

bool StillAttackOrder(AiContext& ai)
{
    constexpr std::uint32_t kWorryRanges[] = {0x8000, 0xc000, 0xe000};
    const int attacker = ai.craft.attacker_row;
    if (ai.FliesPlanManoeuvre()) return false;
    // A destroyed attacker is no longer recorded. Only the way round a hull begins without one.
    if (attacker == kNoRow) return ai.craft.manoeuvre != Manoeuvre::AvoidStarship;
    const bool threatens =
        GetShot(attacker)
            ? IsHomingOn(attacker, ai.row)
            : IsInUse(attacker) && EstimateDistance(ai, attacker) <= kWorryRanges[ai.skill_band];
    if (!threatens) ai.craft.attacker_row = kNoRow;
    return !threatens;
}

bool AvoidStarshipOrder(AiContext& ai)
{
    constexpr int kSecondsAhead = 6;
    CraftRecord& craft = ai.craft;
    if (craft.manoeuvre == Manoeuvre::AvoidStarship && craft.wait_timer == 0) return true;
    const int threat = PredictCollision(ai.row, kSecondsAhead);
    if (threat == kNoRow || threat == ai.row || threat == craft.carried_row) return false;
    // A run at a ship comes close on purpose, but these are too long to pull up from.
    const int type = world.objects[threat].type;
    if (threat == craft.target_word && type != kAurochs && type != kSeawall) return false;

    // Wingmen part to both sides.
    craft.heading_goal = ai.object.heading + (craft.member % 2 == 0 ? -kQuarterTurn : kQuarterTurn);
    craft.pitch_goal =
        ai.object.pitch + (craft.pitch_goal <= kLevel ? kQuarterTurn : -kQuarterTurn);
    StartManoeuvre(ai, Manoeuvre::AvoidStarship);
    if (!GetCraft(threat)) craft.wait_timer = RandomSeconds(3, 6);  // a rock or mine is soon passed
    return false;
}
