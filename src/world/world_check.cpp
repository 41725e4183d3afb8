// What comes from another machine may be anything. Only what the simulation uses as a place in a
// table is looked at: other wrong numbers make a strange world, but a safe one.
#include <cstring>

#include "world/mission_file.h"
#include "world/type_tables.h"
#include "world/world.h"
#include "world/world_image.h"

namespace {

// No step changes these.
bool IsSameMission(const World& theirs, const World& own)
{
    // The records are compared byte by byte. Equality here is what makes the header's group count
    // and the plan table in their world as good as our own, and Inspection builds on both.
    return std::memcmp(&theirs.header, &own.header, sizeof own.header) == 0 &&
           theirs.mission_version == own.mission_version &&
           std::memcmp(&theirs.plans, &own.plans, sizeof own.plans) == 0 &&
           theirs.plan_count == own.plan_count && theirs.builtin_plans == own.builtin_plans;
}

// Walks a received world and gathers one verdict in `sound_`. A failed check clears the flag and
// none sets it again, so the order of the checks does not matter and the walk goes on after the
// first failure.
class Inspection {
public:
    explicit Inspection(const World& of) : world_(of) {}
    bool Run();

private:
    // Every value is one of a table's places, or none of them where that is allowed.
    void Place(std::int64_t value, int count) { sound_ &= value >= 0 && value < count; }
    // None is all ones in the value's own type: 0xff for an unsigned byte, 0xffff for an unsigned
    // word, -1 for a signed one. A value widened before the call would lose that meaning.
    template <class T>
    void PlaceOrNone(T value, int count)
    {
        if (value != static_cast<T>(-1)) Place(value, count);
    }
    template <class T>
    void Row(T value)
    {
        PlaceOrNone(value, kObjectRows);
    }
    template <class T>
    void Component(T value)
    {
        PlaceOrNone(value, kComponents);
    }
    void Waypoint(std::uint16_t word)
    {
        // Waypoint words count up from kStartPointWord, so the offset is what must lie within the
        // waypoints.
        if (word != kNoRow) Place(word - kStartPointWord, kWaypoints);
    }
    // The limit is the number of groups in this mission, not the size of the table.
    void Group(std::uint8_t value) { PlaceOrNone(value, world_.header.group_count); }
    // A byte cannot leave the 256 plan slots, so only an undefined slot can be wrong.
    void Plan(std::uint8_t slot) { sound_ &= world_.plans[slot].defined != 0; }

    void Check(const SpaceObject& object);
    void Check(const ObjectExtension& extension);
    void Check(const CraftRecord& craft);
    void Check(const ShotRecord& shot);
    void Check(const PlayerRecord& player);
    void CheckGroups();

