/*
 * Turns the bytes of a mission file into a MissionFile and back. ReadMissionFile takes the version
 * from the first two bytes, hands the rest to ReadMission, or to ReadOldMission for version -1,
 * then normalizes the result and tests its codes. The readers share one ByteReader, which keeps
 * its place and remembers a failed read, so ReadMissionFile can ask once at the end whether the
 * file was long enough. ReadMission and WriteMissionFile go through the sections in the same
 * order, and a change to one needs the same change in the other.
 */
#include "world/mission/mission_file.h"

#include <algorithm>

#include "base/bytes.h"
#include "world/mission/mission_codes.h"

namespace {

constexpr int kOldLayout = -1, kOldestMission = 12;  // versions of the file

// The texts at the end of the file: two debriefings, if the version has them, and the description.
struct TrailingTexts {
    std::size_t description, debriefing;  // bytes of each
};
// Version 12 ends in a description of 1024 bytes, version 13 in one of 4096, and version 14 puts
// two debriefings of 4096 before that. Reader and writer both take the sizes from here.
TrailingTexts GetTrailingTexts(int version)
{
    if (version == kOldestMission) return {1024, 0};
    return {4096, version == kNewestMission ? 4096u : 0u};
}

// Takes a field of fixed size and cuts it at its first 0; without a 0 the whole field is the text.
// The reader moves on by the full size either way.
std::string ReadText(ByteReader& reader, std::size_t size)
{
    const auto bytes = reader.ReadBytes(size);
    return {bytes.begin(), std::find(bytes.begin(), bytes.end(), 0)};
}

std::string ReadCountedText(ByteReader& reader)
{
    const int length = reader.Read<std::int16_t>();
    const auto bytes = reader.ReadBytes(static_cast<std::size_t>(length));  // fails if negative
    return {bytes.begin(), bytes.end()};
}

// The file holds the first 1378 bytes of each 1382-byte record. The last four are player_slot,
// which must become -1 here: left at 0 it would make HasPlayer() true.
void ReadGroups(ByteReader& reader, MissionFile& mission)
{
    for (FlightGroupRecord& group : mission.groups) {
        const auto bytes = reader.ReadBytes(kFlightGroupFileBytes);
        std::copy(bytes.begin(), bytes.end(), reinterpret_cast<std::uint8_t*>(&group));
        group.player_slot = -1;
    }
}

// The messages may come in any order, each with its own number, and the number rather than the
// place in the list is tested, from 0 to 63.
std::string ReadMessages(ByteReader& reader, MissionFile& mission)
{
    for (NumberedMessage& entry : mission.messages) {
        entry.index = reader.Read<std::int16_t>();
        entry.message = reader.Read<MissionMessage>();
        if (entry.index < 0 || entry.index >= kMissionMessages)
            return "a message has number " + std::to_string(entry.index);
    }
    return {};
}

// Each team has its own count before its records, so the count is tested before it drives the
// loop. A team may have none, and seven at most.
std::string ReadGoals(ByteReader& reader, MissionFile& mission)
{
    for (int team = 0; team < kTeams; ++team) {
        const int count = reader.Read<std::int16_t>();
        if (count < 0 || count > kTeamGoals)
            return "team " + std::to_string(team) + " has " + std::to_string(count) + " goals";
        for (int i = 0; i < count; ++i)
            mission.goals[team].push_back(reader.Read<TeamGoalRecord>());
    }
    return {};
}

void ReadBriefing(ByteReader& reader, MissionBriefing& briefing)
{
    briefing.record = reader.Read<BriefingRecord>();
    briefing.for_team = reader.Read<decltype(briefing.for_team)>();
    for (std::string& tag : briefing.tags) tag = ReadCountedText(reader);
    for (std::string& caption : briefing.captions) caption = ReadCountedText(reader);
}

void ReadGoalText(ByteReader& reader, GoalText& text)
{
    for (std::string& part : text) part = ReadText(reader, kLongestGoalText + 1);
}

void ReadTrailingTexts(ByteReader& reader, MissionFile& mission)
{
    const auto [description, debriefing] = GetTrailingTexts(mission.version);
    const std::size_t size = description + 2 * debriefing;
    // The texts are found from the end of the file, so extra bytes before them are passed over. In
    // version 14 they take 4096 + 2 * 4096 = 12288 bytes: with 12300 left, 12 are skipped. With
    // fewer than 12288 left nothing is skipped, and the reads below run out.
    reader.Skip(std::max(reader.Left(), size) - size);
    // Each text loses its last byte if it fills its field, so at most 4095 characters are kept and
    // a 0 still fits behind them.
    for (std::string* text : {&mission.won, &mission.lost})
        if (debriefing) *text = ReadText(reader, debriefing).substr(0, debriefing - 1);
    mission.description = ReadText(reader, description).substr(0, description - 1);
}

std::string ReadMission(ByteReader& reader, MissionFile& mission)
{
    mission.header = reader.Read<MissionHeader>();
    const int groups = mission.header.group_count, messages = mission.header.message_count;
    // Must come before the lists are resized, since a negative count would turn into a huge size.
    // Goals are left out because in this layout each team counts its own.
    if (std::string fault = FindWrongCounts(groups, messages); !fault.empty()) return fault;
    mission.groups.resize(groups);
    mission.messages.resize(messages);
    mission.group_texts.resize(groups);

    ReadGroups(reader, mission);
    if (std::string fault = ReadMessages(reader, mission); !fault.empty()) return fault;
    if (std::string fault = ReadGoals(reader, mission); !fault.empty()) return fault;
    // A flag stands before each team, and its record follows only if the flag is not 0. Otherwise
    // the team stays without a value.
    for (auto& team : mission.teams)
        if (reader.Read<std::int16_t>() != 0) team = reader.Read<TeamRecord>();
    for (MissionBriefing& briefing : mission.briefings) ReadBriefing(reader, briefing);
    for (auto& group : mission.group_texts)
        for (GoalText& text : group) ReadGoalText(reader, text);
    for (auto& team : mission.goal_texts)
        for (auto& goal : team)
            for (GoalText& text : goal) ReadGoalText(reader, text);
    ReadTrailingTexts(reader, mission);
    return {};
}

void CapitalizeDesignations(FlightGroupRecord& group)
{
    for (int i = 0; i < 16 && group.designations[i]; ++i)
        if (char& letter = group.designations[i]; letter >= 'a' && letter <= 'z')
            letter = static_cast<char>(letter - 'a' + 'A');
}

// The last triggers of a goal may be unused, with the condition "none". That would keep the goal
// from ever being met, so they become "always".
void ClearUnusedTriggers(TeamGoalRecord& goal)
{
    // The order of this list matters: `used` below is the number of triggers before the first
    // unused one, counted through both pairs.
    TriggerPair &first = goal.pair_1, &second = goal.pair_2;
    Trigger* const triggers[] = {&first.a, &first.b, &second.a, &second.b};
    const auto is_unused = [](const Trigger* trigger) {
        return trigger->condition == Condition::None;
    };
    const auto unused = std::find_if(std::begin(triggers), std::end(triggers), is_unused);
    const auto used = unused - std::begin(triggers);
    // Leaves the goal alone if its first trigger is unused, or if a used one follows an unused
    // one. With no unused trigger, `used` is 4 and nothing below changes anything.
    if (used == 0 || !std::all_of(unused, std::end(triggers), is_unused)) return;
    std::for_each(unused, std::end(triggers),
                  [](Trigger* trigger) { trigger->condition = Condition::Always; });
    // A join that now has "always" on one side must ask for both sides, or the goal would be met
    // at once. With one used trigger all three joins are reset; with two, the first pair keeps its
    // own; with three, only the second pair's changes.
    if (used <= 1) first.either = 0;
    if (used <= 2) goal.pairs_or = 0;
    if (used <= 3) second.either = 0;
}

void Normalize(MissionFile& mission)
{
    constexpr std::size_t kGoalsWithUnusedTriggers = 3;  // the first ones of a team
    for (FlightGroupRecord& group : mission.groups) CapitalizeDesignations(group);
    for (int team = 0; team < kTeams; ++team) {
        // A team counts as its own ally, whatever the file says.
        if (mission.teams[team]) mission.teams[team]->allied[team] = 1;
        std::vector<TeamGoalRecord>& goals = mission.goals[team];
        for (std::size_t i = 0; i < std::min(goals.size(), kGoalsWithUnusedTriggers); ++i)
            ClearUnusedTriggers(goals[i]);
    }
}

void WritePadded(ByteWriter& writer, std::string_view text, std::size_t size)
{
    text = text.substr(0, size);
    // The end is worked out before the text is written; growing the buffer to it then fills the
    // rest of the field with zeros. A text longer than the field is cut, and one that fills it
    // gets no 0.
    const std::size_t end = writer.Size() + size;
    writer.WriteBytes({reinterpret_cast<const std::uint8_t*>(text.data()), text.size()});
    writer.Bytes().resize(end);
}

void WriteCountedText(ByteWriter& writer, std::string_view text)
{
    writer.Write(static_cast<std::int16_t>(text.size()));
    WritePadded(writer, text, text.size());
}

void WriteGoalText(ByteWriter& writer, const GoalText& text)
{
    for (const std::string& part : text) WritePadded(writer, part, kLongestGoalText + 1);
}

void WriteBriefing(ByteWriter& writer, const MissionBriefing& briefing)
{
    writer.Write(briefing.record);
    writer.Write(briefing.for_team);
    for (const std::string& tag : briefing.tags) WriteCountedText(writer, tag);
    for (const std::string& caption : briefing.captions) WriteCountedText(writer, caption);
}

}  // namespace

