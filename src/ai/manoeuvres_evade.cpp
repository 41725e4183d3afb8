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

// Returns the time from one correction of a turn to the next.
std::uint16_t GetSteerInterval(const AiContext& ai)
{
    constexpr int kByBand[] = {5, 3, 1};
    return Seconds(kByBand[ai.skill_band]);
}

std::uint16_t GetAttackersHeading(const AiContext& ai)  // the craft's own without an attacker
{
    const int attacker = GetAttacker(ai);
    return attacker == kNoRow ? ai.object.heading : world.objects[attacker].heading;
}

// Turns across the attacker's way, to the side that the phase names.
void TurnAcross(AiContext& ai)
{
    const int side = ai.craft.manoeuvre_phase & 1 ? -kQuarterTurn : kQuarterTurn;
    TurnHardTo(ai, GetAttackersHeading(ai) + side);
    ai.craft.wait_timer = GetSteerInterval(ai);
}

// Turns the way that the attacker flies, or round if nobody attacks.
void Flee(AiContext& ai)
{
    const bool attacked = GetAttacker(ai) != kNoRow;
    TurnHardTo(ai, attacked ? GetAttackersHeading(ai) : ai.object.heading - kHalfTurn);
    ai.craft.wait_timer = GetSteerInterval(ai);
}

// Jerks the craft down and to one side, the next time up and to the other.
void WeaveTurn(AiContext& ai)
{
    const int lift = (GetGameRandom() & 0x1f) + 50;
    const int turn = (GetGameRandom() & 0xff) + 0x180;
    const int sign = ai.craft.push.z >= 0 ? -1 : 1;
    ai.craft.push.z = sign * lift;
    TurnHardTo(ai, ai.object.heading + sign * turn);
    ai.craft.wait_timer = kTicksPerSecond / 2;
}

bool HasReachedAttitude(const CraftRecord& craft)
{
    return craft.roll_mode == kRollReached && craft.pitch_mode == kPitchReached;
}

// Pitches through the vertical before the goal counts as reached.
void PullThrough(CraftRecord& craft, PitchMode mode, std::uint16_t goal, std::uint16_t rate)
{
    craft.pitch_mode = mode;
    craft.pitch_mode_hold = 1;
    craft.pitch_goal = goal;
    craft.pitch_effort = rate;
}

// Pitches away from where the nose points now: down when it is up, else up.
void PitchOver(AiContext& ai, int angle)
{
    CraftRecord& craft = ai.craft;
    const bool nose_up = ai.object.pitch < kLevel;
    craft.pitch_goal = ai.object.pitch + (nose_up ? angle : -angle);
    craft.pitch_mode = nose_up ? kPitchNoseDown : kPitchNoseUp;
    craft.pitch_effort = kFullRate;
    craft.pitch_mode_hold = 0;
}

// Good pilots drop a decoy now and then while they dodge.
void LaunchDecoyOnceIn(int times, AiContext& ai)
{
    if (ai.flight_group.ai_rank >= kExpert && GetGameRandom() % times == times - 1) LaunchDecoy(ai);
}

}  // namespace

Manoeuvre ChooseDodge(bool is_on_tail, std::uint16_t random)
{
    using enum Manoeuvre;
    constexpr Manoeuvre kFromTail[] = {TurnInside, SplitSDive, TurnInside, TurnInside,
                                       Jink,       Jink,       Scissors,   Jink};
    constexpr Manoeuvre kFromElsewhere[] = {Zoom, Dive, SplitSDive, Immelmann};
    return is_on_tail ? kFromTail[random & 7] : kFromElsewhere[random & 3];
}

bool TickUntilTimerEnds(AiContext& ai)
{
    return ai.craft.manoeuvre_timer == 0;
}

void StartTurnInsideManoeuvre(AiContext& ai)
{
    ai.craft.manoeuvre_phase = GetGameRandom() & 1;
    TurnAcross(ai);
    ai.craft.manoeuvre_timer = RandomSeconds(10, 17);
}

