// What the pilot has reached in each mission: a section for each game type, first of the missions
// flown alone, then of those with other players.
#include <string>
#include <utility>

#include "base/text_table.h"
#include "frontend/pilots/record_pages.h"
#include "frontend/shared/mission_lists.h"
#include "frontend/ui/text_numbers.h"
#include "profile/pilot_record.h"

namespace {

constexpr int kScoreX = 323, kResultX = 373;
constexpr int kTextSolo = 451, kTextMultiplayer = 452, kTextBest = 459, kTextScore = 460;

// What tells one section from another: which missions to list, the texts of its header, and the
// mark put behind a title that was cut.
struct Section {
    int game_type;
    MissionsOf missions_of;
    int name, result;  // texts over the first and the last column
    std::string_view cut_mark;
};

bool IsMultiplayer(const Section& section)
{
    // Any other value, such as the career from GetCurrentCareer, counts as flown alone.
    return section.missions_of == MissionsOf::Multiplayer;
}

// ---- The last column

template <class Record>
std::string FormatTime(const Record& record)
{
    constexpr int kTextNone = 535;
    // A best_time of 0 stands for no time at all and gives a text instead of 00:00.
    return record.best_time ? FormatElapsedTime(static_cast<std::uint32_t>(record.best_time))
                            : GetFrontText(kTextNone);
}

template <class Record>
std::string FormatPlace(const Record& record)
{
    // Places count from 1, and 0 means none yet. Place 1 gives kTextFirstPlace itself, place 3 the
    // text two further on.
    return record.best_place ? GetFrontText(kTextFirstPlace - 1 + record.best_place) : "---";
}

template <class Record>
std::string FormatLead(const Record& record)
{
    constexpr int kTextAhead = 719;
    // The margin is shown for a battle that was won; without a win there is no lead to name.
    if (!record.won) return "---";
    return std::to_string(record.best_margin) + ' ' + GetFrontText(kTextAhead);
}

std::string FormatProgress(const CampaignResult& record)
{
    constexpr int kTextStage = 788, kTextCompleted = 789;
    if (record.completed) return GetFrontText(kTextCompleted);
    // furthest_member counts from 0, so a value of 2 is shown as stage 3.
    return GetFrontText(kTextStage) + ' ' + std::to_string(record.furthest_member + 1);
}

// ---- Rows

class MissionRows {
public:
    explicit MissionRows(const CareerBlock& career) : career_(career) {}

    // Adds the missions of one section that have been flown. The record types differ between
    // sections, so the caller supplies how the last column is written and which kind of award a
    // level stands for.
    template <class Records, class FormatResult>
    void AddSection(const Section& section, const Records& records, FormatResult&& format_result,
                    Award (*get_award)(int))
    {
        bool has_header = false;
        for (const MissionListEntry& mission :
             LoadMissionList(section.game_type, section.missions_of)) {
            // The mission list sets the order of the rows. A mission without a record, or with one
            // that was not flown, gets no row.
            const auto* record = FindRecord(records, mission.id);
            if (!record || !WasFlown(*record)) continue;
            // The header waits for the first mission that is shown, so a section without any
            // leaves no trace. The exchange returns the old value and sets the flag, which makes
            // this happen once.
            if (!std::exchange(has_header, true)) AddHeader(section);
            RecordRow& row = AddMission(section, mission, kWhite, get_award(GetAward(*record)));
            row.cells.push_back({kScoreX, std::to_string(record->best_score)});
            row.cells.push_back({kResultX, format_result(*record)});
            // This must stay after the last use of row: AddMembers appends to rows, which may move
            // the elements and leave the reference dangling.
            if (section.game_type == GameType::Campaign) AddMembers(section, mission.id);
        }
    }

    std::vector<RecordRow> rows;

private:
    template <class Record>
    static bool WasFlown(const Record& record)
    {
        // Record types that have a flown field are judged by it, the rest by started. The choice
        // is made at compile time, so neither type needs the other's field.
        if constexpr (requires { record.flown; })
            return record.flown != 0;
        else
            return record.started != 0;
    }
    template <class Record>
    static int GetAward(const Record& record)
    {
        if constexpr (requires { record.award; })
            return record.award;
        else
            return 0;  // campaigns earn none
    }

    void AddHeader(const Section& section);
    void AddMembers(const Section& section, int campaign);
    RecordRow& AddMission(const Section& section, const MissionListEntry& mission, FrontColor color,
                          const Award& award);

