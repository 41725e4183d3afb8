#include "world/mission/craft_creation.h"

#include <algorithm>
#include <cstring>

#include "ai/pilots.h"
#include "model/queries.h"
#include "world/combat/ship_systems.h"
#include "world/combat/weapons.h"
#include "world/mission/arrivals.h"
#include "world/mission/formations.h"
#include "world/objects/objects.h"
#include "world/objects/type_tables.h"
#include "world/reports.h"
#include "world/world.h"

namespace {

enum class Entry { Start, Hangar, Hyperspace };

// Where and how the craft of a wave come into the world.
struct Staging {
    int group;
    Entry entry = Entry::Start;
    Vector32 position{};
    std::uint16_t heading = 0, pitch = kLevel;
    int formation = 0, spacing = 0;
    int leader_row = kNoRow;
    bool for_players = false;  // players get their craft: only while the mission begins
};

bool HasClockStarted()
{
    return GetMissionClock() != 0;
}

// ---- Weapons

void ArmHardpoints(CraftRecord& craft, int first, int last, std::uint8_t kind, int ammunition)
{
    for (int slot = first; slot <= last && slot < kHardpoints; ++slot)
        craft.hardpoint[slot] = {kind, kFullCharge, static_cast<std::uint8_t>(ammunition), 0};
}

void FitGuns(CraftRecord& craft, const CraftTypeRecord& type, bool has_player)
{
    for (int bank : {0, 1}) {
        craft.bank_kind[bank] = type.bank_kind[bank];
        craft.fire_mode[bank] = has_player ? kSingle : kHoldFire;
        if (!type.bank_kind[bank]) continue;
        const bool turrets = type.bank_mode[bank] == kTurretBank;
        ArmHardpoints(craft, type.bank_first_gun[bank], type.bank_last_gun[bank],
                      turrets ? kTurretHardpoint : type.bank_kind[bank], 0);
        craft.gun_count += type.bank_guns[bank];
        if (turrets) continue;
        ++craft.gun_banks;
        craft.bank_first_gun[bank] = type.bank_first_gun[bank];
    }
}

// The Barrow alone uses its second launcher, for swift missiles.
void FitLaunchers(CraftRecord& craft, int group, int object_type, const CraftTypeRecord& type)
{
    constexpr int kMostForPlayers = 9;
    const FlightGroupRecord& record = world.groups[group];
    const int warhead = GetTypeOfWarheadCode(record.warhead_code);
    for (int launcher : {0, 1}) {
        const bool second = launcher == 1;
        if (!type.launcher_kind[launcher] || (second && object_type != kBarrow)) continue;
        const int kind = second && !world.mission.course_on ? kSwiftMissile : warhead;
        if (kind == kNoObject) continue;
        int load = GetWarheadLoad(group, type, launcher);
        if (record.HasPlayer() && object_type != kBarrow) load = std::min(load, kMostForPlayers);
        craft.warhead_type[launcher] = static_cast<std::uint8_t>(kind);
        ArmHardpoints(craft, type.launcher_first[launcher], type.launcher_last[launcher],
                      static_cast<std::uint8_t>(kind), load);
        craft.launchers = static_cast<std::uint8_t>(launcher + 1);  // the first may be empty
    }
}

void FitBeamAndCountermeasures(CraftRecord& craft, int group, int object_type,
                               const CraftTypeRecord& type)
{
    const FlightGroupRecord& record = world.groups[group];
    craft.beam_fitted = object_type <= kFinial ? 0 : record.beam_code;
    craft.beam_recharge = kRechargeNeutral;
    craft.beam_energy = craft.beam_fitted ? kFullBeam : 0;
    craft.countermeasure_kind = record.countermeasure;
    if (craft.countermeasure_kind)
        craft.countermeasure_count = craft.countermeasure_kind == kDecoys
                                         ? type.countermeasure_load * 2 / 3
                                         : type.countermeasure_load;
}

// ---- Systems and shields

bool HasShieldGenerator(int group, const CraftTypeRecord& type)
{
    return type.shields_fitted || HasStatus(group, kAddShields) || HasStatus(group, kAddBoth);
}

// Each reason to leave a system out toggles its bit: two of them put it back.
void FitSystems(CraftRecord& craft, int group, const CraftTypeRecord& type)
{
    using enum PanelSystem;
    int parts = (1 << kPanelSystems) - 1, systems = kAllSystemBits;
    if (!craft.gun_banks) systems ^= kLaserBit;
    if (!craft.launchers) systems ^= kLauncherBit;
    if (!type.has_jump_drive && !HasStatus(group, kAddDrive) && !HasStatus(group, kAddBoth))
        systems ^= kJumpDriveBit;
    if (HasStatus(group, kNoDrive)) systems ^= kJumpDriveBit;
    if (HasStatus(group, kNoShields)) systems ^= kShieldBit;
    if (HasStatus(group, kWeakShields)) systems ^= kShieldBit;
    if (!HasShieldGenerator(group, type)) {
        systems ^= kShieldBit;
        parts ^= GetPanelBits(ShieldEnergy);
    }
    if (!craft.countermeasure_count) systems ^= kCountermeasureBit;
    if (!craft.beam_fitted) {
        systems ^= kBeamBit;
        parts ^= GetPanelBits(BeamGauge, BeamEnergy);
    }
    craft.panel_fitted = craft.panel_working = static_cast<std::uint16_t>(parts);
    craft.systems_fitted = craft.systems_working = static_cast<std::uint16_t>(systems);
}

void ChargeShields(CraftRecord& craft, int group, const CraftTypeRecord& type, bool has_player)
{
    const std::int32_t charge = HasShieldGenerator(group, type) ? type.shield : 0;
    craft.front_shield = has_player ? charge : 2 * charge;
    craft.rear_shield = has_player ? charge : 0;
    craft.shield_mode = has_player ? kEven : kFrontAlone;
    const auto change = [&](std::initializer_list<int> codes, int times, int part) {
        if (std::none_of(codes.begin(), codes.end(),
                         [&](int code) { return HasStatus(group, code); }))
            return;
        craft.front_shield = craft.front_shield * times / part;
        craft.rear_shield = craft.rear_shield * times / part;
    };
    change({kNoShields, kEmptyShields}, 0, 1);
    change({kWeakShields}, 1, 2);
    change({kDoubleShields, kDoubleShieldsToo}, 2, 1);
    change({kHalfShields, kHalfShieldsToo}, 1, 2);
}

// ---- Components

void DestroyComponent(CraftRecord& craft, int component)
{
    if (component >= kComponents) return;
    craft.component_state[component] = kComponentTornOff;
    craft.component_strength[component] = 0;
}

void FitComponents(CraftRecord& craft, int group, int object_type)
{
    const bool no_turrets = HasStatus(group, kNoTurrets) || HasStatus(group, kMuteTurrets);
    const int count = CountCraftComponents(object_type);
    for (int i = 0; i < count; ++i) {
        const int kind = GetComponentType(object_type, i);
        craft.component_strength[i] = IsComponentDestructible(object_type, i)
                                          ? GetComponentStrength(object_type, kind)
                                          : kIndestructible;
        if (no_turrets && (kind == kGunTurret || kind == kSmallGun || kind == kRotatingGunTurret))
            DestroyComponent(craft, i);
    }
    for (std::uint8_t component : GetMissingComponents(object_type, world.groups[group].beam_code))
        DestroyComponent(craft, component);
}

// ---- Plans

BuiltinPlan GetFirstPlan(const Staging& staging, const MissionOrder& order)
{
    if (staging.entry == Entry::Hyperspace) return BuiltinPlan::outofhyperspacepln;
    if (staging.entry == Entry::Hangar) return BuiltinPlan::exithangarpln;
    return staging.leader_row == kNoRow ? GetLeaderPlan(order.code) : GetFollowerPlan(order.code);
}

void StartFlying(int row, const Staging& staging)
{
    CraftRecord& craft = world.craft[row];
    const MissionOrder& order = world.groups[staging.group].orders[0];
    craft.mission_plan = GetPlanSlot(GetLeaderPlan(order.code));
    craft.throttle = GetStartThrottle(order);
    if (craft.throttle == 0 && world.objects[row].IsFlownByPlayer())
        craft.throttle = GetOrderThrottle(order);  // players never stand still at first
    world.extensions[row].speed = ScaleByFraction(GetCraftType(craft).top_speed, craft.throttle);
    StartCraftPlan(row, GetFirstPlan(staging, order));
}

// ---- Places

// Turns an offset in formation sizes, which were halved, into one of the world.
Vector32 Enlarge(const Vector32& offset, const CraftTypeRecord& type)
{
    return offset * (1 << type.size_shift);
}

Vector32 GetPlaceInWave(const Staging& staging, const CraftTypeRecord& type, int member)
{
    Vector32 offset =
        GetFormationOffset(type, staging.formation, member, staging.spacing, kClosestAtStart);
    const int divisor = GetFormationDivisor(staging.formation);
    offset = {offset.x / divisor, offset.y / divisor, offset.z / divisor};
    const Basis basis = staging.leader_row == kNoRow
                            ? MakeObjectBasis(0, staging.pitch, staging.heading)
                            : GetObjectBasis(staging.leader_row);
    return staging.position + Enlarge(LocalToWorld(basis, offset), type);
}

// ---- The craft itself

void GiveToPlayer(int row, int slot, const CraftTypeRecord& type)
{
    PlayerRecord& player = world.players[slot];
    world.objects[row].player = slot;
    player.craft_row = row;
    player.craft_serial = world.objects[row].serial;
    player.flight_group = world.objects[row].flight_group;
    player.player_info = type.player_info;
    player.place = 0;
}

void FillObject(int row, int object_type, const Staging& staging, const Vector32& position)
{
    const FlightGroupRecord& group = world.groups[staging.group];
    const ObjectTypeRecord& type = object_types[object_type];
    SpaceObject& object = world.objects[row];
    object.serial = world.object_serial_counter++;
    object.object_class = type.object_class;
    object.type = static_cast<std::uint8_t>(object_type);
    object.position = position;
    object.heading = staging.heading;
    object.pitch = staging.pitch;
    object.roll = 0;
    object.flight_group = static_cast<std::uint8_t>(staging.group);
    object.strength = 0;
    object.frame = object.counter = 0;
    object.player = -1;

    constexpr int kLarge = 8191;
    const std::int32_t size = object_type == kAerialArray ? type.size * 8 : type.size;
    ObjectExtension extension{};
    extension.kind = type.kind;
    extension.previous = position;
    // Ships do less damage by ramming than their size suggests.
    extension.impact_damage = size > kLarge ? size : size * 4;
    extension.launcher = static_cast<std::int16_t>(row);
    extension.source_type = object.type;
    extension.iff = group.iff;
    extension.team = group.team;
    extension.markings = group.markings;
    extension.MarkTurned();
    extension.craft = world.extensions[row].craft;
    extension.threats = world.extensions[row].threats;
    world.extensions[row] = extension;
}

std::uint32_t TakeCraftNumber(int group)
{
    const FlightGroupRecord& record = world.groups[group];
    if (record.numbering_pool && !record.own_numbering)
        return ++world.mission.numbering_pools[record.numbering_pool];
    return world.group_stats[group].craft_numbered + 1;  // counted when the craft is complete
}

void FillPilot(CraftRecord& craft, int rank)
{
    craft.skill = kSkills[rank];
    craft.decision_period = kDecisionPeriods[rank];
    craft.ai_random = GetGameRandom() ^ 0xbeef;  // else it would draw what the game draws next
    craft.waypoint_index = kFirstRoutePoint;
    craft.target_word = craft.ordered_target = kNoRow;
    craft.target_component = kNoComponent;
    craft.escort_group = kNoFlightGroup;
    craft.attacker_row = craft.last_shooter = craft.excluded_row = kNoRow;
    craft.carried_row = craft.docked_to = craft.last_contact = -1;
    craft.pitch_goal = kLevel;
}

void FillMotion(CraftRecord& craft, const CraftTypeRecord& type, const Staging& staging)
{
    craft.pitch_command = static_cast<std::int16_t>(staging.pitch);
    craft.heading_copy = static_cast<std::int16_t>(staging.heading);
    craft.own_top_speed = static_cast<std::int16_t>(type.top_speed);
    craft.pitch_rate = type.pitch_rate;
    craft.roll_rate = type.roll_rate;
    craft.heading_rate = type.turn_rate;
    craft.pitch_rate_factor = craft.roll_rate_factor = craft.heading_rate_factor = 0xffff;
    craft.SetBoost(false);
}

void FillCraft(int row, int object_type, const Staging& staging, int member)
{
    const FlightGroupRecord& group = world.groups[staging.group];
    const CraftTypeRecord& type = craft_types[GetCraftTypeRow(object_type)];
    const bool has_player = world.objects[row].IsFlownByPlayer();
    CraftRecord craft{};
    craft.number = TakeCraftNumber(staging.group);
    craft.craft_type = GetCraftTypeRow(object_type);
    craft.leader =
        staging.leader_row == kNoRow ? kNoLeader : static_cast<std::uint8_t>(staging.leader_row);
    craft.formation = static_cast<std::uint8_t>(staging.formation);
    craft.spacing = static_cast<std::uint8_t>(staging.spacing);
    craft.member = static_cast<std::uint8_t>(member);
    craft.weak_hull_damage = type.weak_hull_damage;
    craft.hull_strength = type.hull;
    craft.known_to_team[group.team] = 1;
    craft.shield_recharge = craft.gun_recharge = kRechargeNeutral;
    craft.launcher_mode[0] = craft.launcher_mode[1] = kOneTube;
    for (HardpointTarget& target : craft.hardpoint_target) target.row = -1;
    for (int system = 0; system < kRepairedSystems; ++system) {
        craft.repair_marker[system] = kSystemWorks;
        craft.repair_order[system] = static_cast<std::uint8_t>(system);
    }
    const char* cargo = member == group.special_member ? group.special_cargo : group.cargo;
    std::memcpy(craft.cargo, cargo, sizeof craft.cargo);

    FillPilot(craft, group.ai_rank);
    FillMotion(craft, type, staging);
    FitGuns(craft, type, has_player);
    FitLaunchers(craft, staging.group, object_type, type);
    FitBeamAndCountermeasures(craft, staging.group, object_type, type);
    FitSystems(craft, staging.group, type);
    ChargeShields(craft, staging.group, type, has_player);
    FitComponents(craft, staging.group, object_type);
    world.craft[row] = craft;
}

int CreateCraft(const Staging& staging, int member)
{
    const FlightGroupRecord& group = world.groups[staging.group];
    const int object_type = GetTypeOfCraftCode(group.craft_code);
    const CraftTypeRecord& type = craft_types[GetCraftTypeRow(object_type)];
    const int row = AllocObjectSlot(object_types[object_type].object_class);
    if (row == kNoRow) return kNoRow;

    FillObject(row, object_type, staging, GetPlaceInWave(staging, type, member));
    if (staging.for_players && group.HasPlayer() && member == group.player_member)
        GiveToPlayer(row, group.player_slot, type);
    FillCraft(row, object_type, staging, member);
    StartFlying(row, staging);
    ++world.group_stats[staging.group].craft_numbered;

    if (world.mission_version == kNewestMission &&
        (object_type == kBawley || object_type == kMerlon))
        world.objects[row].object_class = kLightCraftClass;  // in older missions they are ships
    return row;
}

// ---- Where a group comes from

bool StageInHangar(Staging& staging)
{
    const FlightGroupRecord& group = world.groups[staging.group];
    const int carrier = FindFlightGroupLeader(group.mothership);
    if (carrier == kNoRow) return false;
    const CraftTypeRecord& type = GetCraftType(world.craft[carrier]);
    staging.entry = Entry::Hangar;
    staging.position = GetPlaceOn(carrier, type.hangar_point);
    const Direction direction =
        VectorToAngles(GetPlaceOn(carrier, type.hangar_exit) - staging.position);
    staging.heading = direction.heading;
    staging.pitch = direction.pitch;
    staging.formation = group.wave_size > 3 ? kTwoColumns : kWedge;
    return true;
}

bool HasOneSeatATeam()  // judged by the first team
{
    int seats = 0;
    for (int group = 0; group < world.header.group_count; ++group)
        seats += world.groups[group].player_group && world.groups[group].team == 0;
    return seats == 1;
}

// Returns the group whose start point a wave uses. With one seat a team they take turns.
int ChooseMeleeStart(int group)
{
    if (!HasOneSeatATeam()) return group;
    const FlightGroupRecord& record = world.groups[group];
    const int wave = world.group_stats[group].craft_numbered / std::max<int>(record.wave_size, 1);
    const int turn = (record.player_group & 1 ? wave : -wave) - 3;
    const int seat = ((turn * 3 + record.player_group) & 7) + 1;
    int source = group;
    for (int other = 0; other < world.header.group_count; ++other)
        if (world.groups[other].player_group == seat) source = other;
    return source;
}

// Players come somewhere around the start point, so that no enemy can lie in wait for them.
Vector32 GetMeleePlace(int group)
{
    Vector32 place = GetPointPosition(kStartPointWord, ChooseMeleeStart(group));
    if (world.groups[group].HasPlayer())
        for (std::int32_t* axis : {&place.x, &place.y})
            *axis += GiveRandomSign(GetGameRandom() & 0x7fff);
    return place;
}

Vector32 GetStartPlace(int group)
{
    const FlightGroupRecord& record = world.groups[group];
    if (HasClockStarted() && record.player_group) {
        if (world.header.IsMelee()) return GetMeleePlace(group);
        if (world.mission_version == kNewestMission && record.waypoint_on[1])
            return GetPointPosition(kStartPointWord + 1, group);  // of players' later craft
    }
    return GetPointPosition(kStartPointWord, group);
}

void StageInSpace(Staging& staging, bool whole_wave)
{
    // The length of the craft's way in, in seconds at jump speed. They brake on it, and so take
    // eleven seconds.
    constexpr int kJumpLength = 8;
    const FlightGroupRecord& group = world.groups[staging.group];
    staging.position = GetStartPlace(staging.group);
    staging.formation = group.formation;
    staging.spacing = group.spacing;
    if (group.waypoint_on[kFirstRoutePoint]) {
        const Vector32 way =
            GetPointPosition(kStartPointWord + kFirstRoutePoint, staging.group) - staging.position;
        const Direction direction = VectorToAngles(way);
        staging.heading = direction.heading;
        staging.pitch = direction.pitch;
    }
    if (!HasClockStarted() || !whole_wave || group.from_mothership || group.HasPlayer() ||
        world.mission.course_on)
        return;
    const Vector32 way = AnglesToVector(0xffff, staging.heading, staging.pitch);
    staging.entry = Entry::Hyperspace;
    staging.position = staging.position - way * kJumpLength;
}

}  // namespace

