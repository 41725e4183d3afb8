/*
 * Changes how objects look or turn without moving them along: picture sequences, tumbling rocks,
 * turrets, sweeping and folding parts, and the break-up of dying craft. AnimateObjects waits for
 * its countdown, reckons how many pictures are due, and for each one sends the rows in use through
 * AnimateObject, which chooses the treatment by class and type. Chances are drawn from the game's
 * random numbers, so the order of rows and components affects what comes later.
 */
#include "world/objects/animation.h"

#include <algorithm>

#include "ai/pilots.h"
#include "model/queries.h"
#include "player/seats.h"
#include "world/combat/component_damage.h"
#include "world/combat/weapons.h"
#include "world/message_numbers.h"
#include "world/mission/training_course.h"
#include "world/objects/effects.h"
#include "world/objects/objects.h"
#include "world/objects/type_tables.h"
#include "world/reports.h"
#include "world/world.h"

namespace {

constexpr int kAnimationTicks = kTicksPerSecond / 8;

bool HappensIn(int chance)  // of 0x10000
{
    return GetGameRandom() < chance;
}

// ---- Sequences

struct Frame {
    std::uint8_t position;
    bool ended;
};
// Moves on before it reads, so a sequence entered at position 0 starts with item 1. Item 0xff05
// leads to position 5, whose own item is passed over: the next step reads item 6.
Frame StepAnimationSequence(const std::uint16_t* sequence, std::uint8_t position)
{
    constexpr std::uint16_t kJump = 0xff00, kRestart = 0xfffd, kEmpty = 0xfffe, kEnd = 0xffff;
    const std::uint16_t item = sequence[++position];
    if (item == kEnd) return {position, true};
    if (item == kRestart) return {0, false};
    // kEmpty lies among the jump values and must be excepted, or it would lead to position 0xfe.
    if (item >= kJump && item != kEmpty) return {static_cast<std::uint8_t>(item - kJump), false};
    return {position, false};
}

void StepPictures(int row)
{
    SpaceObject& object = world.objects[row];
    const std::uint16_t* sequence = object_types[object.type].sequence;
    if (!sequence) return;
    const Frame frame = StepAnimationSequence(sequence, object.frame);
    object.frame = frame.position;
    if (frame.ended) object.type = 0;
}

// ---- Rocks

void Tumble(int row)
{
    SpaceObject& rock = world.objects[row];
    const int speed = row - kExtraRows;  // so even the first ones tumble; higher rows turn faster
    rock.roll += (speed >> 4) * kAnimationTicks / 16;
    rock.pitch += (speed >> 3) * kAnimationTicks / 32;
    // The heading turns more slowly as speed rises, stands still from 64 to 79 and then turns the
    // other way: speed 80 gives 4 - 5 = -1.
    rock.heading += (4 - (speed >> 4)) * kAnimationTicks / 16;
}

// ---- Parts of craft

// Odd angles grow and even ones shrink, until chance reverses the part.
std::uint8_t Sweep(std::uint8_t angle, int chance_to_reverse)
{
    // A change by 4 keeps the lowest bit, so the angle itself remembers the way: 0x41 becomes
    // 0x45, a reversal makes that 0x44, and the next step gives 0x40.
    angle += angle & 1 ? 4 : -4;
    return HappensIn(chance_to_reverse) ? angle ^ 1 : angle;
}

std::uint8_t AimTurret(int row, int component, int target)
{
    const PivotRecord* pivot = GetComponentPivot(world.objects[row].type, component);
    if (!pivot) return 0;
    // The way to the target is taken in the craft's own axes and then from the pivot's centre; its
    // parts along two pivot axes give the angle.
    const Vector32 way =
        WorldToModel(row, world.objects[target].position - world.objects[row].position);
    const Vec3 offset = ToVec3(way) - pivot->center;
    const auto along = [&](const Vec3& axis) {
        constexpr float kOne = 32768;
        return static_cast<std::int32_t>(Dot3(offset, axis / kOne));
    };
    // Component angles have one byte, so only the high byte is kept: 0x4000 becomes 0x40.
    return static_cast<std::uint8_t>(Atan2Fixed(along(pivot->axis3), along(pivot->axis2)) >> 8);
}

void TurnTurrets(int row)
{
    CraftRecord& craft = world.craft[row];
    for (int slot = 0; slot < std::min<int>(craft.gun_count, kHardpoints); ++slot) {
        const int component = GetCraftType(craft).guns[slot].component;
        // The bound must be tested before the component serves as an index.
        if (craft.hardpoint[slot].kind != kTurretHardpoint || component >= kComponents ||
            craft.component_strength[component] == 0 ||
            GetComponentType(world.objects[row].type, component) != kRotatingGunTurret)
            continue;
        const int target = craft.hardpoint_target[slot].row;
        std::uint8_t& angle = craft.component_angle[component];
        // With a target the turret points at it at once. Without one it sweeps, and only then is a
        // random number drawn.
        angle = IsInUse(target) ? AimTurret(row, component, target) : Sweep(angle, 0x600);
    }
}

bool IsSweeping(int component_type)
{
    // Both ranges rely on the order of the component types.
    return (component_type >= kCommSystem && component_type <= kCommandBeam) ||
           (component_type >= kRotatingCommSystem && component_type <= kRotatingCommandBeam);
}

// A craft unfolds for its guns and folds for speed. Two types can: one has booms, the other a hull
// that turns about its bridge.
class Folding {
public:
    // The trim is read once, so Turn and End work from the same setting throughout a pass.
    explicit Folding(int row)
        : row_(row), type_(world.objects[row].type), trim_(world.craft[row].trim)
    {
    }

