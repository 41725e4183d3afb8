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
    constexpr Sector kSectors[] = {Ahead, Beside, Beside, Behind, Behind, Beside, Beside, Ahead};
    const std::uint16_t bearing = ObjectDistance(ai.row, row).heading - ai.object.heading;
    return kSectors[bearing >> 13];
}

// How a pilot dodges a warhead.
struct WarheadDrill {
    Manoeuvre ahead, elsewhere;
    bool swift_ones_too;  // notices swift missiles from afar as well
    bool prolong_jammer;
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
        if (row == ai.row || !IsCraft(row) || object.IsFlownByPlayer() ||
            object.object_class != kFighterClass || !IsHostile(ai.row, row) ||
            !IsObjectWithinRange(ai, row, kRanges[ai.band]))
            continue;
        const Direction toward_us = ObjectDistance(row, ai.row);
        if (GetAngleBetween(toward_us.heading, object.heading) < 0x2000 &&
            GetAngleBetween(toward_us.pitch, object.pitch) < 0x2000)
            return row;
    }
    return kNoRow;
}

int GetTopSpeed(int row)
{
    constexpr int kOfShots = 900;
    return GetCraft(row) ? GetCraftType(world.craft[row]).top_speed : kOfShots;
}

Manoeuvre AnswerAttacker(const AiContext& ai, int attacker)
{
    const std::uint16_t chance = GetGameRandom();
    switch (GetSector(ai, attacker)) {
        case Sector::Beside:
            return IsObjectWithinRange(ai, attacker, 0x2000) && chance < 0x4000
                       ? Manoeuvre::TurnInside
                       : ChooseDodge(false, chance);
        case Sector::Ahead:
            return chance > 0x8000 ? Manoeuvre::HeadOnAttack : ChooseDodge(false, chance);
        default:
            return GetTopSpeed(ai.row) >= GetTopSpeed(attacker) &&
                           !IsObjectWithinRange(ai, attacker, 0x8001)
                       ? Manoeuvre::SpeedAway
                       : ChooseDodge(true, chance);
    }
}

// Returns who threatens the craft: as recorded, or a pilot who has just turned up; kNoRow if nobody
// does.
int FindThreat(AiContext& ai)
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
    const int attacker = FindThreat(ai);
    if (attacker != kNoRow) StartManoeuvre(ai, AnswerAttacker(ai, attacker));
    return false;
}

// During an attack only warheads are dodged, and players when the craft is weak.
bool AvoidHitOrder(AiContext& ai)
{
    const int object_class = ai.object.object_class;
    if (IsShipClass(object_class) || !ai.FliesPlanManoeuvre()) return false;
    if (GetAttacker(ai) == kNoRow && DodgeWarhead(ai, kAttackDrill)) return false;
    const int attacker = FindThreat(ai);
    if (attacker == kNoRow || object_class == kTransportClass) return false;

    const CraftRecord& craft = ai.craft;
    const bool is_weak =
        ((craft.systems_working & kShieldBit) && craft.front_shield < 500) || craft.IsHullWeak();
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
    constexpr int kHoldRanges[] = {0x8000, 0xc000, 0xe000};
    const int attacker = ai.craft.attacker_row;
    if (attacker == kNoRow || ai.FliesPlanManoeuvre()) return false;
    const bool threatens =
        GetShot(attacker)
            ? IsHomingOn(attacker, ai.row)
            : IsInUse(attacker) && IsObjectWithinRange(ai, attacker, kHoldRanges[ai.band] + 1);
    if (!threatens) ai.craft.attacker_row = kNoRow;
    return !threatens;
}

bool AvoidStarshipOrder(AiContext& ai)
{
    constexpr int kLookAhead = 6;  // seconds
    CraftRecord& craft = ai.craft;
    if (craft.manoeuvre == Manoeuvre::AvoidStarship && craft.wait_timer == 0) return true;
    const int threat = PredictCollision(ai.row, kLookAhead);
    if (threat == kNoRow || threat == ai.row || threat == craft.carried_row) return false;
    // A run at a ship comes close on purpose, but these are too long to pull up from.
    const int type = world.objects[threat].type;
    if (threat == craft.target_word && type != kAurochs && type != kSeawall) return false;

    craft.heading_goal = ai.object.heading + (craft.member % 2 == 0 ? -kQuarterTurn : kQuarterTurn);
    craft.pitch_goal =
        ai.object.pitch + (craft.pitch_goal <= kLevel ? kQuarterTurn : -kQuarterTurn);
    StartManoeuvre(ai, Manoeuvre::AvoidStarship);
    if (!GetCraft(threat)) craft.wait_timer = ((GetGameRandom() & 3) + 3) * kTicksPerSecond;
    return false;
}
