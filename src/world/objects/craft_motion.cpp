/*
 * Turns craft toward the angles their pilots ask for, brings them to the speed that throttle and
 * energy settings allow, and lines up what they tow. UpdateCraftMotion picks the rows, and
 * MoveCraft steers roll, pitch, heading and altitude in that order before it changes the speed.
 * Goals and modes sit in the craft record, where a mode also reports that its goal is reached.
 * Steering works on pitch_command; the object's own pitch follows it only in ChangeFlyingSpeed.
 * Speeds are 16.16 numbers split over two fields of the extension.
 */
#include "world/objects/craft_motion.h"

#include <algorithm>
#include <cstdlib>

#include "world/combat/craft_systems.h"
#include "world/combat/ship_systems.h"
#include "world/objects/object_motion.h"
#include "world/objects/objects.h"
#include "world/objects/type_tables.h"
#include "world/world.h"
#include "world/world_step.h"

namespace {

constexpr int kEighth = 0x2000;                                     // as a fraction
enum AltitudeChange : std::uint8_t { kIdle, kUnderWay, kArrived };  // a climb or a descent

// Gathers the records of one craft by reference, so even a const Mover changes the world.
struct Mover {
    explicit Mover(int craft_row)
        : row(craft_row),
          object(world.objects[row]),
          extension(world.extensions[row]),
          craft(world.craft[row]),
          type(GetCraftType(craft))
    {
    }

