#include "world/combat/large_craft.h"

#include <algorithm>
#include <cstdlib>

#include "model/queries.h"
#include "world/combat/craft_systems.h"
#include "world/combat/damage.h"
#include "world/combat/shots.h"
#include "world/combat/weapons.h"
#include "world/contacts/model_hits.h"
#include "world/mission/mission_codes.h"
#include "world/objects/objects.h"
#include "world/objects/type_tables.h"
#include "world/reports.h"
#include "world/world.h"

namespace {

constexpr int kReload = kTicksPerSecond / 4;
constexpr int kTurretRange = 81921;  // 2 km

// Turns a place that is given as right, up and forward into the model's axes.
ModelPoint ToModelAxes(const Vector32& place)
{
    return {place.x, -place.z, place.y};
}

// ---- Turrets. A beam that jams their craft slows their reloading or stops it.

constexpr int kStopped = 0x28000, kSlowest = 0x18000, kSlow = 0x8000;  // strengths of the beam

// Returns by how much a turret reloads in this step.
int GetReloadStep(const CraftRecord& craft)
{
    const int jammed = craft.beam_effects[kDisablingBeam];
    if (jammed >= kStopped) return 0;
    if (jammed >= kSlow) {  // it reloads only in the second half of each second
        const int tick = kTicksPerSecond - world.clock.countdown;
        if (tick < kTicksPerSecond / 2) return 0;
        return jammed >= kSlowest ? 1 : 2;
    }
    const int skill = jammed > 0 ? 0 : craft.skill;
    const int part = skill >= 0xaaaa ? 2 : skill >= 0x5555 ? 4 : skill >= 0x4000 ? 6 : 8;
    return std::max(1, step.ticks / part);
}

// Says whether the turret may fire now. If so, it begins to reload; else it goes on reloading.
bool TakeTurn(const CraftRecord& craft, Hardpoint& turret)
{
    const int reload_step = GetReloadStep(craft);
    if (reload_step == 0) return false;
    const bool is_ready = turret.charge == 0;
    turret.charge = is_ready ? kReload : std::max(0, turret.charge - reload_step);
    return is_ready;
}

struct Muzzle {
    Vector32 position;
    int component = -1;  // of a hull that fires from its surface
};

int CountTurretsBefore(const CraftRecord& craft, int slot, int target)
{
    int count = 0;
    for (int i = 0; i < slot; ++i) count += craft.hardpoint_target[i].row == target;
    return count;
}

// The flagship fires from the corners of the hull part that is nearest to the target. Turrets with
// the same target take different corners, the first turret the nearest.
Muzzle GetHullMuzzle(int row, int slot, int target)
{
    const SpaceObject& object = world.objects[row];
    const Vector32 at = WorldToModel(row, world.objects[target].position - object.position);
    const int hull = FindNearestMainHull(object.type, at.x, at.y, at.z);
    const int place = CountTurretsBefore(world.craft[row], slot, target);
    const int vertex = FindNthNearestVertex(object.type, hull, at.x, at.y, at.z, place);
    return {GetModelPlace(row, GetComponentVertex(object.type, hull, vertex)), hull};
}

// A turret with two barrels takes them in turn.
Muzzle GetTurretMuzzle(int row, const GunMount& mount)
{
    const SpaceObject& object = world.objects[row];
    ModelPoint point = ToModelAxes(mount.position);
    if (mount.partner != kNoPartner && (world.clock.countdown & 1)) {
        point = GetComponentHardpoint(object.type, mount.component, mount.partner).point;
        point.y = -point.y;  // a hardpoint's points forward
    }
    if (GetComponentType(object.type, mount.component) == kRotatingGunTurret)
        point = RotateAboutPivotAxis(object.type, mount.component,
                                     world.craft[row].component_angle[mount.component], point);
    return {GetModelPlace(row, point)};
}

// Returns where the target will be when the shot arrives, as well as the crew can tell.
Vector32 LeadTarget(const CraftRecord& craft, int target, const Vector32& muzzle, bool fires_ions)
{
    const int error = (GetGameRandom() & 3) - 1;
    const std::uint32_t distance = VectorToAngles(world.objects[target].position - muzzle).distance;
    const int steps = std::clamp(EstimateStepsToTarget(distance, fires_ions) + error, 0, 0xffff);
    return GetPlaceAfter(target, ScaleByFraction(static_cast<std::uint16_t>(steps), craft.skill));
}

// A turret that belongs to a bank of lances fires the heavier shots.
int GetTurretShot(const CraftTypeRecord& type, int slot, int iff, bool fires_ions)
{
    const bool is_tovan = iff == Side::Tovan || iff == Side::Blue;
    for (int bank = 0; bank < 2; ++bank) {
        const int kind = type.bank_kind[bank];
        if ((kind == kTovanLance || kind == kKelmarinLance) && slot >= type.bank_first_gun[bank] &&
            slot <= type.bank_last_gun[bank])
            return fires_ions ? kFullIonBolt : is_tovan ? kTovanLance : kKelmarinLance;
    }
    return fires_ions ? kIonBolt : is_tovan ? kFullTovanBolt : kFullKelmarinBolt;
}

void FireTurretShot(int row, int slot, int target, const Vector32& muzzle, const Vector32& aim,
                    bool fires_ions)
{
    const int shot = AllocObjectSlot(kShotClass);
    if (shot == kNoRow) return;
    const int type =
        GetTurretShot(GetCraftType(world.craft[row]), slot, world.extensions[row].iff, fires_ions);
    MakeShot(shot, type, row);
    const Direction direction = VectorToAngles(aim - muzzle);
    SpaceObject& object = world.objects[shot];
    object.heading = direction.heading;
    object.pitch = direction.pitch;
    object.roll = 0;
    world.extensions[shot].lifetime = 3 * GetShotLifetime(type);  // to come as far as turrets aim
    PlaceAtMuzzle(shot, muzzle);
    AimShot(shot, target);
    PlayProjectileSound(shot, local_flight.player);
}

// ---- Exhaust

struct Plume {
    ModelPoint centre;
    int mouth;  // the y at which it begins
    int width, height, length;
};

// Plumes begin at the front of their engines, but those of the flagship at the rear: there the
// depth of the engine hardly counts.
Plume GetPlume(int type, int engine, int ship_radius)
{
    const ModelPoint low = GetComponentMin(type, engine), high = GetComponentMax(type, engine);
    const int width = high.x - low.x, height = high.z - low.z;
    const int depth = std::max((high.y - low.y) / (type == kFlagship ? 64 : 1), width);
    const int length = std::min(8 * std::max(depth, height), 2 * ship_radius);
    const int mouth = type == kFlagship ? high.y - length / 256 : low.y;
    return {GetComponentCentre(type, engine), mouth, width, height, length};
}

// Some engines burn only what flies below their upper edge.
bool IsSparedAbove(int type, int engine, const Vector32& at)
{
    const int top = GetComponentMax(type, engine).z;
    return (type == kFlagship || (type == kAurochs && GetComponentCentre(type, engine).z < 0)) &&
           at.z > top;
}

// Returns how hot it is at a place: 0 outside the plume, which widens toward its end, and most at
// the nozzle and in the middle.
int MeasureHeat(const Plume& plume, const Vector32& at, bool flagship)
{
    const std::int64_t length = plume.length, depth = at.y - plume.mouth;
    if (depth <= 0 || depth > length) return 0;
    const auto widen = [&](std::int64_t extent) {
        const std::int64_t wide = extent + extent / 2;
        return wide + depth * wide / length;
    };
    const std::int64_t width = widen(plume.width), height = widen(plume.height);
    const std::int64_t dx = std::abs(at.x - plume.centre.x), dz = std::abs(at.z - plume.centre.z);
    if (dx > width || dz > height || width + height == 0) return 0;
    const std::int64_t near = (length - depth) * 100 / length;
    const std::int64_t middle = (width + height - dx - dz) * 100 / (width + height);
    std::int64_t heat = (length >> 8) * (middle * near / 100) / 100;
    if (flagship) heat = heat / 16 * 3 / 2;
    return static_cast<int>(std::clamp<std::int64_t>(heat, 1, 64));
}

void Burn(int row, int source, int heat)
{
    PlayerRecord& record = world.players[world.objects[row].player];
    if (heat > record.hazard_strength) {
        record.hazard_strength = heat;
        record.hazard_object = source;
    }
    if (!world.craft[row].HasShields()) heat /= 8;  // a bare hull burns slowly
    ApplyHeat(row, std::max(heat, 1));
}

// ---- Hangars

constexpr int kLockgateHangar = 4096;  // its radius

bool IsInHangar(int row, int carrier_row)
{
    const SpaceObject& carrier = world.objects[carrier_row];
    const Vector32 way = world.objects[row].position - carrier.position;
    const int radius = object_types[carrier.type].size;
    if (carrier.type == kLockgate) return ApproxDistance(way) <= kLockgateHangar;

    const Vector32 at = WorldToModel(carrier_row, way);
    const auto get_distance = [&](const ModelPoint& from) {
        return ApproxDistance(at.x - from.x, at.y - from.y, at.z - from.z);
    };
    const ModelPoint gate = ToModelAxes(GetCraftType(world.craft[carrier_row]).hangar_point);
    const bool opens_below = carrier.type >= kBarbican && carrier.type <= kSeawall;
    if (opens_below && at.z > 0) return false;
    if (carrier.type == kFlagship)
        return std::abs(at.z - gate.z) <= std::abs(gate.z) * 3 / 4 &&
               get_distance(gate) <= radius / 8;
    if (get_distance(gate) <= radius / 6) return true;
    if (carrier.type != kRoadstead) return false;  // it has several hangars
    for (int i = 0; i < GetModelComponentCount(carrier.type); ++i)
        if (GetComponentType(carrier.type, i) == kHangar &&
            get_distance(GetComponentCentre(carrier.type, i)) <= radius / 6)
            return true;
    return false;
}

}  // namespace

