/*
 * Builds the list of missions for a game type. The type and career pick the file, its text is
 * split into entries of three lines, and each entry is marked as locked or open from the pilot's
 * record. The locks are settled while loading, so a change in the record shows only once the list
 * is loaded again.
 */
#include "frontend/shared/mission_lists.h"

#include <algorithm>
#include <optional>

#include "base/reports.h"
#include "base/text_lines.h"
#include "frontend/shared/selection.h"
#include "frontend/ui/screen_parts.h"
#include "platform/files.h"

namespace {

constexpr int kTextListNotFound = 706;
constexpr std::string_view kFolders[] = {"train", "melee", "tourn", "combat", "battle", "campaign"};

std::string GetListFile(int game_type, MissionsOf missions_of)
{
    // Only these three types have a list for each career. For the other types, and for
    // Multiplayer, the name stays mission.lst, so both careers share it.
    const bool by_career = game_type == GameType::Training || game_type == GameType::Combat ||
                           game_type == GameType::Campaign;
    const char* name = "\\mission.lst";
    if (by_career && missions_of == MissionsOf::Tovan) name = "\\tovan.lst";
    if (by_career && missions_of == MissionsOf::Kelmarin) name = "\\kelmarin.lst";
    return std::string(GetMissionFolder(game_type)) + name;
}

std::optional<std::vector<std::uint8_t>> ReadListFile(const std::string& name)
{
    // Each round tries the file anew, so it can be put in place while the question is on the
    // screen. Declining returns no value, which LoadMissionList turns into an empty list.
    for (;;) {
        auto file = platform::ReadFile(name);
        if (file) return std::move(*file);
        if (file.IsUnreadable()) ReportFileFault(file.fault);
        if (!AskToConfirm(kTextListNotFound)) return {};
    }
}

// A mission opens when the pilot has reached it in a campaign: alone in one of the same career,
// with others in one of either.
bool IsUnlocked(int id, MissionsOf missions_of)
{
    // Finding the mission in the record is not enough: its campaign_id must also differ from 0.
    const auto is_known = [&](const auto& members) {
        const CampaignMemberRecord* record = FindRecord(members, id);
        return record && record->campaign_id != 0;
    };
    if (missions_of == MissionsOf::Multiplayer)
        return is_known(pilot.careers[Faction::Tovan].network_members) ||
               is_known(pilot.careers[Faction::Kelmarin].network_members);
    return is_known(pilot.careers[static_cast<std::size_t>(missions_of)].solo_members);
}

// "* 0 0 FILE" is locked until it is reached, "& FILE" always. The numbers are not used.
void ReadFileLine(std::string_view line, MissionsOf missions_of, MissionListEntry& entry)
{
    if (line.starts_with("* ")) {
        for (int word = 0; word < 3; ++word) TakeWord(line);
        // In "* 0 0 FILE" the star and the numbers are gone by now, and the spaces before FILE go
        // here. If nothing follows, the search gives npos, and the minimum limits the cut to what
        // is left.
        line.remove_prefix(std::min(line.find_first_not_of(' '), line.size()));
        entry.locked = !IsUnlocked(entry.id, missions_of);
    } else if (line.starts_with("& ")) {
        line.remove_prefix(2);
        entry.locked = true;
    }
    entry.file = LowerCase(line);
}

// Reads entries of three lines: id, file and title. A line in brackets begins a section.
std::vector<MissionListEntry> ReadEntries(std::span<const std::uint8_t> file,
                                          MissionsOf missions_of)
{
    std::vector<MissionListEntry> entries;
    std::string section;
    TextLines lines(file);
    while (const auto line = lines.NextUncommented()) {
        if (line->starts_with('[')) {
            section = line->substr(1, line->size() - 2);
            continue;
        }
        const auto file_line = lines.Next(), title = lines.Next();
        // The title is read last, so testing it covers the file line too. An entry that the end of
        // the file cuts short is dropped.
        if (!title) break;
        MissionListEntry entry{.file = {},
                               .title = std::string(*title),
                               .section = section,
                               .id = ParseLeadingNumber(*line)};
        // The id must already be in the entry, because the check for the lock looks it up.
        ReadFileLine(*file_line, missions_of, entry);
        entries.push_back(std::move(entry));
    }
    return entries;
}

}  // namespace

std::string GetShownTitle(const MissionListEntry& mission)
{
    // "Raid (Tovan)" has its bracket at 5 and becomes "Raid ", with the space. Without a bracket
    // npos keeps the whole title.
    const std::size_t bracket = mission.title.rfind('(');  // at 0 it is the whole title
    return mission.title.substr(0, bracket == 0 ? std::string::npos : bracket);
}

int GetMostPlayers(const MissionListEntry& mission)
{
    // Only the first character counts: "4raid" gives '4' - '0' = 4.
    return mission.file.empty() ? 0 : mission.file[0] - '0';
}

MissionsOf GetCurrentCareer()
{
    return static_cast<MissionsOf>(pilot.career_faction);
}

std::string_view GetMissionFolder(int game_type)
{
    // The type is used directly as an index into the six folders, so it must be from 0 to 5.
    return kFolders[game_type];
}

std::vector<MissionListEntry> LoadMissionList(int game_type, MissionsOf missions_of)
{
    const auto file = ReadListFile(GetListFile(game_type, missions_of));
    return file ? ReadEntries(*file, missions_of) : std::vector<MissionListEntry>();
}

std::vector<MissionListEntry> LoadMissionList(int game_type)
{
    return LoadMissionList(game_type, IsSolo() ? GetCurrentCareer() : MissionsOf::Multiplayer);
}
