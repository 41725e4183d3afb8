// Turns, rolls, climbs, dives and weaves that shake off an attacker or bring the craft round for a
// new pass. They look at nobody's position, only at headings, timers and random numbers.
#include "ai/manoeuvre_handlers.h"
#include "ai/steering.h"
#include "ai/target_search.h"

namespace {

constexpr int Seconds(int n)
{
    return n * kTicksPerSecond;
}

int DrawSeconds(int mask, int least)
{
    return Seconds((GetGameRandom() & mask) + least);
}

// Returns the time from one correction of a turn to the next.
std::uint16_t GetSteerInterval(const AiContext& ai)
{
    constexpr int kByBand[] = {5, 3, 1};
    return Seconds(kByBand[ai.band]);
}

std::uint16_t GetReferenceHeading(const AiContext& ai)
{
    const int attacker = GetAttacker(ai);
    return attacker == kNoRow ? ai.object.heading : world.objects[attacker].heading;
}

// Turns across the attacker's way, to the side that the phase names.
void TurnInsideHeading(AiContext& ai)
{
    const int side = ai.craft.manoeuvre_phase & 1 ? -0x4000 : 0x4000;
    TurnHardTo(ai, GetReferenceHeading(ai) + side);
    ai.craft.wait_timer = GetSteerInterval(ai);
}

void TurnAwayHeading(AiContext& ai)
{
    const bool attacked = GetAttacker(ai) != kNoRow;
    TurnHardTo(ai, attacked ? GetReferenceHeading(ai) : ai.object.heading - kHalfTurn);
    ai.craft.wait_timer = GetSteerInterval(ai);
}

// Jerks the craft up and to one side, the next time down and to the other.
void WeaveTurn(AiContext& ai)
{
    const int lift = (GetGameRandom() & 0x1f) + 50;
    const int turn = (GetGameRandom() & 0xff) + 0x180;
    const int sign = ai.craft.push.z >= 0 ? -1 : 1;
    ai.craft.push.z = sign * lift;
    TurnHardTo(ai, ai.object.heading + sign * turn);
    ai.craft.wait_timer = kTicksPerSecond / 2;
}

bool EndRoll(AiContext& ai)
{
    ai.craft.roll_mode = kRollReached;
    return true;
}

bool HasReachedAttitude(const CraftRecord& craft)
{
    return craft.roll_mode == kRollReached && craft.pitch_mode == kPitchReached;
}

// Pitches through the vertical before the goal counts as reached.
void PullThrough(CraftRecord& craft, PitchMode mode, std::uint16_t goal, std::uint16_t factor)
{
    craft.pitch_mode = mode;
    craft.pitch_mode_hold = 1;
    craft.pitch_goal = goal;
    craft.pitch_factor = factor;
}

// Pitches away from where the nose points now: down when it is up, else up.
void PitchOver(AiContext& ai, int angle)
{
    CraftRecord& craft = ai.craft;
    const bool nose_up = ai.object.pitch < kLevel;
    craft.pitch_goal = ai.object.pitch + (nose_up ? angle : -angle);
    craft.pitch_mode = nose_up ? kPitchNoseDown : kPitchNoseUp;
    craft.pitch_factor = 0xffff;
    craft.pitch_mode_hold = 0;
}

// Good pilots drop a decoy now and then while they dodge.
void PerhapsLaunchDecoy(AiContext& ai, int chance_mask)
{
    if (ai.flight_group.ai_rank > 2 && (GetGameRandom() & chance_mask) == chance_mask)
        LaunchDecoy(ai);
}

}  // namespace

Manoeuvre ChooseDodge(bool is_on_tail, std::uint16_t chance)
{
    using enum Manoeuvre;
    constexpr Manoeuvre kFromTail[] = {TurnInside, SplitSDive, TurnInside, TurnInside,
                                       Jink,       Jink,       Scissors,   Jink};
    constexpr Manoeuvre kFromElsewhere[] = {Zoom, Dive, SplitSDive, Immelmann};
    return is_on_tail ? kFromTail[chance & 7] : kFromElsewhere[chance & 3];
}

bool TickUntilTimerEnds(AiContext& ai)
{
    return ai.craft.manoeuvre_timer == 0;
}

void StartTurnInsideManoeuvre(AiContext& ai)
{
    ai.craft.manoeuvre_phase = GetGameRandom() & 1;
    TurnInsideHeading(ai);
    ai.craft.manoeuvre_timer = DrawSeconds(7, 10);
}

bool TickTurnInsideManoeuvre(AiContext& ai)
{
    if (ai.craft.manoeuvre_timer == 0) return true;
    if (ai.craft.wait_timer == 0) TurnInsideHeading(ai);
    return false;
}

void StartSplitSManoeuvre(AiContext& ai)
{
    RollTo(ai.craft, kHalfTurn);
    ai.craft.heading_mode = kHeadingIdle;
    PullThrough(ai.craft, kPitchNoseDown, kLevel, 0xffff);
}

void StartSplitSDiveManoeuvre(AiContext& ai)
{
    RollTo(ai.craft, kHalfTurn);
    ai.craft.heading_mode = kHeadingIdle;
    const std::uint16_t goal = (GetGameRandom() & 0x3fff) + kLevel;
    PullThrough(ai.craft, kPitchNoseDown, goal, GetHardTurnRate(ai));
}