    // Members are initialised in this order. The row must come first and the craft before its
    // type, since the later ones are looked up through them.
    int row;
    SpaceObject& object;
    ObjectExtension& extension;
    CraftRecord& craft;
    const CraftTypeRecord& type;
};

// Says whether a computer pilot steers the craft, and it obeys.
bool IsSteered(const Mover& mover)
{
    return !mover.object.IsFlownByPlayer() && !mover.craft.IsDisabled() &&
           mover.craft.beam_effects[kHoldingBeam] == 0;
}

std::uint16_t GetThrottle(const Mover& mover)
{
    const int working = mover.craft.systems_working;
    // A player's craft needs its engine, while a computer pilot's gets by with any working system.
    // Without them the throttle counts as 0, and a flying craft slows down.
    const bool obeys = mover.object.IsFlownByPlayer() ? (working & kEngineBit) != 0 : working != 0;
    return obeys ? mover.craft.throttle : 0;
}

// ---- Turning

// Returns the turn of this step, by the part of the type's rate that the pilot asks for.
std::uint16_t GetTurn(std::uint16_t rate, std::uint16_t rate_factor, std::uint16_t asked)
{
    // For a rate of 0x2000 and a step of a quarter second this is 0x800. A rate factor of one half
    // and an effort of one half then leave about 0x200.
    const auto turn = static_cast<std::uint16_t>(rate * step.ticks / kTicksPerSecond);
    return ScaleByFraction(ScaleByFraction(turn, rate_factor), asked);
}

void SteerRoll(const Mover& mover)
{
    CraftRecord& craft = mover.craft;
    // kRollReached is the last mode, and a craft stays in it until a new order is given.
    if (craft.roll_mode == kRollIdle || craft.roll_mode >= kRollReached) return;
    // Pilots roll twice as fast as their type's rate says.
    const int turn = 2 * GetTurn(craft.roll_rate, craft.roll_rate_factor, craft.roll_effort);
    // A spin has no end of its own: it goes on until the mode is changed from elsewhere.
    if (craft.roll_mode == kRollSpin) {  // the goal only says which way
        mover.object.roll += craft.roll_goal >= kHalfTurn ? -turn : turn;
        return;
    }
    // TurnToward never passes the goal, so the test for equality below is sure to succeed in the
    // end if the turn is not 0.
    mover.object.roll = TurnToward(mover.object.roll, craft.roll_goal, turn);
    if (mover.object.roll == craft.roll_goal) craft.roll_mode = kRollReached;
}

// Over the top or the bottom of a loop the craft is on its way back, upside down.
void TurnOver(const Mover& mover, PitchMode next_mode)
{
    // Going up from 0x100 by 0x300 gives -0x200, which becomes 0x200 with heading and roll
    // reversed. The nose goes on the same way through space, but the number now grows, so the mode
    // must change too.
    mover.craft.pitch_command = static_cast<std::int16_t>(-mover.craft.pitch_command);
    mover.object.heading += kHalfTurn;
    mover.object.roll += kHalfTurn;
    mover.craft.pitch_mode_hold = 0;
    mover.craft.pitch_mode = next_mode;
}

void SteerPitch(const Mover& mover)
{
    CraftRecord& craft = mover.craft;
    if (craft.pitch_mode != kPitchNoseUp && craft.pitch_mode != kPitchNoseDown) return;
    const int turn = GetTurn(craft.pitch_rate, craft.pitch_rate_factor, craft.pitch_effort);
    const int command = static_cast<std::uint16_t>(craft.pitch_command);
    // The hold keeps the craft from stopping at a goal on the near side of the vertical. TurnOver
    // clears it, and from then on the goal counts.
    if (turn >= std::abs(craft.pitch_goal - command) && !craft.pitch_mode_hold) {
        craft.pitch_command = static_cast<std::int16_t>(craft.pitch_goal);
        craft.pitch_mode = kPitchReached;
        return;
    }
    const bool up = craft.pitch_mode == kPitchNoseUp;
    // Pitch counts from straight up, so raising the nose makes the number smaller.
    craft.pitch_command = static_cast<std::int16_t>(up ? command - turn : command + turn);
    constexpr int kPastTop = 0xe000;  // straight up is 0, and below it the number wraps
    const auto now = static_cast<std::uint16_t>(craft.pitch_command);
    // Both tests use the direction from before the turn, so a craft turns over once a step at
    // most.
    if (up && now >= kPastTop) TurnOver(mover, kPitchNoseDown);
    if (!up && now >= kHalfTurn) TurnOver(mover, kPitchNoseUp);
}

void SteerHeading(const Mover& mover)
{
    CraftRecord& craft = mover.craft;
    if (craft.heading_mode == kHeadingIdle || craft.state == CraftState::Stopping) return;
    const int turn = GetTurn(craft.heading_rate, craft.heading_rate_factor, craft.heading_effort);
    const std::uint16_t before = mover.object.heading;
    mover.object.heading = TurnToward(before, craft.heading_goal, turn);
    // While the heading still changes, the craft banks in proportion to the turn, but only if no
    // roll of its own is under way. SteerRoll has run before, so a roll that ended in this step
    // already allows it.
    if (mover.object.heading == craft.heading_goal) {
        craft.heading_mode = kHeadingReached;
    } else if (craft.roll_mode == kRollIdle || craft.roll_mode == kRollReached) {
        const int roll = ScaleByFraction(static_cast<std::uint16_t>(turn), mover.type.turn_roll);
        // The signed difference gives the right way even across 0: from 0x0010 to 0xfff0 is -0x20,
        // a turn to the smaller side.
        const bool to_smaller = static_cast<std::int16_t>(mover.object.heading - before) < 0;
        mover.object.roll += to_smaller ? roll : -roll;
    }
}

// ---- To the altitude of the target point

// Levels the craft out in time.
void DescentStep(const Mover& mover)
{
    constexpr int kNear = 256;
    CraftRecord& craft = mover.craft;
    const int height = mover.object.position.z - craft.target_point.z;
    // This also holds for a craft that is already below the point, which then levels out at once.
    if (height <= kNear) {
        craft.pitch_command = kLevel;
        craft.pitch_mode = kPitchIdle;
        craft.descent_mode = kArrived;
        return;
    }
    const int seconds = mover.object.object_class == kFighterClass ? 3 : 2;
    // The way the craft would go in a second at its present speed and attitude; its downward part
    // is the rate of descent.
    const int sinks = -GetWayAhead(mover.row, GetTravel(mover.extension.speed, kTicksPerSecond)).z;
    // A fighter that sinks 500 a second starts to level out at a height of 1500, other craft at
    // 1000. Each time the goal is half as steep: from 0x1000 beyond level to 0x800. SteerPitch has
    // already run, so it acts on this in the next step.
    if (sinks * seconds >= height && craft.pitch_command > kLevel) {
        craft.pitch_goal = static_cast<std::uint16_t>((craft.pitch_command + kLevel) / 2);
        craft.pitch_mode = kPitchNoseUp;
    }
}

void ChangeAltitude(const Mover& mover)
{
    CraftRecord& craft = mover.craft;
    // A climb ends level in the step that reaches the height, without the gradual levelling of a
    // descent.
    if (craft.climb_mode == kUnderWay && mover.object.position.z >= craft.target_point.z) {
        craft.climb_mode = kIdle;
        craft.pitch_command = kLevel;
    }
    if (craft.descent_mode == kUnderWay) DescentStep(mover);
}

// ---- Speed

// Returns how many steps below neutral the recharge settings of shields, beam and guns are in all.
// Each step makes the craft faster. Above neutral the number is negative, and the craft slower.
int CountSpareSteps(const CraftRecord& craft)
{
    // Two settings at neutral and one two steps below it give 2.
    return 3 * kRechargeNeutral - craft.shield_recharge - craft.beam_recharge - craft.gun_recharge;
}

int GetWantedSpeed(const Mover& mover, std::uint16_t throttle)
{
    const CraftRecord& craft = mover.craft;
    // This speed replaces the whole reckoning, so neither energy settings nor a boost change it.
    if (craft.full_throttle_speed != 0 && throttle == kFullThrottle)
        return craft.full_throttle_speed;
    const int spare = CountSpareSteps(craft);
    const int type = mover.object.type;
    // Each step brings an eighth of the speed; to two types half or one and a half of that.
    const int share = type == kCorbel                ? kEighth / 2
                      : type == kFinial && spare > 0 ? kEighth * 3 / 2
                                                     : kEighth;
    const auto top_speed = static_cast<std::uint16_t>(craft.own_top_speed);
    // A top speed of 160 with two spare steps gives 160 + 2 * 20 = 200; with three steps above
    // neutral it is 100.
    const int speed =
        top_speed + ScaleByFraction(top_speed, static_cast<std::uint16_t>(share)) * spare;
    // A negative speed must be raised to 0 first, as the cast would turn it into a large one.
    const int wanted = ScaleByFraction(static_cast<std::uint16_t>(std::max(speed, 0)), throttle);
    return craft.IsBoosted() ? 2 * wanted : wanted;
}

void ApproachSpeed(int row, int target_speed, std::uint16_t throttle)
{
    const CraftRecord& craft = world.craft[row];
    const CraftTypeRecord& type = GetCraftType(craft);
    // A quarter of the rate at least, the rest by the throttle.
    const auto get_rate = [](std::uint16_t rate, std::uint16_t part) {
        // The 1 keeps types with a very low rate from standing still. A rate of 40 at half
        // throttle gives 10 + 15 = 25.
        const std::uint16_t least = std::max<std::uint16_t>(ScaleByFraction(rate, 0x4000), 1);
        return least + ScaleByFraction(static_cast<std::uint16_t>(rate - least), part);
    };
    const int missing = target_speed - world.extensions[row].speed;
    if (missing > 0) {
        const int rate = get_rate(type.acceleration, throttle);
        // Close to the goal the rate is no more than what is missing, so the speed eases in and a
        // step of up to a second does not overshoot in whole units.
        Accelerate(row, std::min(missing, craft.IsBoosted() ? 3 * rate : rate));
    } else if (missing < 0) {
        // The inverted throttle makes the craft brake hardest when the throttle is closed.
        const int rate = get_rate(type.deceleration, static_cast<std::uint16_t>(~throttle));
        Decelerate(row, std::min(-missing, rate));
    }
}

void ChangeFlyingSpeed(const Mover& mover)
{
    constexpr int kFarTooFast = 199;
    const std::uint16_t throttle = GetThrottle(mover);
    const int wanted = GetWantedSpeed(mover, throttle), speed = mover.extension.speed;
    mover.object.pitch = static_cast<std::uint16_t>(mover.craft.pitch_command);
    // Far too fast a craft loses a third of the excess per second, whatever its type's
    // deceleration.
    if (speed - wanted > kFarTooFast) {
        Decelerate(mover.row, (speed - wanted) / 3);
    } else {
        ApproachSpeed(mover.row, wanted, throttle);
    }
}

// A craft that jumps out gathers speed in three stages.
void ChangeJumpSpeed(const Mover& mover)
{
    CraftRecord& craft = mover.craft;
    if (!craft.IsDisabled()) {
        // The rate is 50 until the wait timer has run out, 200 until the manoeuvre timer has, and
        // 500 from then on, up to the limit in SetSpeed.
        Accelerate(mover.row, craft.wait_timer ? 50 : craft.manoeuvre_timer ? 200 : 500);
        return;
    }
    // A craft disabled during its jump coasts down, from 100 in about five seconds, and counts as
    // flying again once it stands.
    Decelerate(mover.row, 20);
    if (mover.extension.speed == 0) craft.state = CraftState::Flying;
}

void ChangeSpeed(const Mover& mover)
{
    CraftRecord& craft = mover.craft;
    const int speed = mover.extension.speed;
    switch (craft.state) {
        case CraftState::Flying:
            return ChangeFlyingSpeed(mover);
        case CraftState::Stopping:
            return Decelerate(mover.row, 20);
        case CraftState::JumpingOut:
            return ChangeJumpSpeed(mover);
        case CraftState::Slowing:
        case CraftState::Dying:
        case CraftState::Gone:
            // These states only bring the speed down toward the top speed; a slower craft is not
            // sped up.
            if (craft.own_top_speed < speed)
                Decelerate(mover.row, (speed - craft.own_top_speed) / 3);
            break;
        case CraftState::JumpingIn:
            break;
    }
    // Reached only by the states that break out of the switch. Climb, roll and pitch orders are
    // dropped there, but the heading mode is kept.
    craft.climb_mode = craft.descent_mode = kIdle;
    craft.roll_mode = kRollIdle;
    craft.pitch_mode = kPitchIdle;
}

// ---- What it tows

void TurnCarriedObject(const Mover& mover)
{
    const int carried = mover.craft.carried_row;
    if (!IsCraft(carried)) return;
    SpaceObject& object = world.objects[carried];
    object.pitch = mover.object.pitch;
    object.heading = mover.object.heading;
    object.roll = mover.object.roll;
    // The command must go along with the pitch, or the towed craft's own ChangeFlyingSpeed would
    // put its old pitch back.
    world.craft[carried].pitch_command = mover.craft.pitch_command;
    world.extensions[carried].MarkTurned();
}

void MoveCraft(int row)
{
    const Mover mover(row);
    SpaceObject& object = mover.object;
    const std::uint16_t pitch = object.pitch, heading = object.heading, roll = object.roll;
    if (IsSteered(mover)) {
        SteerRoll(mover);
        SteerPitch(mover);
        SteerHeading(mover);
        ChangeAltitude(mover);
    }
    ChangeSpeed(mover);
    mover.craft.heading_copy = static_cast<std::int16_t>(object.heading);
    // Compared after ChangeSpeed, because a new pitch reaches the object only there.
    if (object.pitch != pitch || object.heading != heading || object.roll != roll)
        mover.extension.MarkTurned();
    TurnCarriedObject(mover);
}

void SetSpeed(int row, std::int64_t speed)  // 16.16
{
    // Clamped while still wide and signed, so that braking below 0 cannot wrap in the unsigned
    // fields.
    speed = std::clamp<std::int64_t>(speed, 0, std::int64_t{kJumpSpeed} << 16);
    world.extensions[row].speed = static_cast<std::uint16_t>(speed >> 16);
    world.extensions[row].speed_fraction = static_cast<std::uint16_t>(speed);
}

std::int64_t GetSpeed(int row)
{
    return std::int64_t{world.extensions[row].speed} << 16 | world.extensions[row].speed_fraction;
}

std::int64_t GetChange(int per_second)
{
    // Ten per second over a quarter of a second gives 2.5, or 0x28000. The fraction lets small
    // changes add up over short steps.
    return (std::int64_t{per_second} * step.ticks << 16) / kTicksPerSecond;
}

}  // namespace

