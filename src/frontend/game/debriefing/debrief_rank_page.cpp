// The pilot's own result: how it went, what it has earned, and who the opponents were.
#include <algorithm>
#include <utility>

#include "base/bytes.h"
#include "base/text_table.h"
#include "frontend/game/debriefing/debrief_pages.h"
#include "frontend/game/setup/setup_parts.h"
#include "frontend/pilots/statistics_rows.h"
#include "frontend/shared/selection.h"
#include "frontend/ui/fonts.h"
#include "frontend/ui/named_bitmaps.h"
#include "frontend/ui/text_numbers.h"

namespace {

// An array, because StatisticsRows takes a list of column positions. AddPlayersByRank uses its
// entry too, which keeps its numbers below those of the table.
constexpr int kValueX[] = {268};  // of the only column

enum Text {
    kTextPoints = 333,
    kTextPlace = 367,
    kTextPilots,
    kTextResult,
    kTextCompletedIn,
    kTextNotCompleted,
    kTextNewRank = 375,  // the text before it says "Demoted to", the one after it "Promoted to"
    kTextShotDownBy = 388,
    kTextTeams = 691,
};

// Puts label and value into a single cell, so the value follows its label directly instead of
// standing in the column at kValueX.
void AddLine(std::vector<RecordRow>& rows, int label, const std::string& value)
{
    rows.push_back({{{kRecordLeft, InColor(TextColor::Yellow, GetFrontText(label)) + ' ' +
                                       InColor(TextColor::Plain, value)}}});
}

// Adds a line such as "third of 5 teams", for a melee among several players.
void AddPlace(std::vector<RecordRow>& rows, const DebriefResults& results)
{
    if (IsSolo() || pilot.selection.game_type != GameType::Melee) return;
    AddLine(
        rows, kTextPlace,
        GetFrontText(kTextFirstPlace - 1 + results.own_place) + ' ' +
            InColor(TextColor::Yellow, GetFrontText(kTextOf)) + ' ' +
            InColor(TextColor::Plain, std::to_string(results.teams.size())) + ' ' +
            InColor(TextColor::Yellow, GetFrontText(results.one_each ? kTextPilots : kTextTeams)));
}

// Says whether the own team has reached its goal. A melee has its place instead, and a mission
// that is never decided gets no line.
void AddOutcome(std::vector<RecordRow>& rows)
{
    if (selection.mission.header.never_decided || pilot.selection.game_type == GameType::Melee)
        return;
    const int team = pilot.selection.team, opposite = team ^ 1;  // 0 against 1, 2 against 3
    const TeamResult& own = pilot.teams[team];
    const bool has_opponent = pilot.selection.game_type != GameType::Training;
    // Equal flags mean that both sides have won or neither has, and both cases count as no winner.
    // Training has no opposite side, so there the own flag alone decides.
    if (has_opponent && own.won == pilot.teams[opposite].won)
        AddLine(rows, kTextResult, GetFrontText(kTextNoWinner));
    else if (own.won)
        AddLine(rows, kTextResult,
                GetFrontText(kTextCompletedIn) + ' ' +
                    FormatElapsedTime(static_cast<std::uint32_t>(own.completion_seconds)) + '.');
    else
        AddLine(rows, kTextResult, GetFrontText(kTextNotCompleted));
}

void AddPromotion(std::vector<RecordRow>& rows)
{
    constexpr int kGap = 5;
    // The flag also selects the text: -1 gives 374, "Demoted to", and 1 gives 376, "Promoted to".
    // With 0 the rank is unchanged and there is no row.
    if (!pilot.promotion_flag) return;
    const std::string insignia = "rank" + std::to_string(pilot.rank);
    // The title starts to the right of the insignia, whose width depends on the rank.
    const BitmapSize size = GetNamedBitmapSize(insignia);
    rows.push_back(
        {{{.x = kRecordLeft, .text = insignia, .picture = true},
          {kRecordLeft + size.width + kGap,
           InColor(TextColor::Yellow, GetFrontText(kTextNewRank + pilot.promotion_flag)) + ' ' +
               InColor(TextColor::LightBlue, GetRankTitle(pilot.rank))}}});
    // The highest rank's insignia are taller than a line.
    rows.resize(rows.size() + static_cast<std::size_t>(size.height / kRecordPitch));
}

// Adds a row for each award of the last flight, in the order of the table below. An award without
// a picture counts as not given.
void AddAwards(std::vector<RecordRow>& rows)
{
    constexpr int kPictureGap = 10, kPictureRoom = 40;
    const CareerBlock& career = pilot.Career();
    const struct {
        int kind;
        Award award;
    } awards[] = {{kTextMeleeAward, GetMedal(career.last_melee_award)},
                  {kTextTournamentAward, GetMedal(career.last_tournament_award)},
                  {kTextMissionAward, GetCitation(career.last_mission_award)},
                  {kTextBattleAward, GetMedal(career.last_battle_award)}};
    const std::string label = GetFrontText(kTextAward);
    // Measured from the label even for rows that go without it, so that the pictures stand below
    // one another.
    const int x = kRecordLeft + MeasureText(label, kFont) + kPictureGap;
    bool labelled = false;
    for (const auto& [kind, award] : awards) {
        if (award.bitmap.empty()) continue;
        RecordRow& row = rows.emplace_back();
        // `exchange` returns the old value, so the label goes to the first award that is really
        // shown, whichever kind it is. Without awards no label appears.
        if (!std::exchange(labelled, true))
            row.cells.push_back({kRecordLeft, label, front_colors.yellow});
        row.cells.push_back({.x = x, .text = award.bitmap, .picture = true});
        row.cells.push_back(
            {x + kPictureRoom, GetFrontText(kind) + " - " + GetFrontText(award.text)});
    }
}

// Adds a line for each player with kills or shared kills, from the highest rank down.
void AddPlayersByRank(StatisticsRows& table, int heading, const LaunchResults::PerSlot& kills,
                      const LaunchResults::PerSlot& shared_kills)
{
    // Collects slot numbers rather than players, since the same number leads to the slot and to
    // both tallies.
    std::vector<std::size_t> met;
    for (std::size_t slot = 0; slot < kills.size(); ++slot)
        if (kills[slot] || shared_kills[slot]) met.push_back(slot);
    // Returns before the heading is added, so no heading stands without names.
    if (IsSolo() || met.empty()) return;
    // Stable, so players of equal rank stay in slot order: slots 0, 2 and 5 with ranks 1, 3 and 1
    // come out as 2, 0, 5.
    std::ranges::stable_sort(met, std::greater{},
                             [](std::size_t slot) { return pilot.slots[slot].rank; });
    table.AddHeader(heading);
    for (const std::size_t slot : met) {
        const LaunchSlot& player = pilot.slots[slot];
        table.rows.push_back(
            {{{kRecordLeft, GetPilotLine(player.rank, GetText(player.name)), front_colors.yellow},
              {kValueX[0], FormatKills(kills[slot], shared_kills[slot])}}});
    }
}

}  // namespace

