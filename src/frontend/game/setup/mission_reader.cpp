/*
 * Turns the mission that the pilot has selected into what `selection` shows of it: contents,
 * description, teams and fault. LoadSelectedMission finds the entry and takes one of two paths: a
 * sequence's file is read as text for its members, any other as a mission that needs a group for a
 * player. Faults travel back as texts, and an empty text means success. The smaller functions
 * build the path and search a loaded mission.
 */
#include "frontend/game/setup/mission_reader.h"

#include <algorithm>
#include <iterator>

#include "base/text_lines.h"
#include "base/text_table.h"
#include "frontend/game/setup/sequences.h"
#include "frontend/shared/selection.h"
#include "frontend/ui/text_numbers.h"
#include "platform/files.h"
#include "profile/pilot_record.h"

namespace {

constexpr std::size_t kLongestDescription = 4095;

enum {
    kTextMemberMissing = 843,
    kTextNoMembers,
    kTextTooOld,
    kTextNoPlayerGroup,
};

// The rest of a sequence's file is its description. Takes what can be printed of it.
void ReadSequenceDescription(TextLines& lines)
{
    std::string& text = selection.description;
    while (const auto line = lines.Next()) {
        std::ranges::copy_if(*line, std::back_inserter(text),
                             [](char c) { return c >= ' ' && c <= '~'; });
        text += '\n';
    }
    // Taking the smaller size can only shorten the text; a plain resize would pad a short
    // description with null characters.
    text.resize(std::min(text.size(), kLongestDescription));
}

// Reads the number of missions, their files, and a description. Returns the fault, if there is one.
std::string ReadSequence(std::span<const std::uint8_t> file)
{
    TextLines lines(file);
    const auto first = lines.Next();
    // A first line of 3 asks for three file names, and an absent or empty one is a fault. Without
    // a first line, or with a count of 0, the loop is skipped.
    for (int left = first ? ParseLeadingNumber(*first) : 0; left > 0; --left) {
        const auto member = lines.Next();
        if (!member || member->empty()) return GetFrontText(kTextMemberMissing);
        selection.members.push_back(LowerCase(*member));
    }
    if (selection.members.empty()) return GetFrontText(kTextNoMembers);
    ReadSequenceDescription(lines);
    return {};
}

// Counts the groups that players may fly in each team, up to kLobbyPlayers, and then the teams
// that have one. Such groups in teams 0, 0 and 2 give places of 2, 0 and 1, so two teams. The
// subtraction relies on team_places having kLobbyTeams entries.
void CountMissionTeams()
{
    selection.team_places = {};
    for (const FlightGroupRecord& group : selection.mission.groups) {
        int& places = selection.team_places[group.team];
        if (group.player_group && places < static_cast<int>(kLobbyPlayers)) ++places;
    }
    selection.teams = static_cast<int>(kLobbyTeams - std::ranges::count(selection.team_places, 0));
}

std::string ReadSelectedMission(const MissionListEntry& mission)
{
    const std::string path = GetMissionPath(pilot.selection.game_type, mission.file);
    if (IsSequence(pilot.selection.game_type)) {
        const auto file = platform::ReadFile(path);
        if (!file) return file.fault;
        const std::string fault = ReadSequence(*file);
        return fault.empty() ? fault : platform::DescribeDamage(path, fault);
    }
    std::string fault = ReadPlayableMission(path, selection.mission);
    selection.description = selection.mission.description;
    return fault;
}

}  // namespace

void LoadSelectedMission()
{
    LoadSelectedList();
    // Emptied first, because neither a sequence nor a missing entry fills it, and
    // CountMissionTeams would then count the groups of the mission before.
    selection.mission = {};
    if (!pilot.selection.sequence_flag) selection.members.clear();  // a running sequence keeps them
    selection.description.clear();
    selection.description_line = 0;
    const MissionListEntry* mission = FindSelectedMission();
    selection.fault = mission ? ReadSelectedMission(*mission) : GetFrontText(kTextNoSuchMission);
    CountMissionTeams();
}

std::string GetMissionPath(int game_type, std::string_view file)
{
    return std::string(GetMissionFolder(game_type)).append("\\").append(file);
}

std::string ReadPlayableMission(const std::string& path, MissionFile& mission)
{
    constexpr int kOldestVersion = 12;
    const auto file = platform::ReadFile(path);
    std::string fault = file ? ReadMissionFile(*file, mission) : file.fault;
    if (fault.empty() && mission.version < kOldestVersion) fault = GetFrontText(kTextTooOld);
    if (fault.empty() && !FindPlayerGroup(mission)) fault = GetFrontText(kTextNoPlayerGroup);
    if (fault.empty()) return {};
    mission = {};
    // A file that could not be read brings its own fault; a fault in the content still needs the
    // path.
    return file ? platform::DescribeDamage(path, fault) : fault;
}

const FlightGroupRecord* FindPlayerGroup(const MissionFile& mission)
{
    const auto group = std::ranges::find_if(
        mission.groups, [](const FlightGroupRecord& record) { return record.player_group != 0; });
    return group == mission.groups.end() ? nullptr : &*group;
}

int FindMissionBriefing()
{
    const auto& briefings = selection.mission.briefings;
    const auto team = static_cast<std::size_t>(pilot.selection.team);
    // Counts down, so the highest index wins: with briefings 0 and 2 for the team, the result is
    // 2.
    for (int i = kBriefings; i-- > 0;)
        if (briefings[i].for_team[team]) return i;
    return -1;
}

std::string_view GetDebriefText(bool won)
{
    return won ? selection.mission.won : selection.mission.lost;
}
