// The smaller layout of mission files, version -1: its records are taken apart and put into ours.
#include <cstring>

#include "base/bytes.h"
#include "world/mission/mission_file.h"

namespace {

constexpr std::size_t kHeaderBytes = 450, kGroupBytes = 292, kMessageBytes = 90, kGoalBytes = 28;
constexpr std::size_t kBriefingBytes = 810;
constexpr int kTexts = 64;

using Bytes = std::span<const std::uint8_t>;

struct Part {  // bytes of an old record, and their place in ours
    std::size_t from, to, size;
};

// Copies ranges of bytes and leaves the rest of the record as it was, which is why the callers
// start from a zeroed one. Nothing is checked: each part must lie inside both the old record and
// T, and its `to` depends on the packed layout in mission_records.h.
template <class T, std::size_t N>
void CopyParts(Bytes old, const Part (&parts)[N], T& record)
{
    for (const Part& part : parts)
        std::memcpy(reinterpret_cast<std::uint8_t*>(&record) + part.to, &old[part.from], part.size);
}

// Strings end at their 0: what the old editor left behind it is of no use.
template <std::size_t N>
void CopyText(Bytes old, std::size_t from, std::size_t size, char (&text)[N])
{
    // The length stops at the field's size, so a text without a 0 does not run on into the next
    // field.
    const char* start = reinterpret_cast<const char*>(&old[from]);
    SetText(text, {start, strnlen(start, size)});
}

// Fields without an old counterpart stay 0, which makes the style Training. Only the first team
// gets a record.
void ConvertHeader(Bytes old, MissionFile& mission)
{
    CopyParts(old, {{3, 4, 1}, {4, 8, 10}}, mission.header);
    for (auto& name : mission.header.side_names) CopyText(old, 402, 20, name);  // one for all

    TeamRecord& team = mission.teams[0].emplace();
    // The old header has the lines for complete, bonus and failed in that order, while team_texts
    // wants failed before bonus: entries 2 and 3 come from 272 and 336, entries 4 and 5 from 144
    // and 208.
    constexpr std::size_t kTextPlaces[] = {16, 80, 272, 336, 144, 208};
    for (int i = 0; i < 6; ++i) CopyText(old, kTextPlaces[i], 64, team.team_texts[i]);
}

// Two of the sides belong to team 1, and three more do if the header has a 1 before their names.
int FindTeam(Bytes header, int side)
{
    constexpr std::size_t kSideNames = 378, kNameBytes = 12;
    if (side == 0 || side == 4) return 1;
    // Tested first, so no other side is used as an index. The highest, side 5, looks at 378 + 12 *
    // 5 = 438, still inside the 450 bytes.
    const bool is_named = side == 2 || side == 3 || side == 5;
    return is_named && header[kSideNames + kNameBytes * side] == '1';
}

FlightGroupRecord ConvertGroup(Bytes old, Bytes header)
{
    FlightGroupRecord group{};
    CopyText(old, 0, 12, group.name);
    CopyText(old, 12, 12, group.designations);
    CopyText(old, 24, 12, group.cargo);
    CopyText(old, 36, 12, group.special_cargo);
    // The gap between the first two parts is byte 88, the team, which is worked out below. Of the
    // 22 waypoints the old record has 15, so each of the four lists gets 30 of its 44 bytes.
    CopyParts(old,
              {{48, 80, 8},    {56, 89, 10},    {67, 103, 7},    {74, 110, 8},    {82, 120, 1},
               {84, 134, 6},   {90, 147, 3},    {94, 152, 2},    {96, 154, 8},    {104, 162, 18},
               {122, 244, 18}, {140, 326, 18},  {158, 502, 2},   {160, 580, 2},   {162, 658, 2},
               {164, 736, 3},  {168, 1126, 30}, {198, 1170, 30}, {228, 1214, 30}, {258, 1258, 30},
               {288, 1302, 3}, {291, 1319, 1}},
              group);
    // The old byte counts members from 1, with 0 for no player: a 3 gives player_member 2.
    if (old[66]) {
        group.player_group = 1;
        group.player_member = old[66] - 1;
    }
    // The four old goals are primary, bonus, failure and bonus, in that order, and all count for
    // the first team.
    constexpr std::uint8_t kGoalSets[] = {0, 2, 1, 2};
    for (int i = 0; i < 4; ++i) {
        group.group_goals[i].goal_set = kGoalSets[i];
        group.group_goals[i].for_team[0] = 1;
    }
    // Needs group.iff, which CopyParts has filled in above.
    group.team = static_cast<std::uint8_t>(FindTeam(header, group.iff));
    group.player_slot = -1;
    return group;
}

// The old message has one pair of triggers. The second stays zero, which means "always", and
// pairs_or stays 0, so the first pair decides.
MissionMessage ConvertMessage(Bytes old)
{
    MissionMessage message{};
    CopyParts(old, {{0, 0, 64}, {64, 74, 8}, {89, 84, 1}, {88, 112, 1}}, message);
    CopyText(old, 72, 16, message.note);
    message.for_team[0] = 1;
    return message;
}

TeamGoalRecord ConvertGoal(Bytes old)
{
    TeamGoalRecord goal{};
    CopyParts(old, {{0, 0, 8}, {25, 10, 1}}, goal);
    CopyText(old, 8, 16, goal.text);
    goal.goal_kind = old[24];
    goal.points = static_cast<std::int8_t>(old[26]);
    return goal;
}

}  // namespace

std::string ReadOldMission(ByteReader& reader, MissionFile& mission)
{
    const int groups = reader.Read<std::int16_t>(), messages = reader.Read<std::int16_t>(),
              goals = reader.Read<std::int16_t>();
    const Bytes header = reader.ReadBytes(kHeaderBytes);
    if (std::string fault = FindWrongCounts(groups, messages, goals); !fault.empty()) return fault;
    // Without a complete header there is nothing for ConvertHeader and FindTeam to index.
    if (reader.Failed()) return {};  // the caller sees that too
    ConvertHeader(header, mission);
    mission.header.group_count = static_cast<std::int16_t>(groups);
    mission.header.message_count = static_cast<std::int16_t>(messages);
    mission.group_texts.resize(groups);

    // Converts one record at a time, and none once the file has ended.
    const auto read_each = [&](int count, std::size_t size, auto convert) {
        for (int i = 0; i < count; ++i)
            if (const Bytes old = reader.ReadBytes(size); !old.empty()) convert(i, old);
    };
    read_each(groups, kGroupBytes,
              [&](int, Bytes old) { mission.groups.push_back(ConvertGroup(old, header)); });
    read_each(messages, kMessageBytes, [&](int i, Bytes old) {
        mission.messages.push_back({static_cast<std::int16_t>(i), ConvertMessage(old)});
    });
    // The goals come in one list and are dealt out by sevens: 0 to 6 go to the first team, 7 to 13
    // to the next. The limit on their count keeps the team inside the array.
    read_each(goals, kGoalBytes,
              [&](int i, Bytes old) { mission.goals[i / kTeamGoals].push_back(ConvertGoal(old)); });
    // The old briefing and its texts are not taken over, so the mission's briefings stay empty.
    // Each text has its length before it, and reading those lengths still shows if the file breaks
    // off here.
    reader.Skip(kBriefingBytes);
    for (int i = 0; i < kTexts; ++i)
        reader.Skip(static_cast<std::size_t>(reader.Read<std::int16_t>()));
    return {};
}