    // Held by reference, so the career block must outlive this object.
    const CareerBlock& career_;
};

void MissionRows::AddHeader(const Section& section)
{
    // Adds a yellow line with a text over each of the three columns. It has no title, so its first
    // text is an ordinary cell that may run on up to the score column.
    const auto add = [&](int left, int middle, int right) {
        RecordRow& row = rows.emplace_back();
        for (const auto& [x, text] :
             {std::pair{kRecordLeft, left}, {kScoreX, middle}, {kResultX, right}})
            row.cells.push_back({x, GetFrontText(text), front_colors.yellow});
    };
    // An empty row separates the sections; the first one on the page has none above it.
    if (!rows.empty()) rows.emplace_back();
    add(IsMultiplayer(section) ? kTextMultiplayer : kTextSolo, kTextBest, kTextBest);
    add(section.name, kTextScore, section.result);
}

RecordRow& MissionRows::AddMission(const Section& section, const MissionListEntry& mission,
                                   FrontColor color, const Award& award)
{
    // The reference that is returned holds until the next row is added.
    RecordRow& row = rows.emplace_back();
    row.title = GetShownTitle(mission);
    row.title_color = color;
    row.cut_mark = section.cut_mark;
    row.award = award.bitmap;
    row.award_tooltip = award.text;
    return row;
}

// Adds the missions that were flown in a campaign. They stand in the training list.
void MissionRows::AddMembers(const Section& section, int campaign)
{
    // Members of campaigns have records of their own, kept apart from those of the training
    // missions although both are found through the same mission list.
    const auto& records = IsMultiplayer(section) ? career_.network_members : career_.solo_members;
    for (const MissionListEntry& mission :
         LoadMissionList(GameType::Training, section.missions_of)) {
        const CampaignMemberRecord* record = FindRecord(records, mission.id);
        // The campaign is compared too, because the list covers the members of all campaigns and a
        // row belongs below its own. These rows are grey and have no score or result.
        if (record && record->flown && record->campaign_id == campaign)
            AddMission(section, mission, front_colors.grey, GetCitation(record->citation));
    }
}

}  // namespace

Award GetMedal(int level)
{
    constexpr int kTextFirstMedal = 382;
    // Level 0 gives an empty award, which is drawn as nothing. Level 3 gives the bitmap medlvl3
    // and the text 382 + 3 - 1 = 384.
    return level ? Award{"medlvl" + std::to_string(level), kTextFirstMedal + level - 1} : Award{};
}

Award GetCitation(int level)
{
    // Without a career given, that of the current pilot decides which bitmaps are used.
    return GetCitation(level, pilot.career_faction);
}

Award GetCitation(int level, int career)
{
    constexpr int kTextFirstCitation = 660;
    const char* bitmap = career == Faction::Tovan ? "rcitlvl" : "citlvl";
    // The career changes the bitmap but not the text: level 2 gives rcitlvl2 for Tovan and citlvl2
    // otherwise, both with text 661. Level 0 gives no award.
    return level ? Award{bitmap + std::to_string(level), kTextFirstCitation + level - 1} : Award{};
}

std::vector<RecordRow> MakeMissionRecordRows()
{
    // Texts over the first and the last column.
    enum { kTraining = 453, kMelees, kCombat, kTournaments, kBattles, kCampaigns };
    enum { kTime = 461, kPlace, kLead = 718, kProgress = 787 };
    // A function template cannot be handed to a deduced parameter by name, so these lambdas wrap
    // the three that are. FormatProgress is an ordinary function and needs none.
    const auto time = [](const auto& record) { return FormatTime(record); };
    const auto place = [](const auto& record) { return FormatPlace(record); };
    const auto lead = [](const auto& record) { return FormatLead(record); };

    const CareerBlock& career = pilot.Career();
    MissionRows table(career);
    // The six lists are matched by position alone, with tournaments before combat, so both calls
    // below must keep this order. It is also the order of the sections on the page.
    const auto add = [&](MissionsOf of, const auto& training, const auto& melees,
                         const auto& tournaments, const auto& combat, const auto& battles,
                         const auto& campaigns) {
        using enum GameType::Code;
        // A title that is cut ends in four dots in the first two sections, and in three below.
        table.AddSection({Training, of, kTraining, kTime, "...."}, training, time, GetCitation);
        table.AddSection({Melee, of, kMelees, kPlace, "...."}, melees, place, GetMedal);
        table.AddSection({Tournament, of, kTournaments, kPlace, "..."}, tournaments, place,
                         GetMedal);
        table.AddSection({Combat, of, kCombat, kTime, "..."}, combat, time, GetCitation);
        table.AddSection({Battle, of, kBattles, kLead, "..."}, battles, lead, GetMedal);
        table.AddSection({Campaign, of, kCampaigns, kProgress, "..."}, campaigns, FormatProgress,
                         GetMedal);
    };
    add(GetCurrentCareer(), career.solo_training, career.solo_melees, career.solo_tournaments,
        career.solo_combat, career.solo_battles, career.solo_campaigns);
    add(MissionsOf::Multiplayer, career.network_training, career.network_melees,
        career.network_tournaments, career.network_combat, career.network_battles,
        career.network_campaigns);
    // A member is not moved out of a local object by itself; without the move all rows would be
    // copied.
    return std::move(table.rows);
}