// Names the first list whose count is negative or above its limit, as in "it has 65 messages", and
// returns an empty text if all fit. Both layouts call it before they make room for records.
std::string FindWrongCounts(int groups, int messages, int goals)
{
    const struct {
        int count, most;
        const char* what;
    } lists[] = {{groups, kFlightGroups, " groups"},
                 {messages, kMissionMessages, " messages"},
                 {goals, kTeams * kTeamGoals, " goals"}};
    for (const auto& [count, most, what] : lists)
        if (count < 0 || count > most) return "it has " + std::to_string(count) + what;
    return {};
}

std::string ReadMissionFile(std::span<const std::uint8_t> file, MissionFile& mission)
{
    mission = {};
    ByteReader reader(file);
    mission.version = reader.Read<std::int16_t>();
    std::string fault;
    if (mission.version == kOldLayout) {
        fault = ReadOldMission(reader, mission);
    } else if (mission.version >= kOldestMission && mission.version <= kNewestMission) {
        fault = ReadMission(reader, mission);
    } else {
        return reader.Failed() ? "it is empty"
                               : "it has version " + std::to_string(mission.version);
    }
    // Asked before the fault is looked at: a wrong count or number may itself come from reading
    // past the end.
    if (reader.Failed()) return "it ends too early";
    if (!fault.empty()) return fault;
    // Comes before the test of codes, so that FindWrongCode sees the mission as the game will use
    // it.
    Normalize(mission);
    return FindWrongCode(mission);
}