void CreateCraftGroup(int group, int member, bool at_start)
{
    const FlightGroupRecord& record = world.groups[group];
    FlightGroupStats& stats = world.group_stats[group];
    const bool whole_wave = member == kWholeWave;
    Staging staging{group};
    staging.for_players = at_start;
    if (record.from_mothership && HasClockStarted() && !world.mission.course_on && whole_wave) {
        if (!StageInHangar(staging)) return;
    } else {
        StageInSpace(staging, whole_wave);
    }
    if (!whole_wave) staging.leader_row = FindFlightGroupLeader(group);

    const int first = whole_wave ? 0 : member, end = whole_wave ? record.wave_size : member + 1;
    for (int i = first; i < end && stats.counters[kEventArrived] < stats.counters[kEventInAll];
         ++i) {
        const int row = CreateCraft(staging, i);
        if (row == kNoRow) return;
        if (staging.leader_row == kNoRow) staging.leader_row = row;
        ++stats.counters[kEventArrived];
        if (i == record.special_member) ++stats.special[kEventArrived];
    }
    if (HasClockStarted() && whole_wave && staging.leader_row != kNoRow)
        ShowGroupArrival(group, staging.leader_row);
}

Vector32 GetDeliveryPoint(int group, int member, int leader_row)
{
    const FlightGroupRecord& record = world.groups[group];
    const int object_type = GetTypeOfCraftCode(record.craft_code);
    Vector32 place;
    if (const std::uint8_t row = GetCraftTypeRow(object_type); row != kNoCraftType) {
        place = GetPointPosition(kStartPointWord, group);
        if (leader_row != kNoRow) {
            const CraftTypeRecord& type = craft_types[row];
            const Vector32 offset =
                GetFormationOffset(type, record.formation, member, record.spacing, kClosestAtStart);
            place = place + Enlarge(LocalToWorld(GetObjectBasis(leader_row), offset), type);
        }
    } else {
        place = GetObjectPlace(group, member);
    }
    place.z += GetModelMax(object_type).z;
    return place;
}
