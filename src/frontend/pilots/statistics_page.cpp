// The pilot's career in numbers: one column for training and campaigns, one for melees and
// tournaments, one for combat and battles.
#include <algorithm>
#include <charconv>
#include <numeric>
#include <utility>

#include "base/text_table.h"
#include "frontend/pilots/record_pages.h"
#include "frontend/ui/fonts.h"
#include "profile/pilot_record.h"

namespace {

// Numbers for GetFrontText. An entry without a number follows the one before it, from
// kTextProgress, 349, to kTextToCollisions, 366, so an entry put in between would shift those
// after it. kTextCraftTypes and kTextRankTitles each begin a run: a craft type or a rank is added
// to them.
enum Text {
    kTextCareerScore = 11,
    kTextMelee = 13,
    kTextCombat = 14,
    kTextCraftTypes = 21,
    kTextRankTitles = 122,
    kTextTraining = 189,
    kTextCraftDestroyed = 297,
    kTextRank = 348,
    kTextProgress,
    kTextKills,
    kTextPlayers,
    kTextComputerPilots,
    kTextAssists,
    kTextInspections,
    kTextGunHits,
    kTextWarheadHits,
    kTextPilotsByRank,
    kTextCraftByType,
    kTextAverages,
    kTextLosses,
    kTextCraftLost,
    kTextToPlayers,
    kTextToComputerPilots,
    kTextToHazards,
    kTextToGunners,
    kTextToCollisions,
    kTextLossesByRank = 534,
};

// The column number is shared by the counts in StatsBlock, the positions in kColumnX and the
// headings in AddHeader: 0 is training, 1 melees, 2 combat. Their orders must stay the same.
constexpr std::size_t kColumns = 3, kFirstPlayerColumn = 1;  // nobody else flies in training
constexpr int kColumnX[kColumns] = {218, 288, 358};
// Ranks run from 0 to 24, so a loop over them takes 25 steps.
constexpr std::size_t kHighestRank = 24;
constexpr const char* kNoValue = "----";

// The start value 0 is an int, so the sum is kept as an int whatever type the counts have.
template <class Counts>
int Sum(const Counts& counts)
{
    return std::accumulate(counts.begin(), counts.end(), 0);
}

std::string GetRankTitle(std::size_t rank)
{
    return GetFrontText(kTextRankTitles + static_cast<int>(rank));
}

// Zero gives dashes, so an empty column stands apart from one with a number.
std::string FormatCount(int count)
{
    return count ? std::to_string(count) : kNoValue;
}

// Three full kills and one shared give "3 (1)", or "3(1)" when `between` is "(". The opening
// bracket belongs to `between`, while the closing one is added here. Dashes need both counts to be
// zero: 0 and 2 still give "0 (2)".
std::string FormatKills(int kills, int shared, const char* between = " (")
{
    if (!kills && !shared) return kNoValue;
    return std::to_string(kills) + between + std::to_string(shared) + ')';
}

// Without shots there is no share to work out, and the early return also keeps the division below
// from dividing by zero.
std::string FormatShare(std::int32_t hits, std::int32_t shots)
{
    if (shots == 0) return kNoValue;
    // The counts are taken as unsigned and multiplied in 64 bits, so times 100 cannot overflow.
    // The division drops the fraction: 2 hits from 3 shots are 200 / 3, shown as "66%".
    const auto percent =
        std::uint64_t{static_cast<std::uint32_t>(hits)} * 100 / static_cast<std::uint32_t>(shots);
    return std::to_string(percent) + '%';
}

// Gives one decimal: 7 in 3 missions is "2.3". `missions` must not be zero; count_missions in
// AddAverages sees to that. The longest result, a negative int of ten digits with its decimal,
// fits the buffer easily.
std::string FormatAverage(int sum, int missions)
{
    char digits[32];
    const auto end =
        std::to_chars(std::begin(digits), std::end(digits), static_cast<double>(sum) / missions,
                      std::chars_format::fixed, 1);
    // to_chars writes no terminating zero, so the string is made from the start and the end of the
    // digits.
    return {digits, end.ptr};
}

// Ten full kills and three shared in 5 missions give "2.0 (0.6)". The dashes depend on the counts
// and not on the averages, so one kill in 30 missions still shows as "0.0 (0.0)".
std::string FormatAverageKills(int kills, int shared, int missions)
{
    if (!kills && !shared) return kNoValue;
    return FormatAverage(kills, missions) + " (" + FormatAverage(shared, missions) + ')';
}

// Collects the lines of the page in `rows`. Each public method appends its part at the end, so the
// order of the calls is the order on the page. The counts are only referred to, and the career
// must outlive the object.
class StatisticsRows {
public:
    explicit StatisticsRows(const CareerBlock& career) : stats(career.stats) {}

    void AddCareer();
    void AddKills();
    void AddKillsByRank();
    void AddKillsByCraft();
    void AddAverages();
    void AddLosses();
    void AddLossesByRank();