bool TickTurnInsideManoeuvre(AiContext& ai)
{
    if (ai.craft.manoeuvre_timer == 0) return true;
    if (ai.craft.wait_timer == 0) TurnAcross(ai);
    return false;
}

void StartSplitSManoeuvre(AiContext& ai)
{
    RollTo(ai.craft, kHalfTurn);
    ai.craft.heading_mode = kHeadingIdle;
    PullThrough(ai.craft, kPitchNoseDown, kLevel, kFullRate);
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
    ai.craft.manoeuvre_timer = 0;  // it ends with the last roll, not by the clock
}

bool TickImmelmannManoeuvre(AiContext& ai)
{
    enum { kLevelling, kOverTheTop, kUpright };
    CraftRecord& craft = ai.craft;
    if (craft.manoeuvre_phase == kUpright) return HasReachedAttitude(craft);
    if (craft.pitch_mode != kPitchReached) return false;
    if (craft.manoeuvre_phase == kLevelling) {
        PullThrough(craft, kPitchNoseUp, kLevel, kFullRate);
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
    TurnHardTo(ai, GetAttackersHeading(ai) - kHalfTurn);
    StartSpin(ai.craft, GetGameRandom());
    ai.craft.manoeuvre_timer = RandomSeconds(10, 17);
    ai.craft.wait_timer = Seconds(2);
}

bool TickScissorsManoeuvre(AiContext& ai)
{
    CraftRecord& craft = ai.craft;
    if (craft.manoeuvre_timer == 0) {
        craft.roll_mode = kRollReached;
        return true;
    }
    if (craft.wait_timer != 0) return false;

    craft.heading_mode = kHeadingTurning;
    craft.heading_goal -= kHalfTurn;
    craft.roll_goal ^= kHalfTurn;  // the spin's other way
    craft.wait_timer = ScaleByFraction(GetGameRandom(), kTicksPerSecond) + Seconds(2);
    LaunchDecoyOnceIn(4, ai);
    return false;
}

void StartZoomManoeuvre(AiContext& ai)
{
    ai.craft.throttle = kFullThrottle;
    StartSpin(ai.craft, GetGameRandom());
    PitchTo(ai.craft, 0x2000 - (GetGameRandom() & 0xfff));  // steeply up
    ai.craft.manoeuvre_timer = RandomSeconds(3, 6);
}

void StartDiveManoeuvre(AiContext& ai)
{
    ai.craft.throttle = kFullThrottle;
    PitchTo(ai.craft, (GetGameRandom() & 0xfff) + 0x5800);  // down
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
    Flee(ai);
    ai.craft.manoeuvre_timer = Seconds(15);
}

bool TickTurnAwayManoeuvre(AiContext& ai)
{
    if (ai.craft.manoeuvre_timer == 0) return true;
    if (ai.craft.wait_timer == 0) Flee(ai);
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
    StartSpin(craft, GetGameRandom());
    craft.manoeuvre_timer = RandomSeconds(10, 17);
    craft.wait_timer = GetSwingInterval(ai);
}

bool TickJinkManoeuvre(AiContext& ai)
{
    CraftRecord& craft = ai.craft;
    if (craft.manoeuvre_timer == 0) {
        craft.roll_mode = kRollReached;
        return true;
    }
    if (craft.wait_timer != 0) return false;

    craft.manoeuvre_phase ^= 1;
    const int turn = (GetGameRandom() & 0xfff) + 0x3000;
    TurnHardTo(ai, ai.object.heading + (craft.manoeuvre_phase ? turn : -turn));
    craft.roll_goal ^= kHalfTurn;  // the spin's other way
    PitchOver(ai, (GetGameRandom() & 0xfff) + 0x2000);
    craft.wait_timer = GetSwingInterval(ai) + ScaleByFraction(GetGameRandom(), kTicksPerSecond);
    LaunchDecoyOnceIn(8, ai);
    return false;
}