    void Turn(int component, int component_type)
    {
        if (!(trim_ & kTrimChanges)) return;
        std::uint8_t& angle = world.craft[row_].component_angle[component];
        const std::uint8_t before = angle;
        const bool is_wing = component_type == kRotatingWing;
        if (type_ == kSwivel && (is_wing || component_type == kBridge))
            angle = Approach(angle, 4, 0x40);
        if (type_ == kHackle && is_wing)
            angle = Approach(angle, 1, GetComponentCentre(type_, component).z < 0 ? 8 : 12);
        // Only wings are watched, so a turning bridge does not hold up the end of the change.
        moved_ |= is_wing && angle != before;
    }

    // Ends the change of trim once no wing moves any more.
    void End() const
    {
        // This takes a whole pass in which no wing moved, so the change ends after the picture
        // that brought the last wing home. The new trim drops kTrimChanges.
        if (!(trim_ & kTrimChanges) || moved_) return;
        world.craft[row_].trim = IsForCruise() ? kCruiseTrim : 0;
        if (const int player = world.objects[row_].player; player >= 0)
            ShowFlightMessage(IsForCruise() ? kMessageCruiseTrimSet : kMessageCombatTrimSet,
                              player);
    }

private:
    bool IsForCruise() const { return trim_ & kCruiseTrim; }
    // Stops at the limit: with a cruise angle of 0x40, 0x3e and a turn of 4 give 0x40, and on the
    // way back 3 gives 0. An angle already beyond the cruise angle stays as it is.
    std::uint8_t Approach(int angle, int turn, int cruise) const
    {
        return static_cast<std::uint8_t>(IsForCruise()
                                             ? std::max(angle, std::min(angle + turn, cruise))
                                             : std::max(angle - turn, 0));
    }

    int row_, type_, trim_;
    bool moved_ = false;
};

// Lets a dying craft break up. Returns the step to the next component that is animated: a hull that
// only explodes does so at every fourth.
int BreakUpFurther(int row)
{
    if (!HasFuselage(world.objects[row].type)) {
        SetOffSmallExplosion(row);
        return 4;
    }
    ShedComponent(row);
    if (HappensIn(0x1800)) SpawnFlame(row);
    return 1;
}

void StepHullFire(CraftRecord& craft, int count)
{
    // The fire's position is kept in the slot after the last component, so a craft that fills all
    // slots has no room for one.
    if (count >= kComponents) return;
    std::uint8_t& position = craft.component_state[count];
    position = StepAnimationSequence(hull_fire_sequence, position).position;
}

bool IsAnimated(const CraftRecord& craft)
{
    const BuiltinPlan plan = GetBuiltinPlan(craft.plan);
    return !craft.IsDisabled() && plan != BuiltinPlan::nullpln &&
           plan != BuiltinPlan::stationaryldrpln && plan != BuiltinPlan::stationaryflwpln;
}

void AnimateCraft(int row)
{
    CraftRecord& craft = world.craft[row];
    const int type = world.objects[row].type;
    const int count = CountCraftComponents(type);
    const bool animated = IsAnimated(craft);
    if (animated) TurnTurrets(row);
    Folding folding(row);
    // The stride varies: a dying hull without a fuselage visits components 0, 4, 8 and so on, and
    // those passed over neither sweep nor fold in this picture.
    for (int i = 0, next = 0; i < count; i = next) {
        next = i + 1;
        const int component_type = GetComponentType(type, i);
        if (component_type == kFuselage) StepHullFire(craft, count);
        if (craft.state == CraftState::Dying) next = i + BreakUpFurther(row);
        if (animated && IsSweeping(component_type))
            craft.component_angle[i] = Sweep(craft.component_angle[i], 0x200);
        folding.Turn(i, component_type);
    }
    folding.End();
    if (craft.state == CraftState::Flying && craft.countermeasure_kind == kTimedJammer &&
        craft.countermeasure_timer > 0)
        for (int i = 0; i < 3; ++i) SpawnEmber(row);
}

void AnimateObject(int row)
{
    SpaceObject& object = world.objects[row];
    if (object.object_class == kFieldClass) Tumble(row);
    if (!GetExtension(row)) {
        StepPictures(row);
    } else if (object.type == kTornPart) {
        object.counter = 0;  // nothing reads it
        // The frame of a torn part comes from its component's number, so it is not stepped like a
        // picture. A flame appears in one of 32 pictures on average.
        if (HappensIn(0x800)) SpawnFlame(row);
    } else if (object.object_class == kDebrisClass || object.object_class == kExplosionClass) {
        StepPictures(row);
    } else if (IsCraft(row)) {
        AnimateCraft(row);
    }
}

}  // namespace

void AnimateObjects()
{
    // Stands before the countdown test, so the course does not wait for a picture to be due.
    if (world.mission.course_on) UpdateTrainingCourse();
    if (world.countdowns[kAnimationCountdown] > 0) return;
    world.countdowns[kAnimationCountdown] = kAnimationTicks;
    // A step can be longer than a picture, and need not be a multiple of it.
    const int start = flight_clock.last_sim_tick, end = start + step.ticks;
    // If a picture took 10 ticks, a step from 8 to 31 would bring 3 - 0 = 3 of them. One from 12
    // to 15 would bring none, but the countdown has run out, so one is shown.
    const int pictures = std::max(end / kAnimationTicks - start / kAnimationTicks, 1);
    for (int i = 0; i < pictures; ++i)
        for (int row = 0; row < kObjectRows; ++row)
            if (IsInUse(row)) AnimateObject(row);
}