    std::vector<RecordRow> rows;

private:
    // A single cell from the left edge, free of the columns. The cell itself stays white; colours
    // within the line come from InColor.
    void AddLine(std::string text) { rows.push_back({{{kRecordLeft, std::move(text)}}}); }

    // A label and what format says for each column from the first one that can hold a number.
    template <class Format>
    RecordRow& AddRow(std::string label, FrontColor color, std::size_t first_column,
                      Format&& format)
    {
        // The reference holds only until the next row is added, as `rows` may then move its
        // elements. So `format` must not add rows, and a caller has to finish with the returned
        // row first.
        RecordRow& row = rows.emplace_back();
        row.cells.push_back({kRecordLeft, std::move(label), color});
        for (std::size_t column = first_column; column < kColumns; ++column)
            row.cells.push_back({kColumnX[column], format(column)});
        return row;
    }
    template <class Format>
    void AddValues(int text, Format&& format)
    {
        AddRow(GetFrontText(text), front_colors.yellow, 0, format);
    }
    template <class Format>
    void AddPlayerValues(int text, Format&& format)
    {
        // `format` is not called for the training column, so whatever the counts hold there is not
        // shown.
        AddValues(text, [&](std::size_t column) {
            return column < kFirstPlayerColumn ? std::string(kNoValue) : format(column);
        });
    }
    void AddHeader(int text, std::size_t first_column = 0);

    // From the highest rank down, those that have a value; nothing when there is none.
    template <class HasValue, class Format>
    void AddRanks(int header, HasValue&& has_value, Format&& format)
    {
        bool has_header = false;
        // The test comes before the decrement, so the body sees 24 down to 0. A plain `rank >= 0`
        // would never fail for an unsigned number.
        for (std::size_t rank = kHighestRank + 1; rank-- > 0;) {
            // Only melees and combat are asked, the two columns that AddRow fills from
            // kFirstPlayerColumn on.
            if (!has_value(kFirstPlayerColumn, rank) && !has_value(kFirstPlayerColumn + 1, rank))
                continue;
            // exchange returns the old value, so the header is added just before the first rank
            // with a value, and not at all when there is none.
            if (!std::exchange(has_header, true)) AddHeader(header, kFirstPlayerColumn);
            AddRow(InColor(kTextLightBlue, GetRankTitle(rank)), kWhite, kFirstPlayerColumn,
                   [&](std::size_t column) { return format(column, rank); });
        }
    }

