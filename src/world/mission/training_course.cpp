#include "world/mission/training_course.h"

#include <algorithm>
#include <cstdlib>

#include "model/queries.h"
#include "world/contacts/model_hits.h"
#include "world/message_numbers.h"
#include "world/mission/player_craft.h"
#include "world/objects/objects.h"
#include "world/objects/type_tables.h"
#include "world/reports.h"
#include "world/world.h"

namespace {

constexpr int kHighestLevel = 19;
constexpr int kCourseGroup = 1;  // the flight group of the gates
constexpr int kStretch = 2;      // a segment fills half of its stretch of the ring

struct Pose {
    Vector32 position;
    std::uint16_t roll, pitch, heading;
};

enum TurningPart { kDrumPart, kBoomPart, kGatePart, kTurningParts };

struct Course {
    int gate = kFirstGate;
    std::array<int, kTurningParts> timers{};
    int blink = 0, blink_phase = 0;
    std::array<Pose, 3> trail{};  // where the player's craft was, the newest first
};
Course course;

// How each kind of component comes into play with the levels.
struct PartRule {
    int type;
    int first_level;
    int strength_per_level;  // 0: it cannot be shot off
    int turns_from = 0;      // level; 0: never
    TurningPart part = {};
};
constexpr PartRule kPartRules[] = {
    {kSmallGun, 0, 2},
    {kCargoPod, 2, 3, 3, kDrumPart},
    {kAntenna, 3, 24, 4, kBoomPart},
    {kMiscHull, 5, 0, 6, kGatePart},
};

const PartRule* FindPartRule(int component_type)
{
    const auto rule = std::find_if(std::begin(kPartRules), std::end(kPartRules),
                                   [&](const PartRule& r) { return r.type == component_type; });
    return rule == std::end(kPartRules) ? nullptr : rule;
}

// ---- Building it

struct Turn {  // how a segment lies
    std::uint16_t pitch, heading, roll;
};
constexpr Turn kTurns[kGates] = {
    {0x4000, 0, 0},      {0x4000, 0, 0},           {0, 0, 0},           {0, 0x4000, 0},
    {0x4000, 0xc000, 0}, {0x4000, 0xc000, 0x8000}, {0x8000, 0, 0},      {0x8000, 0x8000, 0},
    {0x4000, 0x8000, 0}, {0x4000, 0x8000, 0x4000}, {0x4000, 0x4000, 0}, {0x4000, 0x4000, 0x4000},
};

void MakeSegment(int row)
{
    const Turn& turn = kTurns[row - kFirstGate];
    const int type = row % 2 ? kCourseGate : kCourseBend;
    SpaceObject& object = world.objects[row];
    object = {};
    object.serial = 1;
    object.type = static_cast<std::uint8_t>(type);
    object.object_class = kCourseClass;
    object.heading = turn.heading;
    object.pitch = turn.pitch;
    object.roll = turn.roll;
    object.flight_group = kCourseGroup;
    object.player = -1;
    object.extension = row + 1;

    constexpr int kUnbreakable = 0x7fff;
    ObjectExtension extension{};
    extension.kind = ObjectKind::CourseSegment;
    extension.impact_damage = kUnbreakable;
    extension.MarkTurned();
    extension.craft = world.extensions[row].craft;
    world.extensions[row] = extension;

    CraftRecord craft{};
    for (std::uint8_t& strength : craft.component_strength) strength = kIndestructible;
    craft.weak_hull_damage = craft.hull_strength = craft.front_shield = kUnbreakable;
    craft.systems_fitted = craft.systems_working = 1;
    world.craft[row] = craft;
}

// Places the segment on its stretch of the ring, which begins here. Returns where that ends.
Vector32 PlaceSegment(int row, const Vector32& start)
{
    const int type = world.objects[row].type;
    const ModelPoint most = GetModelMax(type), size = GetModelSize(type);
    const bool bend = type == kCourseBend;
    world.objects[row].position = start + ObjectLocalToWorld(row, 0, 0, most.y) * kStretch;
    world.extensions[row].previous = world.objects[row].position;
    return start + ObjectLocalToWorld(row, 0, bend ? most.z : 0, bend ? most.y : size.y) * kStretch;
}

// Puts a component in the way, or takes it out. The first segment has only its walls.
void SetComponent(int row, int component, int level)
{
    CraftRecord& craft = world.craft[row];
    const int type = GetComponentType(world.objects[row].type, component);
    const PartRule* rule = FindPartRule(type);
    if (row != kFirstGate && !rule && type != kMainHull) return;
    const bool active = row != kFirstGate && rule && level >= rule->first_level;
    int strength = active || type == kMainHull ? kIndestructible : 0;
    if (active && rule->strength_per_level)
        strength = std::min(rule->strength_per_level * level, kIndestructible - 1);
    craft.component_state[component] = active ? kComponentIntact : kComponentDestroyed;
    craft.component_strength[component] = static_cast<std::uint8_t>(strength);
    craft.component_angle[component] = 0;
}

TimeLimit GetLapTime(int level)
{
    return MakeTimeLimit(level < 9 ? 300 - 30 * level : std::max(100 - 5 * level, 0));
}

// ---- Flying it

// Returns where the craft was before this step, turned as it is now.
Pose GetPose(int row)
{
    const SpaceObject& object = world.objects[row];
    return {world.extensions[row].previous, object.roll, object.pitch, object.heading};
}

// Says whether the pilot's eye would be behind a wall: a craft that turns or glides beside one may
// have it there.
bool LooksOutside(int craft, const Vector32& place)
{
    for (int row = kFirstGate; row <= kLastGate; ++row)
        if (IsHullInTheWay(row, place, place + GetEyeOffset(craft))) return true;
    return false;
}

// Runs the clock of a kind of parts. Returns how far they turn in this step, in 1/256 turn.
int TakePartTurn(int part)
{
    constexpr std::uint8_t kPeriods[kHighestLevel + 1] = {24, 24, 24, 24, 20, 16, 14, 14, 14, 12,
                                                          12, 12, 10, 8,  6,  6,  6,  6,  6,  6};
    const int level =
        part == kGatePart ? std::max(world.mission.level - 1, 0) : +world.mission.level;
    const int period = kPeriods[std::min(level, kHighestLevel)];
    int& left = course.timers[part];
    left -= step.ticks;
    if (left >= 0) return 0;
    const int turn = 1 - left / period;
    left += turn * period;
    return turn;
}

void TurnParts()
{
    int turns[kTurningParts];
    for (int part = 0; part < kTurningParts; ++part) turns[part] = TakePartTurn(part);
    for (int row = kFirstGate; row <= kLastGate; ++row) {
        const int type = world.objects[row].type;
        for (int i = 0; i < CountCraftComponents(type); ++i)
            if (const PartRule* rule = FindPartRule(GetComponentType(type, i));
                rule && rule->turns_from && world.mission.level >= rule->turns_from)
                world.craft[row].component_angle[i] += turns[rule->part];
    }
}

// Lets the lamps go through three paints and back.
void Blink()
{
    constexpr int kPeriod = kTicksPerSecond / 8;
    course.blink -= step.ticks;
    if (course.blink >= 0) return;
    course.blink += kPeriod;
    course.blink_phase = (course.blink_phase + 1) % 4;
    for (int row = kFirstGate; row <= kLastGate; ++row)
        world.extensions[row].markings =
            static_cast<std::uint8_t>(course.blink_phase == 3 ? 1 : course.blink_phase);
}

// Says whether the player's craft has passed the beginning of the segment's stretch in this step,
// either way.
bool HasPassedSegment(int row)
{
    constexpr int kNear = 0x4000, kInside = 32;
    const int craft = GetOwnPlayer().craft_row;
    if (!IsCraft(craft)) return false;
    const int place = kInside - GetModelMax(world.objects[row].type).y;
    const Vector32 gate =
        world.objects[row].position + ObjectLocalToWorld(row, 0, 0, place) * kStretch;
    const Vector32 now = world.objects[craft].position - gate;
    const Vector32 before = world.extensions[craft].previous - gate;
    for (int distance : {now.x, now.y, now.z, before.x, before.y, before.z})
        if (std::abs(distance) > kNear) return false;

    const ObjectExtension& extension = world.extensions[row];
    const auto ahead = [&](const Vector32& place_from_gate) {
        const std::int64_t sum = std::int64_t{place_from_gate.x} * extension.forward[0] +
                                 std::int64_t{place_from_gate.y} * extension.forward[1] +
                                 std::int64_t{place_from_gate.z} * extension.forward[2];
        return static_cast<int>(sum >> 15);
    };
    return (ahead(now) >= 0 && ahead(before) <= 0) || (ahead(now) <= 0 && ahead(before) >= 0);
}

// The seconds that are left become points; whoever shows the clock counts them down for the player.
void FinishLap()
{
    MissionState& mission = world.mission;
    const int player = local_flight.player;
    ShowFlightMessage(kMessageLapComplete, player);
    mission.lap_bonus =
        static_cast<std::int16_t>(world.time_limit.InSeconds() * kLapPointsPerSecond);
    mission.course_score += mission.lap_bonus;
    WishFor(FlightWish::CourseBonus);
    ShowFlightMessage(kMessagePointsWon, player, {mission.lap_bonus});
    mission.level = static_cast<std::uint8_t>(std::min(mission.level + 1, kHighestLevel));
    SetCourseLevel(mission.level);
}

}  // namespace

