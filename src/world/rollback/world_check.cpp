// What comes from another machine may be anything. What the simulation uses as a place in a table
// is checked, and that times and distances are short enough to be added up. Other wrong numbers
// make a strange world, but a safe one.
#include "world/rollback/world_check.h"

#include <cstdlib>
#include <cstring>

#include "ai/ai_context.h"
#include "world/combat/shots.h"
#include "world/mission/mission_file.h"
#include "world/objects/objects.h"
#include "world/objects/type_tables.h"
#include "world/world.h"

namespace {

// Compares what no step of a mission changes.
bool IsSameMission(const World& theirs, const World& own)
{
    return std::memcmp(&theirs.header, &own.header, sizeof own.header) == 0 &&
           theirs.mission_version == own.mission_version &&
           std::memcmp(&theirs.plans, &own.plans, sizeof own.plans) == 0 &&
           theirs.plan_count == own.plan_count && theirs.builtin_plans == own.builtin_plans &&
           // Else a guest would fly on alone, and obey all keys in the frames.
           (theirs.session_player_count == 1) == (own.session_player_count == 1) &&
           // A lap's end holds the machine up for as long as the host's clock has seconds left.
           theirs.mission.course_on == own.mission.course_on;
}

constexpr int kLongestTime = 1 << 28;  // ticks: flights and waits may last for hours
constexpr int kLongestMove = 1 << 26;  // in one step, which can lead across the whole world
constexpr int kFarthest = 1 << 29;
constexpr int kFarthestAim = 2 * kFarthest - 1;  // of the point that a pilot aims at
constexpr int kMostDamage = 1 << 30;
constexpr int kBanks = 2;  // of guns, and of launchers

class Inspection {
public:
    explicit Inspection(const World& of) : world_(of) {}
    bool Run();

private:
    // These find the world unsound unless the value is from 0 to below its limit; timers and points
    // may be as far below 0. In rows, components and groups all bits may be set: that names none.
    void ExpectBelow(std::int64_t value, int limit) { sound_ &= value >= 0 && value < limit; }
    template <class T>
    void ExpectPlaceOrNone(T value, int count)
    {
        if (value != static_cast<T>(-1)) ExpectBelow(value, count);
    }
    template <class T>
    void ExpectRow(T value)
    {
        ExpectPlaceOrNone(value, kObjectRows);
    }
    // Debris, explosions and dust have no flight group, so nobody aims at them.
    template <class T>
    void ExpectTarget(T row)
    {
        ExpectRow(row);
        if (row != static_cast<T>(-1)) sound_ &= row < kDebrisBase || row >= kExtraBase;
    }
    template <class T>
    void ExpectComponent(T value)
    {
        ExpectPlaceOrNone(value, kComponents);
    }
    void ExpectTimer(std::int32_t ticks) { ExpectSize(ticks, kLongestTime); }
    void ExpectPoint(const Vector32& point, int farthest = kFarthest)
    {
        for (const std::int32_t place : {point.x, point.y, point.z}) ExpectSize(place, farthest);
    }
    void ExpectSize(std::int64_t value, int limit) { ExpectBelow(std::abs(value), limit); }
    void ExpectWaypoint(std::uint16_t word)
    {
        if (word != kNoRow) ExpectBelow(word - kStartPointWord, kWaypoints);
    }
    void ExpectGroup(std::uint8_t value) { ExpectPlaceOrNone(value, world_.header.group_count); }
    void ExpectPlan(std::uint8_t slot) { sound_ &= world_.plans[slot].defined != 0; }

    void Check(const SpaceObject& object);
    void Check(const ObjectExtension& extension);
    void Check(const CraftRecord& craft);
    void Check(const ShotRecord& shot);
    void Check(const PlayerRecord& player);
    void CheckRow(int row);
    void CheckGroups();
    void CheckStats(int group);
    bool IsInItsRows(int row) const;
    bool IsCraftGroup(int group) const;
    bool IsExplodedCraft(int row) const;

