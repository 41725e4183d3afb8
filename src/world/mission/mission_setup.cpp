#include "world/mission/mission_setup.h"

#include <algorithm>
#include <cstring>

#include "base/data_file.h"
#include "profile/settings.h"
#include "world/mission/launch_choices.h"
#include "world/mission/mission_file.h"
#include "world/objects/objects.h"
#include "world/objects/type_tables.h"
#include "world/scoring/triggers.h"
#include "world/world.h"

namespace {

void ClearObjects()
{
    world.objects = {};
    world.extensions = {};
    world.craft = {};
    world.shots = {};
    for (SpaceObject& object : world.objects) object.player = -1;
    constexpr std::uint8_t kNoSide = 255;
    for (int row = 0; row < kCraftRows; ++row) world.extensions[row].iff = kNoSide;
    ResetObjectExtensions();
}

// What the launch has put into the mission's state stays: the course and the game's options.
void ClearMissionState()
{
    const MissionState launch = world.mission;
    MissionState& mission = world.mission;
    mission = {};
    mission.over = launch.over;
    mission.course_on = launch.course_craft != 0;
    mission.course_craft = launch.course_craft;
    mission.level = launch.level;
    constexpr std::size_t kOptions = offsetof(MissionState, difficulty),
                          kRest = offsetof(MissionState, goal_points);
    std::memcpy(reinterpret_cast<char*>(&mission) + kOptions,
                reinterpret_cast<const char*>(&launch) + kOptions, kRest - kOptions);
    std::memset(mission.set_state, kTriggerPending, sizeof mission.set_state);

    for (PlayerRecord& player : world.players) {
        player.craft_row = -1;
        player.craft_serial = 0;
    }
    for (ObjectTypeRecord& type : object_types) type.type_flags &= ~kNeededByMission;
}

bool MarkNeeded(int type)
{
    const bool is_new = !(object_types[type].type_flags & kNeededByMission);
    const int last = type == kFirstRock ? kLastRock : type;  // a field has rocks of all types
    for (; type <= last; ++type) object_types[type].type_flags |= kNeededByMission;
    return is_new;
}

void ChooseStartPoint(int group)
{
    const FlightGroupRecord& record = world.groups[group];
    int points[4] = {0}, count = 1;
    for (int point = 1; point <= 3; ++point)
        if (record.waypoint_on[point]) points[count++] = point;
    const int chosen = world.mission.random_setup ? points[RandomModulo(count)] : 0;
    world.group_stats[group].start_point = static_cast<std::uint16_t>(kStartPointWord + chosen);
}

void PrepareGroup(int number)
{
    FlightGroupRecord& group = world.groups[number];
    const bool has_player = group.HasPlayer();
    if (has_player) {
        // A player flies behind a leader if the wave has one. His choice of craft may shrink it.
        group.wave_size = std::max<int>(group.wave_size, 1);
        group.player_member = std::min(std::max<int>(group.player_member, 1), group.wave_size - 1);
    }
    if (has_player || (group.player_group && world.header.IsMelee())) {
        if (world.mission.craft_waves == CraftWaves::None) group.waves = 0;
        if (world.mission.craft_waves == CraftWaves::Endless) group.waves = kEndlessWaves;
    }
    MarkNeeded(GetTypeOfCraftCode(group.craft_code));
    if (group.random_special)
        group.special_member = static_cast<std::uint8_t>(RandomModulo(group.wave_size));
    ChooseStartPoint(number);
}

// The sky has six faces with three or four pictures each. This is where each begins in the table.
constexpr int kFaces = 6;
constexpr std::array<int, kFaces + 1> kFaceStarts = {0, 4, 8, 12, 16, 19, 22};

void DrawRandomBackdrops()
{
    const auto draw_place = [] {  // from 4 to 12 of 16: in the middle of a face
        int draw;
        do draw = GetGameRandom() & 14;
        while (draw > 8);
        return draw + 4;
    };
    const int count = kFaceStarts.back();
    for (int i = 0; i < count; ++i) {
        const int across = draw_place(), up = draw_place();
        mission_tables.backdrops[i].position = static_cast<std::uint8_t>(up * 16 + across);
    }
    for (int i = 0; i < count; ++i) {
        constexpr int kLastTwo = kLastRandomBackdrop - 1;  // most pictures are of these types
        const int draw = GetGameRandom(), kind = draw & 31;
        mission_tables.backdrops[i].type = static_cast<std::uint8_t>(
            kind < 12 ? kFirstRandomBackdrop + kind / 3 : kLastTwo + (draw & 1));
    }
}

// Makes a backdrop type that is still free show one of the mission's own pictures, and returns the
// type.
int TakeMissionBackdrop(int picture)
{
    int type = kFirstMissionBackdrop;
    while (type < kLastMissionBackdrop && object_types[type].type_flags & kNeededByMission) ++type;
    const bool few_colours = settings.GetGraphics(world.session_player_count).bpp == 0;
    if (few_colours) picture &= 7;
    // The first eight pictures follow each other in the graphics list, and the rest further on.
    constexpr int kFarther = 85, kPictures = 17;
    if (picture < kPictures)
        object_types[type].graphics_index = static_cast<std::uint8_t>(
            picture < 8 ? object_types[kBackdropPlaceholder].graphics_index + picture
                        : kFarther + picture);
    MarkNeeded(type);
    return type;
}

// The start point of a backdrop group says on which face its picture lies, and where there.
void PlaceMissionBackdrops()
{
    std::array<int, kFaces> used{};
    for (int number = 0; number < world.header.group_count; ++number) {
        const FlightGroupRecord& group = world.groups[number];
        int type = GetTypeOfCraftCode(group.craft_code);
        if (!(object_types[type].group_flags & kBackdropGroup)) continue;
        const int face = std::clamp<int>(group.waypoint_z[0], 0, kFaces - 1);
        const int place = kFaceStarts[face] + used[face];
        if (place == kFaceStarts[face + 1]) continue;
        ++used[face];
        if (type == kBackdropPlaceholder) type = TakeMissionBackdrop(group.status);
        mission_tables.backdrops[place] = {
            static_cast<std::uint8_t>(type),
            static_cast<std::uint8_t>(group.waypoint_y[0] * -16 | (group.waypoint_x[0] & 15))};
    }
}

// The sky and the rock fields depend on the mission alone, not on earlier random numbers.
void SetupBackdrops()
{
    constexpr int kSeedBase = 0xbeef;
    const RandomRegister random = world.random;
    world.random.state = static_cast<std::uint16_t>(kSeedBase + world.header.random_seed);
    DrawRandomBackdrops();
    world.field_random = world.random.state;
    world.random = random;
    for (int face = 0; face < kFaces; ++face)
        mission_tables.backdrop_counts[face] = kFaceStarts[face + 1] - kFaceStarts[face];
    PlaceMissionBackdrops();
}

void SetupClock()
{
    const MissionState& mission = world.mission;
    world.clock = {0, 0, 0, kTicksPerSecond};
    world.time_limit = {};
    if (mission.course_on) return;  // each level has its own time limit
    world.time_limit.minutes =
        mission.time_limit == kPlannedTimeLimit ? world.header.planned_minutes : mission.time_limit;
}

void TakeCraftForCourse()
{
    if (!world.mission.course_on) return;
    world.groups[0].craft_code = world.mission.course_craft;
    MarkNeeded(GetTypeOfCraftCode(world.mission.course_craft));
}

// Fills the mission's records and tables. Returns an empty string, or what is wrong with the file.
std::string LoadMissionFile(std::string_view name)
{
    MissionFile mission;
    std::string fault = ReadMissionFile(ReadWholeFile(name), mission);
    if (!fault.empty()) return platform::DescribeDamage(name, fault);

    world.mission_version = mission.version;
    world.header = mission.header;
    world.groups = {};
    std::copy(mission.groups.begin(), mission.groups.end(), world.groups.begin());

    mission_tables = {};
    for (const auto& [index, message] : mission.messages) {
        mission_tables.messages[index] = message;
        mission_tables.message_present[index] = 1;
    }
    for (int team = 0; team < kTeams; ++team) {
        std::copy(mission.goals[team].begin(), mission.goals[team].end(),
                  mission_tables.team_goals[team].begin());
        if (mission.teams[team]) mission_tables.teams[team] = *mission.teams[team];
        mission_tables.teams[team].allied[team] = 1;
    }
    std::move(mission.group_texts.begin(), mission.group_texts.end(),
              mission_tables.group_texts.begin());
    mission_tables.goal_texts = std::move(mission.goal_texts);
    return {};
}

}  // namespace

bool MarkNeededTypes()
{
    bool any_new = false;
    for (int group = 0; group < world.header.group_count; ++group)
        any_new |= MarkNeeded(GetTypeOfCraftCode(world.groups[group].craft_code));
    return any_new;
}

std::string SetupMission(std::string_view name, bool seats_by_number)
{
    ClearObjects();
    ClearMissionState();
    world.header = {};  // no groups, whatever becomes of the file
    world.group_stats = {};
    if (std::string fault = LoadMissionFile(name); !fault.empty()) return fault;
    ApplyLaunchChoices(seats_by_number);
    for (int group = 0; group < world.header.group_count; ++group) PrepareGroup(group);
    SetupBackdrops();
    SetupClock();
    TakeCraftForCourse();
    return {};
}
