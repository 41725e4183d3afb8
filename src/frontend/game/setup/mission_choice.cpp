/*
 * Shows the selected mission and runs the popup list for choosing another, with the award reached
 * in each. OpenMissionList builds the rows and looks up the awards once, RunMissionList draws them
 * each frame and passes a clicked mission to the caller's function, and CloseMissionList removes
 * the popup and clears everything. The rows point into choices.missions, so that vector must stay
 * unchanged while the list is open.
 */
#include "frontend/game/setup/mission_choice.h"

#include <algorithm>
#include <iterator>
#include <optional>
#include <string>
#include <utility>

#include "base/text_table.h"
#include "frontend/game/setup/sequences.h"
#include "frontend/pilots/record_pages.h"
#include "frontend/shared/selection.h"
#include "frontend/ui/fonts.h"
#include "frontend/ui/front_input.h"
#include "frontend/ui/screen_parts.h"
#include "frontend/ui/widgets.h"
#include "profile/pilot_record.h"

namespace {

// ---- What was reached in a mission

template <class Records>
int GetRecordedAward(const Records& records, std::int32_t id)
{
    const auto* record = FindRecord(records, id);
    return record ? record->award : 0;
}

// Returns the level of the award for the mission in the current type of game, or 0.
int GetAwardLevel(const CareerBlock& career, std::int32_t id)
{
    const bool solo = IsSolo();
    // A generic lambda, so that the solo and network records of a game type may differ in their
    // types; only one of them is searched.
    const auto get = [&](const auto& alone, const auto& together) {
        return solo ? GetRecordedAward(alone, id) : GetRecordedAward(together, id);
    };
    switch (pilot.selection.game_type) {
        case GameType::Training:
            return get(career.solo_training, career.network_training);
        case GameType::Melee:
            return get(career.solo_melees, career.network_melees);
        case GameType::Tournament:
            return get(career.solo_tournaments, career.network_tournaments);
        case GameType::Combat:
            return get(career.solo_combat, career.network_combat);
        case GameType::Battle:
            return get(career.solo_battles, career.network_battles);
        // Campaigns end up here, so their rows show no award.
        default:
            return 0;
    }
}

struct ShownAward {
    std::string bitmap, name;
};

// Together with others both careers count: the better award shows, the tooltip names both.
ShownAward FindAward(std::int32_t id)
{
    constexpr int kTextTovan = 760, kTextKelmarin = 759;
    const std::int32_t type = pilot.selection.game_type;
    const bool medal = IsMelee(type) || type == GameType::Battle;
    ShownAward shown;
    int best = 0;
    for (const Faction::Code career : {Faction::Tovan, Faction::Kelmarin}) {
        // Alone, only the career that the pilot is flying counts.
        if (IsSolo() && career != pilot.career_faction) continue;
        const int level = GetAwardLevel(pilot.careers[career], id);
        if (level == 0) continue;
        const Award award = medal ? GetMedal(level) : GetCitation(level, career);
        // With level 3 for Tovan and 2 for Kelmarin, the Kelmarin bitmap replaces the first one
        // while the tooltip names both. At equal levels the Tovan bitmap stays, as it comes first.
        if (best == 0 || level < best) {  // 1 is the highest award
            best = level;
            shown.bitmap = award.bitmap;
        }
        if (!IsSolo()) {
            if (!shown.name.empty()) shown.name += ", ";
            shown.name += GetFrontText(career == Faction::Tovan ? kTextTovan : kTextKelmarin);
            shown.name += ": ";
        }
        shown.name += GetFrontText(award.text);
    }
    return shown;
}

// ---- The list of missions

struct ChoiceRow {
    const MissionListEntry* mission = nullptr;  // none: the heading of a section
    std::string_view section = {};
    ShownAward award = {};
};
// State of the open list, empty while it is closed. Missions and rows have to be replaced together
// because of the pointers between them.
struct {
    std::vector<MissionListEntry> missions;
    std::vector<ChoiceRow> rows;
    int first_row = 0;
} choices;

bool IsSelected(const MissionListEntry& mission)
{
    return mission.id == GetSelectedMissionId();
}

MissionRow MakeRow(const ChoiceRow& choice)
{
    if (!choice.mission)
        return {.title = choice.section, .color = front_colors.red, .heading = true};
    // Among several players a mission for one stays visible but locked. If it is the selected one,
    // yellow wins over grey, yet it is still locked.
    const bool for_one_player = !IsSolo() && GetMostPlayers(*choice.mission) == 1;
    const bool current = IsSelected(*choice.mission);
    return {.title = choice.mission->title,
            .color = current          ? front_colors.yellow
                     : for_one_player ? front_colors.grey
                                      : kWhite,
            .locked = for_one_player,
            .award = choice.award.bitmap,
            .award_tooltip = choice.award.name};
}

}  // namespace

void DrawSelectedMission()
{
    const int right = lobby.host ? 412 : 430;  // the host has the list's button at the end
    if (const MissionListEntry* mission = FindSelectedMission())
        DrawCutText(kLargeFont, mission->title, {88, 112, right, 130}, TextAlign::Left,
                    front_colors.yellow);
}

void DoMissionListButton(ScreenFrameFn choice)
{
    constexpr int kTextChoose = 684;
    if (DoImageButton({.rect = {417, 112, 434, 130},
                       .up = "dropbtnup",
                       .down = "dropbtndown",
                       .tooltip = GetFrontText(kTextChoose),
                       .id = 9,
                       .font = kLargeFont}))
        QueuePopup(std::move(choice));
}

void OpenMissionList(std::vector<MissionListEntry> missions)
{
    // The missions move in before any row is made, since the rows keep the addresses of these
    // elements.
    choices = {std::move(missions), {}, 0};
    std::string_view section;
    for (const MissionListEntry& mission : choices.missions) {
        if (mission.locked) continue;
        // Locked missions are passed over first, so a section with nothing else gets no heading.
        // Two missions in one section and one in the next give heading, mission, mission, heading,
        // mission; if the last is selected, first_row becomes 4.
        if (mission.section != section) choices.rows.push_back({.section = mission.section});
        section = mission.section;
        if (IsSelected(mission)) choices.first_row = static_cast<int>(choices.rows.size());
        choices.rows.push_back({.mission = &mission, .award = FindAward(mission.id)});
    }
    // A list that fits as a whole starts at its top, wherever the selection is.
    if (choices.rows.size() <= kShownMissions) choices.first_row = 0;
}

void CloseMissionList()
{
    // Drops keys still waiting, so that they don't act on the screen beneath.
    FlushFrontKeys();
    PopPopup();
    RemoveFromFocusRing(kMissionListBar);
    choices = {};
}

void RunMissionList(void (*choose)(const MissionListEntry& mission))
{
    std::vector<MissionRow> rows;
    std::ranges::transform(choices.rows, std::back_inserter(rows), MakeRow);
    // An empty list counts as a click outside it, so it closes at once without a choice.
    const int clicked = rows.empty() ? kOutsideList : DoMissionList(rows, choices.first_row);
    if (clicked == kNoMission) return;

    // A copy, because closing the list destroys the mission that the row points to. The choice is
    // made after closing, so that the function may switch screens or break off the battle with the
    // popup already gone.
    std::optional<MissionListEntry> chosen;
    if (clicked != kOutsideList) chosen = *choices.rows[clicked].mission;
    CloseMissionList();  // which clears the rows
    if (chosen) choose(*chosen);
}