    const World& world_;
    bool sound_ = true;
};

void Inspection::Check(const SpaceObject& object)
{
    // Place takes a count, so the last allowed value is passed plus one here and for the enums
    // below.
    Place(object.object_class, kCourseClass + 1);
    Place(object.type, kObjectTypes);
    Group(object.flight_group);
    PlaceOrNone(object.player, kPlayers);
}

void Inspection::Check(const ObjectExtension& extension)
{
    Place(static_cast<int>(extension.kind), static_cast<int>(ObjectKind::CourseSegment) + 1);
    // Counts of 0 to 16 pass. The rows are checked over the whole array, whatever the count says.
    Place(extension.threats.count, 17);
    for (const std::int16_t row : extension.threats.rows) Row(row);
    Row(extension.launcher);
    Place(extension.source_type, kObjectTypes);
    Place(extension.team, kTeams);
}

void Inspection::Check(const ShotRecord& shot)
{
    PlaceOrNone(shot.owner, kPlayers);
    Row(shot.target_row);
    Component(shot.target_component);
}

void Inspection::Check(const CraftRecord& craft)
{
    Place(craft.craft_type, kCraftTypes);
    PlaceOrNone(craft.leader, kCraftRows);
    Place(static_cast<int>(craft.state), static_cast<int>(CraftState::Holding) + 1);
    Place(craft.ai_state, kOrders + 1);
    for (const std::uint8_t plan : {craft.plan, craft.plan_copy, craft.saved_plan}) Plan(plan);
    Place(craft.waypoint_index, kWaypoints);
    // One word holds either an object row or a waypoint, and kStartPointWord divides the two
    // ranges.
    if (craft.target_word >= kStartPointWord)
        Waypoint(craft.target_word);
    else
        Row(craft.target_word);
    Component(craft.target_component);
    // The plus signs widen the fields to int, and the loop variable narrows them again. As an int,
    // 0xffff would be 65535 and PlaceOrNone would no longer see it as none.
    for (const std::uint16_t row :
         {+craft.ai_target_row, +craft.attacker_row, +craft.last_shooter, +craft.excluded_row})
        Row(row);
    for (const std::int16_t row : {+craft.carried_row, +craft.docked_to, +craft.last_contact})
        Row(row);
    Group(craft.escort_group);
    Place(static_cast<int>(craft.manoeuvre), kManoeuvres);
    Place(craft.boarded_count, 11);

    for (const int bank : {0, 1}) {
        Place(craft.bank_first_gun[bank], kHardpoints);
        Place(craft.bank_player[bank], 4);
    }
    for (const std::uint8_t system : craft.repair_order) Place(system, 10);
    for (const HardpointTarget& target : craft.hardpoint_target) Row(target.row);
    // Here 0 to kObjectRows inclusive pass, one value more than there are rows.
    for (const std::uint32_t link : craft.links) Place(link, kObjectRows + 1);
    Place(craft.linked_object, kObjectRows + 1);
}

void Inspection::Check(const PlayerRecord& player)
{
    PlaceOrNone(player.craft_row, kCraftRows);
    Place(player.pilot_rank, 25);
    Place(player.team, kTeams);
    Place(player.flight_group, kFlightGroups);
    Place(static_cast<int>(player.state), static_cast<int>(PlayerState::Out) + 1);
    for (const std::uint16_t row :
         {+player.target, +player.last_target, +player.hazard_object, +player.prompt_object,
          +player.view_object, +player.view_object_2})
        Row(row);
    for (const std::uint16_t row : player.target_memory) Row(row);
    for (const std::uint16_t component : {+player.target_component, +player.last_component})
        Component(component);
    PlaceOrNone(player.prompt_from, kPlayers);
    Place(player.selected_bank, 2);
    // The length must stay below the size of the line, so a completely full line is refused.
    Place(player.chat_length, sizeof player.chat_line);
}

// Lets the mission file's own code check judge the groups, by putting the header and the groups in
// use into a MissionFile. An empty answer means that no wrong code was found. The slice relies on
// a group count that IsSameMission has already matched.
void Inspection::CheckGroups()
{
    MissionFile mission;
    mission.header = world_.header;
    mission.groups.assign(world_.groups.begin(), world_.groups.begin() + world_.header.group_count);
    sound_ &= FindWrongCode(mission).empty();
    for (const FlightGroupRecord& group : mission.groups) PlaceOrNone(group.player_slot, kPlayers);
}

bool Inspection::Run()
{
    for (int row = 0; row < kObjectRows; ++row) {
        // A row without a type is not in use, so whatever its records still hold does not count
        // against the world.
        if (!world_.objects[row].type) continue;
        Check(world_.objects[row]);
        if (row < kExtendedRows) Check(world_.extensions[row]);
        if (row < kCraftRows) Check(world_.craft[row]);
        // Extensions and craft share the object's row number, while shots are counted from
        // kShotBase.
        if (row >= kShotBase && row < kShotBase + kShotRows) Check(world_.shots[row - kShotBase]);
    }
    for (const PlayerRecord& player : world_.players) Check(player);
    CheckGroups();
    return sound_;
}

}  // namespace

// The order matters: Run uses their group count as a limit and their plan table as a reference, so
// it must not start before both have proved equal to our own.
bool CanBeFlown(const World& theirs, const World& own)
{
    return IsSameMission(theirs, own) && Inspection(theirs).Run();
}
