/*
 * Loads what the menus show of the selected mission. LoadMissionHeader reloads the list, finds the
 * selected entry and reads its file into the shared selection; a sequence yields only a
 * description, a single mission its whole record. Faults travel as text, where an empty string
 * means success, and end in selection.fault. The briefing search and debriefing texts read
 * selection.mission, so they need that load first.
 */
#include "frontend/game/mission_reader.h"

#include <algorithm>

#include "base/text_lines.h"
#include "frontend/game/selection.h"
#include "frontend/game/sequences.h"
#include "platform/files.h"
#include "profile/pilot_record.h"

namespace {

constexpr std::size_t kLongestDescription = 4095;

// Behind the members, everything that can be printed.
std::string ReadSequenceDescription(const std::string& path)
{
    const auto file = platform::ReadFile(path);
    if (!file) return {};
    TextLines lines(*file);
    const auto first = lines.Next();
    // The first line starts with the number of members, and that many lines are skipped: 3 skips
    // the next three. The count is tested before Next, so the first line of the description is not
    // swallowed.
    for (int members = first ? ParseLeadingNumber(*first) : 0; members > 0 && lines.Next();)
        --members;

    std::string text;
    while (const auto line = lines.Next()) {
        std::ranges::copy_if(*line, std::back_inserter(text),
                             [](char c) { return c >= ' ' && c <= '~'; });
        text += '\n';
    }
    return text.substr(0, kLongestDescription);
}

void CountMissionTeams()
{
    selection.team_places = {};
    for (const FlightGroupRecord& group : selection.mission.groups)
        if (int& places = selection.team_places[group.team];
            group.player_group && places < static_cast<int>(kLobbyPlayers))
            ++places;
    // Teams without a player group keep 0 places and are not counted.
    selection.teams = static_cast<int>(kLobbyTeams - std::ranges::count(selection.team_places, 0));
}

std::string ReadSelectedMission(const MissionListEntry& mission)
{
    const std::string path = GetMissionPath(pilot.selection.game_type, mission);
    if (IsSequence(pilot.selection.game_type)) {
        selection.description = ReadSequenceDescription(path);
        return {};
    }
    std::string fault = ReadMissionHeader(path, selection.mission);
    selection.description = selection.mission.description;
    return fault;
}

}  // namespace

void LoadMissionHeader()
{
    LoadSelectedList();
    // Cleared before anything is read, so that nothing of the previous mission remains when the
    // new one is a sequence or cannot be found.
    selection.mission = {};
    selection.description.clear();
    selection.description_line = 0;
    const MissionListEntry* mission = FindSelectedMission();
    selection.fault = mission ? ReadSelectedMission(*mission) : "There is no such mission.";
    CountMissionTeams();
}

std::string GetMissionPath(int game_type, const MissionListEntry& mission)
{
    return std::string(GetMissionFolder(game_type)) + '\\' + mission.file;
}

std::string ReadMissionHeader(const std::string& path, MissionFile& mission)
{
    constexpr int kOldest = 12;
    const auto file = platform::ReadFile(path);
    std::string fault = file ? ReadMissionFile(*file, mission) : "it isn't there";
    if (fault.empty() && mission.version < kOldest) fault = "it is too old";
    if (fault.empty()) return {};
    // A file that fails halfway or is too old leaves an empty mission, not a partly filled one.
    mission = {};
    return "cannot read " + path + ": " + fault;
}

int FindMissionBriefing()
{
    const auto& briefings = selection.mission.briefings;
    const auto team = static_cast<std::size_t>(pilot.selection.team);
    // Searched from the end, so the last briefing meant for the pilot's team wins.
    for (int i = kBriefings; i-- > 0;)
        if (briefings[static_cast<std::size_t>(i)].for_team[team]) return i;
    return -1;
}

std::string_view LoadDebriefText(bool won)
{
    return won ? selection.mission.won : selection.mission.lost;
}
