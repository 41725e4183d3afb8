/*
 * Wears down the component that was hit and hands back the damage that goes on to the hull. When a
 * component fails, its strength is set to zero first, because the count of standing generators
 * reads it, and its state is changed before players are retargeted, because their search passes
 * over what is not intact. Score, explosion and radio report follow. Separate functions set off
 * explosions on the main hulls of a ship. Everything is read from and written to the shared world
 * tables by row.
 */
#include "world/combat/component_damage.h"

#include <algorithm>

#include "base/bounded_list.h"
#include "model/queries.h"
#include "player/target_geometry.h"
#include "profile/settings.h"
#include "world/combat/destruction.h"
#include "world/combat/shots.h"
#include "world/contacts/hit_code.h"
#include "world/line_numbers.h"
#include "world/objects/objects.h"
#include "world/objects/type_tables.h"
#include "world/reports.h"
#include "world/sound_numbers.h"
#include "world/world.h"

namespace {

constexpr int kStrengthUnit = 16;  // the damage in one point of a component's strength

// Returns the damage that a ram does to the flagship's bridge. Once the shields are gone, a dying
// Barb destroys the whole ship, and a Yawl nearly does.
int MeasureRam(int row, int component, int damage, int source)
{
    const CraftRecord& craft = world.craft[row];
    // Damage that comes back unchanged tells DamageComponent that this was no ram, and the bridge
    // is then left alone.
    if (CountStandingShieldGenerators(row) != 0 || craft.front_shield > 0 ||
        craft.rear_shield > 0 || !IsCraft(source))
        return damage;
    // Adds what the bridge soaks up to what is left of the hull. With strength 10, hull strength
    // 1000 and hull damage 300 this is 160 + 700 = 860; the bridge takes 160, and DamageComponent
    // passes on the 700 that finish the hull.
    const int to_the_end = craft.component_strength[component] * kStrengthUnit - craft.hull_damage +
                           craft.hull_strength;
    const int type = world.objects[source].type;
    // Leaves about 5 percent of the hull: 50 points of 1000. The division comes first and rounds
    // down, so 1099 leaves 50 too.
    if (type == kYawl) return to_the_end - craft.hull_strength / 100 * 5;
    if (type == kBarb && world.craft[source].state == CraftState::Dying) return to_the_end;
    return damage;
}

// In easy games of the newest missions a ship loses its shields with its last generator.
void DropShieldsWithLastGenerator(int row)
{
    if (world.mission_version != kNewestMission || world.mission.difficulty != Difficulty::Easy ||
        CountStandingShieldGenerators(row) != 0)
        return;
    world.craft[row].front_shield = world.craft[row].rear_shield = 0;
}

// Players who had targeted the component get the next one that is intact and can be targeted.
void RetargetPlayers(int row, int component)
{
    const int type = world.objects[row].type;
    const int count = GetModelComponentCount(type);
    for (int player = 0; player < kPlayers; ++player) {
        PlayerRecord& record = world.players[player];
        if (record.state != PlayerState::Flying || record.target != row ||
            record.target_component != component)
            continue;
        // Goes round from the component after the lost one: of five, losing 3 tries 4, 0, 1, 2. If
        // none will do, the walk ends where it began and the target stays as it was.
        int next = component;
        do next = (next + 1) % count;
        while (next != component && (world.craft[row].component_state[next] != kComponentIntact ||
                                     !CanTargetComponent(type, next)));
        record.target_component = next;
    }
}

void ScoreCourseHit(bool is_turning)  // points, and two seconds more
{
    ++world.mission.course_hits;
    world.mission.course_score += is_turning ? 100 : 50;
    world.time_limit = MakeTimeLimit(world.time_limit.InSeconds() + 2);
}

void ExplodeComponent(int row, int component)
{
    const SpaceObject& object = world.objects[row];
    ModelPoint centre = GetComponentCentre(object.type, component);
    // On the course a part may have turned, so its centre is turned by the same angle; otherwise
    // the explosion would appear where the part is at rest.
    if (world.mission.course_on)
        centre = RotateAboutPivotAxis(object.type, component,
                                      world.craft[row].component_angle[component], centre);
    const int explosion = CreateExplosion(kExplosion, GetModelPlace(row, centre));
    if (explosion == kNoRow) return;
    world.objects[explosion].heading = object.heading;
    world.objects[explosion].pitch = object.pitch;
    world.extensions[explosion].speed = world.extensions[row].speed;
    // A part 10240 units large gives a size of 20. The cap takes effect from 130560 units on.
    world.extensions[explosion].explosion_size =
        std::min(255, GetComponentLargestSize(object.type, component) / 512);
    PlayExplosionSound(explosion);
}

void ReportKilledPart(int row, int component, int source)
{
    const int dealer = GetDealer(source);
    if (!IsCraft(dealer) || world.objects[dealer].player != local_flight.player) return;
    struct Line {
        int part;
        int line;  // its place among those of kWingmanPartShotOff
        int chance;
    };
    constexpr Line kLines[] = {
        {kGunTurret, 2, 0x4000},           {kSmallGun, 2, 0x4000},
        {kRotatingGunTurret, 2, 0x4000},   {kShieldGenerator, 3, kAlways},
        {kLauncher, 1, kAlways},           {kRotatingLauncher, 1, kAlways},
        {kCommSystem, 4, kAlways},         {kBeamSystem, 4, kAlways},
        {kRotatingCommSystem, 4, kAlways}, {kRotatingBeamSystem, 4, kAlways}};
    const int part = GetComponentType(world.objects[row].type, component);
    // A part that is not in the table falls without a word.
    for (const Line& line : kLines)
        if (line.part == part)
            SayFlightGroupLine(local_flight.player, kAnyWingman, kWingmanPartShotOff, line.line,
                               row, line.chance);
}

void LoseComponent(int row, int component, int source)
{
    const int type = world.objects[row].type;
    CraftRecord& craft = world.craft[row];
    craft.component_strength[component] = 0;
    if (GetComponentType(type, component) == kShieldGenerator) DropShieldsWithLastGenerator(row);
    // A part that cannot be destroyed keeps its state and stays a target. Its strength is 0 all
    // the same, so later hits go to the hull in full.
    if (IsComponentDestructible(type, component)) {
        craft.component_state[component] = kComponentDestroyed;
        RetargetPlayers(row, component);
    }
    // A part whose angle is not 0 at this moment counts as turning and brings 100 points instead
    // of 50.
    if (world.mission.course_on) ScoreCourseHit(craft.component_angle[component] != 0);
    ExplodeComponent(row, component);
    ReportKilledPart(row, component, source);
}

using Hulls = BoundedList<int, 16>;
Hulls FindMainHulls(int type)
{
    Hulls hulls;
    for (int i = 0; i < GetModelComponentCount(type); ++i)
        if (GetComponentType(type, i) == kMainHull) hulls.Add(i);
    // Component 0 stands in when no main hull is marked. The list is thus never empty, and callers
    // may take its first entry or a remainder by its size.
    if (hulls.IsEmpty()) hulls.Add(0);
    return hulls;
}

ModelPoint ChooseVertex(int type, int component)
{
    const int vertices = GetComponentVertexCount(type, component);
    // A component without vertices gives its centre, which also avoids a remainder by zero.
    return vertices > 0 ? GetComponentVertex(type, component, GetGameRandom() % vertices)
                        : GetComponentCentre(type, component);
}

int CreateHullExplosion(int row, const ModelPoint& point, int explosion_type, int explosion_size)
{
    const int explosion = CreateExplosion(explosion_type, GetModelPlace(row, point));
    if (explosion != kNoRow)
        world.extensions[explosion].explosion_size = std::min(255, explosion_size);
    return explosion;
}

}  // namespace