// The functions above and the methods of StatisticsRows append to the same `rows`, so the order of
// the calls is the order on the page.
std::vector<RecordRow> MakeResultRows(const DebriefResults& results)
{
    const LaunchResults& flight = pilot.results;
    const bool training = pilot.selection.game_type == GameType::Training;
    StatisticsRows table(flight.stats, {.x = kValueX,
                                        .first_with_players = training ? 1u : 0u,
                                        .other_players = !IsSolo(),
                                        .dashes = false});
    AddPlace(table.rows, results);
    AddOutcome(table.rows);
    AddLine(table.rows, kTextPoints, std::to_string(pilot.slots[lobby.own_slot].score));
    AddPromotion(table.rows);
    AddAwards(table.rows);
    table.AddKills();
    // The kills that the pilot has scored, by victim. The second call below turns this round and
    // lists those who have shot down the pilot.
    AddPlayersByRank(table, kTextPilotsByRank, flight.slot_kills, flight.slot_shared_kills);
    table.AddKillsByCraft();
    table.AddLosses();
    AddPlayersByRank(table, kTextShotDownBy, flight.killed_by_slot, flight.shared_killed_by_slot);
    // `rows` is a member of a local object, which a plain return would copy.
    return std::move(table.rows);
}

// The table outlives the call, so the rows are made once and not in each frame. It starts out
// empty: the first call has to ask for a rebuild, and so does a call after the record has changed.
void DoDebriefRankPage(const DebriefResults& results, bool rebuild)
{
    static RecordTable table;
    if (rebuild) table = {MakeResultRows(results)};
    DrawPageHeading(GetFrontText(kTextYourResult));
    DoRecordTable(table);
}