bool TickSplitSManoeuvre(AiContext& ai)
{
    return HasReachedAttitude(ai.craft);
}

void StartImmelmannManoeuvre(AiContext& ai)
{
    LevelOut(ai);
    ai.craft.throttle = kFullThrottle;
    ai.craft.manoeuvre_timer = 0;
}

bool TickImmelmannManoeuvre(AiContext& ai)
{
    enum { kLevelling, kOverTheTop, kUpright };
    CraftRecord& craft = ai.craft;
    if (craft.manoeuvre_phase == kUpright) return HasReachedAttitude(craft);
    if (craft.pitch_mode != kPitchReached) return false;
    if (craft.manoeuvre_phase == kLevelling) {
        PullThrough(craft, kPitchNoseUp, kLevel, 0xffff);
        craft.manoeuvre_phase = kOverTheTop;
    } else {
        RollTo(craft, 0);
        craft.heading_mode = kHeadingIdle;
        craft.manoeuvre_phase = kUpright;
    }
    return false;
}

void StartScissorsManoeuvre(AiContext& ai)
{
    TurnHardTo(ai, GetReferenceHeading(ai) - kHalfTurn);
    SpinFrom(ai.craft, GetGameRandom());
    ai.craft.manoeuvre_timer = DrawSeconds(7, 10);
    ai.craft.wait_timer = Seconds(2);
}

bool TickScissorsManoeuvre(AiContext& ai)
{
    CraftRecord& craft = ai.craft;
    if (craft.manoeuvre_timer == 0) return EndRoll(ai);
    if (craft.wait_timer != 0) return false;

    craft.heading_mode = kHeadingTurning;
    craft.heading_goal -= kHalfTurn;
    craft.roll_goal ^= kHalfTurn;
    craft.wait_timer = ScaleByFraction(GetGameRandom(), kTicksPerSecond) + Seconds(2);
    PerhapsLaunchDecoy(ai, 3);
    return false;
}

void StartZoomManoeuvre(AiContext& ai)
{
    ai.craft.throttle = kFullThrottle;
    SpinFrom(ai.craft, GetGameRandom());
    PitchTo(ai.craft, 0x2000 - (GetGameRandom() & 0xfff));
    ai.craft.manoeuvre_timer = DrawSeconds(3, 3);
}

void StartDiveManoeuvre(AiContext& ai)
{
    ai.craft.throttle = kFullThrottle;
    PitchTo(ai.craft, (GetGameRandom() & 0xfff) + 0x5800);
    ai.craft.manoeuvre_timer = Seconds(5);
}

void StartSpeedAwayManoeuvre(AiContext& ai)
{
    ai.craft.throttle = kFullThrottle;
    ai.craft.manoeuvre_timer = Seconds(20);
    WeaveTurn(ai);
}

bool TickSpeedAwayManoeuvre(AiContext& ai)
{
    if (ai.craft.wait_timer == 0) WeaveTurn(ai);
    return ai.craft.manoeuvre_timer == 0;
}

void StartTurnAwayManoeuvre(AiContext& ai)
{
    TurnAwayHeading(ai);
    ai.craft.manoeuvre_timer = Seconds(15);
}

bool TickTurnAwayManoeuvre(AiContext& ai)
{
    if (ai.craft.manoeuvre_timer == 0) return true;
    if (ai.craft.wait_timer == 0) TurnAwayHeading(ai);
    return false;
}

namespace {

std::uint16_t GetSwingInterval(const AiContext& ai)
{
    constexpr int kByRank[] = {8, 6, 5, 3, 2, 1};
    return Seconds(kByRank[ai.flight_group.ai_rank]);
}

}  // namespace

void StartJinkManoeuvre(AiContext& ai)
{
    CraftRecord& craft = ai.craft;
    craft.manoeuvre_phase = GetGameRandom() & 1;
    TurnHardTo(ai, ai.object.heading + (craft.manoeuvre_phase ? kQuarterTurn : -kQuarterTurn));
    PitchOver(ai, 0x3000);
    SpinFrom(craft, GetGameRandom());
    craft.manoeuvre_timer = DrawSeconds(7, 10);
    craft.wait_timer = GetSwingInterval(ai);
}

bool TickJinkManoeuvre(AiContext& ai)
{
    CraftRecord& craft = ai.craft;
    if (craft.manoeuvre_timer == 0) return EndRoll(ai);
    if (craft.wait_timer != 0) return false;

    craft.manoeuvre_phase ^= 1;
    const int turn = (GetGameRandom() & 0xfff) + 0x3000;
    TurnHardTo(ai, ai.object.heading + (craft.manoeuvre_phase ? turn : -turn));
    craft.roll_goal ^= kHalfTurn;
    PitchOver(ai, (GetGameRandom() & 0xfff) + 0x2000);
    craft.wait_timer = GetSwingInterval(ai) + ScaleByFraction(GetGameRandom(), kTicksPerSecond);
    PerhapsLaunchDecoy(ai, 7);
    return false;
}