int CountStandingShieldGenerators(int row)
{
    const CraftRecord& craft = world.craft[row];
    const int type = world.objects[row].type;
    int standing = 0;
    // Asks for strength and not for state, so that a generator counts as lost as soon as its
    // strength is used up. Each one adds 1, however strong it is.
    for (int i = 0; i < GetModelComponentCount(type); ++i)
        standing += GetComponentType(type, i) == kShieldGenerator && craft.component_strength[i];
    return standing;
}

int DamageComponent(int row, HitCode hit, int damage, int source_row)
{
    // Codes count from 1, so hit 3 is component 2. The caller must pass a code that names a
    // component, for the result is used as an index at once.
    const int component = hit - 1;
    CraftRecord& craft = world.craft[row];
    const int type = world.objects[row].type;
    const bool is_flag_bridge = type == kFlagship && GetComponentType(type, component) == kBridge;
    const int strength = craft.component_strength[component];
    if (strength == 0 || (strength == kIndestructible && !is_flag_bridge)) return damage;

    // Even a hit without damage counts as 1.
    int force = std::max(damage, 1);
    if (world.mission_version == kNewestMission && is_flag_bridge) {
        force = MeasureRam(row, component, damage, source_row);
        if (force == damage) return damage;  // only such rams damage the bridge
    }
    const int left = strength * kStrengthUnit - force;
    if (left > 0) {
        // The remainder is dropped: strength 10 hit by 20 leaves 140, which is 8 points, and a hit
        // of 1 already costs a whole point. The floor of 1 keeps a surviving part from counting as
        // lost, so strength 1 falls only to a single blow of 16 or more.
        craft.component_strength[component] = std::max(1, left / kStrengthUnit);
        return 0;
    }
    LoseComponent(row, component, source_row);
    // What the part did not soak up goes on: strength 2 takes 32 of a blow of 50 and returns 18.
    return -left;
}

void SetOffSmallExplosion(int row)
{
    if (GetGameRandom() >= 0x1fff) return;
    const int type = world.objects[row].type;
    const Hulls hulls = FindMainHulls(type);
    const int hull = hulls[GetGameRandom() % hulls.size()];
    // A hull part without strength no longer explodes, and no other is tried in its place.
    if (world.craft[row].component_strength[hull] == 0) return;
    const ModelPoint point = ChooseVertex(type, hull);
    const int explosion_type = kSmallExplosion + (GetGameRandom() & 1);
    const int explosion =
        CreateHullExplosion(row, point, explosion_type, object_types[type].size / 1024);
    if (explosion != kNoRow) PlayExplosionSound(explosion);
}

void SetOffGreatExplosion(int row)
{
    const int type = world.objects[row].type;
    world.objects[GetClassRows(kExplosionClass).first].type = 0;  // makes room for it
    // The divisor is 64 where small explosions have 1024, so this one is 16 times as large until
    // the cap of 255, which a type size of 16384 already reaches.
    CreateHullExplosion(row, GetComponentCentre(type, FindMainHulls(type)[0]), kExplosion,
                        object_types[type].size / 64);
    // The sound belongs to the ship's row, so it is heard even if no explosion could be created.
    PlaySoundEffect(kSoundLargeBlast, row, local_flight.player);
}