    const StatsBlock& stats;
};

void StatisticsRows::AddHeader(int text, std::size_t first_column)
{
    constexpr int kHeads[kColumns] = {kTextTraining, kTextMelee, kTextCombat};
    // The empty row sets the part off from the one above.
    rows.emplace_back();
    RecordRow& row = AddRow(GetFrontText(text), front_colors.yellow, first_column,
                            [&](std::size_t column) { return GetFrontText(kHeads[column]); });
    // AddRow colours the label only; the headings in the columns would stay white.
    for (RecordCell& cell : row.cells) cell.color = front_colors.yellow;
}

void StatisticsRows::AddCareer()
{
    const auto rank = static_cast<std::size_t>(pilot.rank);
    const auto add = [&](int text, const char* after_text, const std::string& value) {
        AddLine(InColor(kTextYellow, GetFrontText(text)) + after_text + value);
    };
    add(kTextCareerScore, ": ", InColor(kTextCaller, std::to_string(pilot.career_score)));
    add(kTextRank, " ", InColor(kTextLightBlue, GetRankTitle(rank)));
    // The highest rank has no next one to make progress towards, so its line is left out.
    if (rank < kHighestRank)
        add(kTextProgress, " ",
            InColor(kTextCaller, std::to_string(pilot.promotion_progress) + '%'));
}

void StatisticsRows::AddKills()
{
    AddHeader(kTextKills);
    // The full kills have a total of their own for each column, while the shared ones are summed
    // over the craft types.
    AddValues(kTextCraftDestroyed, [&](std::size_t column) {
        return FormatKills(stats.kills[column], Sum(stats.type_shared_kills[column]));
    });
    AddPlayerValues(kTextPlayers, [&](std::size_t column) {
        return FormatKills(Sum(stats.player_kills[column]), Sum(stats.player_shared_kills[column]));
    });
    AddValues(kTextComputerPilots, [&](std::size_t column) {
        return FormatKills(Sum(stats.computer_kills[column]),
                           Sum(stats.computer_shared_kills[column]));
    });
    AddValues(kTextAssists,
              [&](std::size_t column) { return FormatCount(Sum(stats.type_assists[column])); });
    AddValues(kTextInspections,
              [&](std::size_t column) { return FormatCount(stats.inspections[column]); });
    AddValues(kTextGunHits, [&](std::size_t column) {
        return FormatShare(stats.laser_hits[column], stats.laser_shots[column]);
    });
    AddValues(kTextWarheadHits, [&](std::size_t column) {
        return FormatShare(stats.warhead_hits[column], stats.warhead_shots[column]);
    });
}

void StatisticsRows::AddKillsByRank()
{
    // A rank is listed when either count is set in melees or combat, so shared kills alone are
    // enough. The pairs are written without a space, as in "3(1)".
    AddRanks(
        kTextPilotsByRank,
        [&](std::size_t column, std::size_t rank) {
            return stats.player_kills[column][rank] || stats.player_shared_kills[column][rank];
        },
        [&](std::size_t column, std::size_t rank) {
            return FormatKills(stats.player_kills[column][rank],
                               stats.player_shared_kills[column][rank], "(");
        });
}

void StatisticsRows::AddKillsByCraft()
{
    bool has_header = false;
    // The first column sets the number of types. The other columns and the shared kills are read
    // with the same index, so they must be at least as long.
    for (std::size_t type = 0; type < stats.type_kills[0].size(); ++type) {
        // True when the type has a count in at least one of the columns of the given table; types
        // without full or shared kills get no line.
        const auto has_value = [&](const CraftTypeCounts& counts) {
            return std::ranges::any_of(counts, [&](const auto& column) { return column[type]; });
        };
        if (!has_value(stats.type_kills) && !has_value(stats.type_shared_kills)) continue;
        if (!std::exchange(has_header, true)) AddHeader(kTextCraftByType);
        AddRow(GetFrontText(kTextCraftTypes + static_cast<int>(type)), front_colors.red, 0,
               [&](std::size_t column) {
                   return FormatKills(stats.type_kills[column][type],
                                      stats.type_shared_kills[column][type]);
               });
    }
}

void StatisticsRows::AddAverages()
{
    // Single missions and those flown in a sequence count alike: 12 and 3 make 15. The minimum of
    // 1 protects the division in FormatAverage when a column has no missions.
    const auto count_missions = [&](std::size_t column) {
        return std::max(stats.missions[column] + stats.sequence_missions[column], 1);
    };
    AddHeader(kTextAverages);
    AddValues(kTextCraftDestroyed, [&](std::size_t column) {
        return FormatAverageKills(stats.kills[column], Sum(stats.type_shared_kills[column]),
                                  count_missions(column));
    });
    AddPlayerValues(kTextPlayers, [&](std::size_t column) {
        return FormatAverageKills(Sum(stats.player_kills[column]),
                                  Sum(stats.player_shared_kills[column]), count_missions(column));
    });
    AddValues(kTextComputerPilots, [&](std::size_t column) {
        return FormatAverageKills(Sum(stats.computer_kills[column]),
                                  Sum(stats.computer_shared_kills[column]), count_missions(column));
    });
    AddValues(kTextAssists, [&](std::size_t column) {
        const int assists = Sum(stats.type_assists[column]);
        // Without assists the column shows dashes instead of "0.0".
        return assists ? FormatAverage(assists, count_missions(column)) : kNoValue;
    });
}

void StatisticsRows::AddLosses()
{
    // These counts hold one number for each column, so they need no Sum, and the three lines
    // differ only in their text and their source.
    const struct {
        int text;
        const CategoryCount& counts;
    } kCauses[] = {{kTextToHazards, stats.hazard_losses},
                   {kTextToGunners, stats.gunner_losses},
                   {kTextToCollisions, stats.collision_losses}};

    AddHeader(kTextLosses);
    AddValues(kTextCraftLost,
              [&](std::size_t column) { return FormatCount(stats.losses[column]); });
    AddValues(kTextToPlayers, [&](std::size_t column) {
        return FormatCount(Sum(stats.losses_to_players[column]));
    });
    AddValues(kTextToComputerPilots, [&](std::size_t column) {
        return FormatCount(Sum(stats.losses_to_computers[column]));
    });
    for (const auto& [text, counts] : kCauses)
        AddValues(text, [&](std::size_t column) { return FormatCount(counts[column]); });
}

void StatisticsRows::AddLossesByRank()
{
    // Serves both as the test and as the value: any number but zero makes AddRanks list the rank.
    const auto get_losses = [&](std::size_t column, std::size_t rank) {
        return stats.losses_to_players[column][rank];
    };
    AddRanks(kTextLossesByRank, get_losses, [&](std::size_t column, std::size_t rank) {
        return FormatCount(get_losses(column, rank));
    });
}

}  // namespace

std::vector<RecordRow> MakeStatisticsRows()
{
    StatisticsRows table(pilot.Career());
    table.AddCareer();
    table.AddKills();
    table.AddKillsByRank();
    table.AddKillsByCraft();
    table.AddAverages();
    table.AddLosses();
    table.AddLossesByRank();
    // A member is not moved by a plain return; without the move every row would be copied.
    return std::move(table.rows);
}
