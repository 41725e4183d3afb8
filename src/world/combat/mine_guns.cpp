/*
 * Gives mines a gun that may fire once every two seconds. UpdateMineGun runs down a mine's counter
 * and then goes from the choice of a target through aim, muzzle and spread to a shot in a free
 * row. If one of these finds nothing, the attempt ends and the mine waits out a new countdown. The
 * shot is built with the calls from shots.h, then turned and slowed here.
 */
#include "world/combat/mine_guns.h"

#include <algorithm>
#include <optional>

#include "ai/pilots.h"
#include "world/combat/shots.h"
#include "world/combat/weapons.h"
#include "world/mission/mission_codes.h"
#include "world/objects/objects.h"
#include "world/objects/type_tables.h"
#include "world/reports.h"
#include "world/world.h"

namespace {

// SpreadShot uses only the low 16 bits of the distance, so a target beyond this would count as
// near again.
constexpr std::uint32_t kFarthest = 0xffff;

// The second criteria are searched only when the first yield no target.
int FindMineTarget(int mine)
{
    const SpaceObject& object = world.objects[mine];
    const MissionOrder& order = world.groups[object.flight_group].orders[0];
    for (const TargetCriteria& criteria : {GetFirstCriteria(order), GetSecondCriteria(order)}) {
        const int target =
            FindTargetNearMine(mine, criteria, object.position, object.type == kIonMine);
        if (target != kNoRow) return target;
    }
    return kNoRow;
}

// Returns about where the target will be when the shot reaches it.
Vector32 GetAim(int mine, int target, std::uint32_t distance)
{
    if (!GetExtension(target)) return world.objects[target].position;
    const int error = (GetGameRandom() & 3) - 1;
    const int steps = EstimateStepsToTarget(distance, world.objects[mine].type == kIonMine) + error;
    return GetPlaceAfter(target, steps);
}

// Returns the muzzle on the side of the mine that faces the target. Rocket mines have none below.
std::optional<Vector32> GetMuzzle(int mine, const Direction& aim)
{
    // Angles have 16 bits to the turn; pitch 0 is straight up and 0x4000 level, so the limits lie
    // 45 degrees from the axes. A level aim with heading 0x3000 leaves through the +x side. The
    // sides are the world's: the mine's own heading plays no part.
    const SpaceObject& object = world.objects[mine];
    const bool is_rocket_mine = object.type == kRocketMine;
    const int radius = is_rocket_mine ? 170 : 150;
    Vector32 way{0, 0, 0};
    if (aim.pitch < 0x2000) {
        way.z = radius;
    } else if (aim.pitch > 0x6000) {
        if (is_rocket_mine) return {};
        way.z = -radius;
    } else if (aim.heading >= 0x2000 && aim.heading < 0x6000) {
        way.x = radius;
    } else if (aim.heading >= 0xa000 && aim.heading <= 0xe000) {
        way.x = -radius;
    } else {
        way.y = aim.heading < 0x2000 || aim.heading > 0xe000 ? radius : -radius;
    }
    return object.position + way;
}

// Far and fast targets are often missed.
void SpreadShot(Direction& aim, int target, std::uint32_t distance)
{
    constexpr int kSlow = 188, kStraightDown = 0x7fff;
    const ObjectExtension* extension = GetExtension(target);
    const int haste = extension ? std::max(extension->speed - kSlow, 0) : 0;
    const auto slowness = static_cast<std::uint16_t>(0xffff - 128 * haste);
    // At distance 0x8000 this is 32766 for a slow target, but 16383 for one with speed 444, whose
    // haste is 256 and slowness 32767. A random number above it spreads the shot.
    const std::uint32_t accuracy = (~distance & 0xffff) * slowness >> 16;
    if (GetGameRandom() <= accuracy) return;
    // Each angle shifts by at most 1023 either way, about 5.6 degrees.
    const auto draw = [] { return GiveRandomSign((GetGameRandom() - 256) & 0x3ff); };
    aim.heading = static_cast<std::uint16_t>(aim.heading + draw());
    const int pitch = aim.pitch + draw();
    // A pitch that would pass straight up stays as it was.
    if (pitch >= 0) aim.pitch = static_cast<std::uint16_t>(std::min(pitch, kStraightDown));
}

int GetShotType(int mine)
{
    const int side = GetGroupOf(mine).iff;
    if (world.objects[mine].type == kIonMine) return kFullIonBolt;
    return side == Side::Kelmarin || side == Side::Red ? kFullKelmarinBolt : kFullTovanBolt;
}

void Fire(int mine, int target, const Direction& aim, const Vector32& muzzle)
{
    const int row = AllocObjectSlot(kShotClass);
    if (row == kNoRow) return;
    const int type = GetShotType(mine);
    // This fills the whole row, so it must come before the changes below. The angles must be set
    // before PlaceAtMuzzle, which moves the shot ahead along them.
    MakeShot(row, type, mine);
    SpaceObject& shot = world.objects[row];
    shot.heading = aim.heading;
    shot.pitch = aim.pitch;
    shot.roll = 0;
    ObjectExtension& extension = world.extensions[row];
    // It comes slower than from a craft, but as far.
    extension.speed = GetWeaponKind(type).speed / 2;
    extension.lifetime = static_cast<std::int16_t>(2 * GetShotLifetime(type));
    extension.source_type = 0;
    PlaceAtMuzzle(row, muzzle);
    AimShot(row, target);
    PlayProjectileSound(row, local_flight.player);
}

}  // namespace

void UpdateMineGun(int mine)
{
    SpaceObject& object = world.objects[mine];
    if (object.strength == 0) return;
    const int passed = step.ticks / 2;
    if (object.counter > passed) {
        object.counter -= passed;
        return;
    }
    object.counter = kTicksPerSecond;  // in pairs of ticks, so for two seconds
    const int target = FindMineTarget(mine);
    if (target == kNoRow) return;
    const std::uint32_t distance = ApproxDistance(world.objects[target].position - object.position);
    if (distance > kFarthest) return;

    Direction aim = VectorToAngles(GetAim(mine, target, distance) - object.position);
    // Chosen before the spread, so that a stray shot still leaves from the side that faces the
    // target.
    const auto muzzle = GetMuzzle(mine, aim);
    if (!muzzle) return;
    SpreadShot(aim, target, distance);
    Fire(mine, target, aim, *muzzle);
}