void FireTurret(int row, int slot, int target_row)
{
    CraftRecord& craft = world.craft[row];
    const GunMount& mount = GetCraftType(craft).guns[slot];
    Hardpoint& turret = craft.hardpoint[slot];
    if (craft.IsDisabled() || craft.component_strength[mount.component] == 0 ||
        !TakeTurn(craft, turret))
        return;

    const bool fires_ions = turret.ammunition != 0;
    const Muzzle muzzle = world.objects[row].type == kFlagship
                              ? GetHullMuzzle(row, slot, target_row)
                              : GetTurretMuzzle(row, mount);
    const Vector32 target = world.objects[target_row].position;
    if (ApproxDistance(target - muzzle.position) >= kTurretRange ||
        IsHullInTheWay(row, muzzle.position, target, muzzle.component))
        return;
    const Vector32 aim = LeadTarget(craft, target_row, muzzle.position, fires_ions);
    FireTurretShot(row, slot, target_row, muzzle.position, aim, fires_ions);
}

void BurnInExhaust(int player_row, int source_row)
{
    const SpaceObject& source = world.objects[source_row];
    const int radius = object_types[source.type].size;
    const Vector32 way = world.objects[player_row].position - source.position;
    if (ApproxDistance(way) > 3 * radius) return;
    const Vector32 at = WorldToModel(source_row, way);
    if (at.y < -radius) return;
    for (int i = 0; i < GetModelComponentCount(source.type); ++i) {
        if (GetComponentType(source.type, i) != kEngine || IsSparedAbove(source.type, i, at))
            continue;
        const int heat =
            MeasureHeat(GetPlume(source.type, i, radius), at, source.type == kFlagship);
        if (heat > 0) Burn(player_row, source_row, heat);
    }
}

void SilenceInHangar(int player_row, int carrier_row)
{
    const SpaceObject& carrier = world.objects[carrier_row];
    CraftRecord& craft = world.craft[player_row];
    if (world.craft[carrier_row].IsDisabled() ||
        ApproxDistance(world.objects[player_row].position - carrier.position) >
            2 * object_types[carrier.type].size ||
        !IsInHangar(player_row, carrier_row))
        return;
    craft.beam_effects[kDisablingBeam] = kStopped;
    craft.countermeasure_timer = 0;
}