void BuildTrainingCourse()
{
    course = {};
    const int craft = GetOwnPlayer().craft_row;
    if (IsCraft(craft)) course.trail.fill(GetPose(craft));
    Vector32 end{0, 0, 0};
    for (int row = kFirstGate; row <= kLastGate; ++row) {
        MakeSegment(row);
        end = PlaceSegment(row, end);
    }
    world.groups[kCourseGroup].status = kNoTurrets;
    world.mission.course_hits = 0;
    world.mission.course_score = 0;
}

void SetCourseLevel(int level)
{
    course.gate = kFirstGate;
    world.mission.gates_passed = 0;
    world.mission.gates_left = kGates;
    world.time_limit = GetLapTime(level);
    for (int row = kFirstGate; row <= kLastGate; ++row)
        for (int i = 0; i < CountCraftComponents(world.objects[row].type); ++i)
            SetComponent(row, i, level);
    RefreshCockpitLayout(local_flight.player);
}

void UpdateTrainingCourse()
{
    Blink();
    TurnParts();
    const int next = GetNextGate(course.gate);
    if (!HasPassedSegment(next)) return;
    course.gate = next;
    ++world.mission.gates_passed;
    --world.mission.gates_left;
    if (next == kFirstGate) FinishLap();
}

int GetPassedGate()
{
    return course.gate;
}