void UpdateCraftMotion()
{
    for (int row = 0; row < kCraftRows; ++row) {
        // A single_row of 0 or more restricts the step to that craft; a negative one lets all of
        // them move.
        if (!IsCraft(row) || (step.single_row >= 0 && row != step.single_row)) continue;
        const ObjectStep own_step(row);
        if (!own_step.IsDone()) MoveCraft(row);
    }
}

std::uint16_t GetThrottleForSpeed(const CraftRecord& craft, int speed)
{
    const int steps = CountSpareSteps(craft);
    // The fraction is unsigned, so the sign of the steps is put back when the change is applied.
    const auto eighths = static_cast<std::uint16_t>(std::abs(steps) * kEighth);
    const auto top_speed = static_cast<std::uint16_t>(craft.own_top_speed);
    const int change = ScaleByFraction(top_speed, eighths);
    const int reachable = top_speed + (steps < 0 ? -change : change);
    // A reachable speed of 200 and a wanted one of 100 give half throttle. The comparison also
    // keeps the quotient below one and the divisor above 0.
    return reachable <= speed ? kFullThrottle
                              : DivToFraction(static_cast<std::uint16_t>(speed),
                                              static_cast<std::uint16_t>(reachable));
}

void Accelerate(int row, int per_second)
{
    SetSpeed(row, GetSpeed(row) + GetChange(per_second));
}

void Decelerate(int row, int per_second)
{
    SetSpeed(row, GetSpeed(row) - GetChange(per_second));
}