// Writes the header as it stands, so its group_count and message_count must already match the
// lists, and group_texts must have one entry for each group. Nothing here corrects them, and
// ReadMission relies on them to find the sections.
std::vector<std::uint8_t> WriteMissionFile(const MissionFile& mission)
{
    ByteWriter writer;
    writer.Write(mission.version);
    writer.Write(mission.header);
    for (const FlightGroupRecord& group : mission.groups)
        writer.WriteBytes({reinterpret_cast<const std::uint8_t*>(&group), kFlightGroupFileBytes});
    for (const auto& [index, message] : mission.messages) {
        writer.Write(index);
        writer.Write(message);
    }
    for (const auto& goals : mission.goals) {
        writer.Write(static_cast<std::int16_t>(goals.size()));
        for (const TeamGoalRecord& goal : goals) writer.Write(goal);
    }
    for (const auto& team : mission.teams) {
        writer.Write(static_cast<std::int16_t>(team.has_value()));
        if (team) writer.Write(*team);
    }
    for (const MissionBriefing& briefing : mission.briefings) WriteBriefing(writer, briefing);
    for (const auto& group : mission.group_texts)
        for (const GoalText& text : group) WriteGoalText(writer, text);
    for (const auto& team : mission.goal_texts)
        for (const auto& goal : team)
            for (const GoalText& text : goal) WriteGoalText(writer, text);

    const auto [description, debriefing] = GetTrailingTexts(mission.version);
    if (debriefing) {
        writer.WriteText(mission.won, debriefing);
        writer.WriteText(mission.lost, debriefing);
    }
    writer.WriteText(mission.description, description);
    // Bytes() gives a reference to the writer's buffer, so without the move the whole file would
    // be copied.
    return std::move(writer.Bytes());
}