int GetNextGate(int gate)
{
    return gate == kLastGate ? kFirstGate : gate + 1;
}

void RecordCoursePosition()
{
    // The least distance between recorded places. The steps of a slow craft are shorter: three of
    // them would not take the pilot's eye, which is ahead of the craft, back inside.
    constexpr int kApart = 128;
    const int craft = GetOwnPlayer().craft_row;
    const Pose pose = GetPose(craft);
    if (ApproxDistance(pose.position - course.trail[0].position) < kApart ||
        LooksOutside(craft, pose.position))
        return;
    std::copy_backward(course.trail.begin(), course.trail.end() - 1, course.trail.end());
    course.trail[0] = pose;
}

void ReturnToCourse(int row)
{
    Pose pose = course.trail.back();
    SpaceObject& object = world.objects[row];
    // A player who touches a wall again at once keeps the direction to which he has turned, or he
    // would never get away from it.
    if (pose.position == course.trail[0].position && !LooksOutside(row, pose.position))
        pose = {pose.position, object.roll, object.pitch, object.heading};
    course.trail.fill(pose);
    object.position = pose.position;
    object.roll = pose.roll;
    object.pitch = pose.pitch;
    object.heading = pose.heading;
    ObjectExtension& extension = world.extensions[row];
    extension.previous = pose.position;  // else the place at the wall is recorded next
    extension.speed = extension.speed_fraction = 0;
    extension.MarkTurned();
    world.craft[row].throttle = 0;
    world.craft[row].pitch_command = static_cast<std::int16_t>(pose.pitch);
}