    const World& world_;
    bool sound_ = true;
};

void Inspection::Check(const SpaceObject& object)
{
    ExpectBelow(object.object_class, kCourseClass + 1);
    ExpectPoint(object.position);
    ExpectBelow(object.type, kObjectTypes);
    ExpectGroup(object.flight_group);
    if (!sound_) return;
    if (const std::uint16_t* sequence = object_types[object.type].sequence)
        ExpectBelow(object.frame, CountFrames(sequence));
}

void Inspection::Check(const ObjectExtension& extension)
{
    sound_ &= extension.own_clock >= 0;
    ExpectBelow(static_cast<int>(extension.kind), static_cast<int>(ObjectKind::CourseSegment) + 1);
    ExpectBelow(extension.threats.count, kThreats + 1);
    ExpectTimer(extension.threats.rebuild_countdown);
    for (const std::int16_t row : extension.threats.rows) ExpectRow(row);
    for (const std::int32_t time : extension.threats.times) ExpectTimer(time);
    ExpectRow(extension.launcher);
    ExpectBelow(extension.source_type, kObjectTypes);
    ExpectBelow(extension.team, kTeams);
}

void Inspection::Check(const ShotRecord& shot)
{
    ExpectPlaceOrNone(shot.owner, kPlayers);
    ExpectTarget(shot.target_row);
    ExpectComponent(shot.target_component);
}

void Inspection::Check(const CraftRecord& craft)
{
    ExpectBelow(craft.craft_type, kCraftTypes);
    ExpectPlaceOrNone(craft.leader, kCraftRows);
    ExpectBelow(static_cast<int>(craft.state), static_cast<int>(CraftState::JumpingIn) + 1);
    ExpectBelow(craft.current_order, kOrders);
    ExpectBelow(craft.decision_period, kLongestTime);
    for (const std::int32_t timer : {craft.decision_countdown, craft.manoeuvre_timer,
                                     craft.bank_ready_at[0], craft.bank_ready_at[1]})
        ExpectTimer(timer);
    ExpectPoint(craft.target_point, kFarthestAim);
    for (const std::uint8_t plan : {craft.plan, craft.mission_plan, craft.saved_plan})
        ExpectPlan(plan);
    if (craft.target_word >= kStartPointWord)
        ExpectWaypoint(craft.target_word);
    else
        ExpectTarget(craft.target_word);
    ExpectComponent(craft.target_component);
    for (const std::uint16_t row : {craft.attacker_row, craft.last_shooter, craft.excluded_row})
        ExpectTarget(row);
    if (craft.ordered_target != kDropTarget) ExpectTarget(craft.ordered_target);
    for (const std::int16_t row : {craft.carried_row, craft.docked_to, craft.last_contact})
        ExpectRow(row);
    ExpectGroup(craft.escort_group);
    ExpectBelow(static_cast<int>(craft.manoeuvre), kManoeuvres);
    ExpectBelow(craft.boarded_count, std::size(craft.boarded_serials));

    constexpr int kMostPhases = 11;  // the speeds of the jump into the mission (ai/arriving.cpp)
    ExpectBelow(craft.manoeuvre_phase, kMostPhases);
    for (const std::uint8_t state : craft.component_state)  // or the fire's place in its animation
        ExpectBelow(state, CountFrames(hull_fire_sequence));
    ExpectBelow(craft.gun_banks, kBanks + 1);
    ExpectBelow(craft.launchers, kBanks + 1);
    ExpectBelow(craft.gun_count, kHardpoints + 1);
    ExpectBelow(craft.beam_fitted, kBeamCodes);
    for (const std::uint8_t warhead : craft.warhead_type)
        sound_ &= warhead == kNoObject || IsWarhead(warhead);
    ExpectBelow(craft.hull_damage, kMostDamage);
    ExpectBelow(craft.hull_strength, kMostDamage);
    if (craft.captured_by) ExpectBelow(craft.captured_by - kCaptured, world_.header.group_count);
    for (const int bank : {0, 1}) {
        ExpectBelow(craft.bank_first_gun[bank], kHardpoints);
        ExpectBelow(craft.fire_mode[bank], kAllGuns + 1);
    }
    for (const std::uint8_t system : craft.repair_order) ExpectBelow(system, kRepairedSystems);
    for (const HardpointTarget& target : craft.hardpoint_target) ExpectTarget(target.row);
}

void Inspection::Check(const PlayerRecord& player)
{
    ExpectPlaceOrNone(player.craft_row, kCraftRows);
    ExpectBelow(player.pilot_rank, kPlayerRanks);
    ExpectBelow(player.team, kTeams);
    ExpectBelow(player.flight_group, kFlightGroups);
    ExpectBelow(static_cast<int>(player.state), static_cast<int>(PlayerState::Out) + 1);
    // A search begins at the last target, which may be the kDropTarget of a craft's own orders.
    for (const std::uint16_t row :
         {player.last_target, player.hazard_object, player.view_object, player.watched_object})
        ExpectRow(row);
    for (const std::uint16_t row : {player.target, player.prompt_object}) ExpectTarget(row);
    for (const std::uint16_t row : player.target_memory) ExpectTarget(row);
    for (const std::uint16_t component : {player.target_component, player.last_component})
        ExpectComponent(component);
    ExpectPlaceOrNone(player.prompt_from, kPlayers);
    ExpectBelow(player.selected_bank, kBanks);
    ExpectBelow(player.hyperspace_ticks, kLongestTime);
    for (const std::int32_t timer : {player.prompt_timer, player.beam_countdown})
        ExpectTimer(timer);
    ExpectPoint(player.camera_position);
    sound_ &= player.last_input_tick >= 0;
    ExpectPoint(player.saved_position);
    ExpectBelow(player.chat_length, sizeof player.chat_line);
}

void Inspection::CheckGroups()
{
    MissionFile mission;
    mission.header = world_.header;
    mission.groups.assign(world_.groups.begin(), world_.groups.begin() + world_.header.group_count);
    sound_ &= FindWrongCode(mission).empty();
    for (const FlightGroupRecord& group : mission.groups)
        ExpectPlaceOrNone(group.player_slot, kPlayers);
    for (int group = 0; group < world_.header.group_count; ++group) CheckStats(group);
}

void Inspection::CheckStats(int group)
{
    const FlightGroupStats& stats = world_.group_stats[group];
    ExpectBelow(stats.start_point - kStartPointWord, kWaypoints);
    const bool may_send_craft =
        stats.counters[kEventInAll] != 0 || stats.counters[kEventArrived] < 0;
    if (may_send_craft && GetTypeOfCraftCode(world_.groups[group].craft_code) == 0) sound_ = false;
}

// Checks a row in use, and that its kind of object belongs there.
void Inspection::CheckRow(int row)
{
    const SpaceObject& object = world_.objects[row];
    Check(object);
    if (sound_) sound_ = IsInItsRows(row);
    if (object.player != -1) {
        ExpectBelow(object.player, kPlayers);
        // Else the player would be without the craft that still has him as its pilot, or could take
        // a second one from the map. He may have left the mission while it exploded.
        if (sound_ && !IsExplodedCraft(row))
            sound_ = world_.players[object.player].craft_row == row &&
                     world_.players[object.player].craft_serial == object.serial &&
                     world_.players[object.player].map_mode == 0;
    }
    if (row < kExtendedRows) {
        const ObjectExtension& extension = world_.extensions[row];
        Check(extension);
        const Vector32 from = extension.previous, to = object.position;
        for (const std::int64_t way : {std::int64_t{to.x} - from.x, std::int64_t{to.y} - from.y,
                                       std::int64_t{to.z} - from.z})
            ExpectSize(way, kLongestMove);
        if (extension.kind == ObjectKind::Craft) ExpectBelow(row, kCraftRows);
        if (extension.kind == ObjectKind::Shot) ExpectBelow(row - kShotBase, kShotRows);
    }
    if (row < kCraftRows) {
        // The threat lists of craft name only craft and the extra rows.
        const ThreatList& threats = world_.extensions[row].threats;
        for (int i = 0; i < threats.count && i < kThreats; ++i)
            if (threats.rows[i] >= kCraftRows)
                ExpectBelow(threats.rows[i] - kExtraBase, kExtraRows);
        ExpectBelow(object.flight_group, world_.header.group_count);
        Check(world_.craft[row]);
    } else if (row >= kExtraBase) {
        ExpectBelow(object.flight_group, world_.header.group_count);
        if (sound_) sound_ = !IsCraftGroup(object.flight_group);
    }
    if (row >= kShotBase && row < kShotEnd) {
        Check(world_.shots[row - kShotBase]);
        ExpectBelow(object.flight_group, world_.header.group_count);
        // Who fired it has a flight group: that pays for the hit.
        const int launcher = world_.extensions[row].launcher;
        if (launcher < kExtraBase) ExpectBelow(launcher, kCraftRows);
    }
}

// Returns where objects of a class can be. They explode in the row that they have.
RowRange GetPossibleRows(int object_class)
{
    if (object_class == kExplosionClass) return {0, kExtraBase};
    if (object_class == kCourseClass) return {0, kCraftRows};
    if (IsShotClass(object_class)) return {kShotBase, kShotEnd};
    const RowRange rows = GetClassRows(object_class);
    return rows.end > 0 ? rows : RowRange{kExtraBase, kObjectRows};
}

// Contacts, damage and the choice of targets go by an object's class or type, and use the records
// that only its own rows have.
bool Inspection::IsInItsRows(int row) const
{
    const SpaceObject& object = world_.objects[row];
    const RowRange rows = GetPossibleRows(object.object_class);
    return row >= rows.first && row < rows.end &&
           rows == GetPossibleRows(object_types[object.type].object_class);
}

bool Inspection::IsCraftGroup(int group) const
{
    const int type = GetTypeOfCraftCode(world_.groups[group].craft_code);
    return object_types[type].kind == ObjectKind::Craft;
}

bool Inspection::IsExplodedCraft(int row) const
{
    return row < kCraftRows && world_.objects[row].object_class == kExplosionClass &&
           world_.extensions[row].kind == ObjectKind::Explosion;
}

bool Inspection::Run()
{
    CheckGroups();
    for (int row = 0; sound_ && row < kObjectRows; ++row)  // dust is this machine's own
        if (world_.objects[row].type && !IsDustRow(row)) CheckRow(row);
    for (const PlayerRecord& player : world_.players) Check(player);
    ExpectBelow(world_.mission.difficulty, Difficulty::Hard + 1);
    return sound_;
}

}  // namespace

bool CanBeFlown(const World& theirs, const World& own)
{
    return IsSameMission(theirs, own) && Inspection(theirs).Run();
}
