/*
 * Turns a block of statistics into lines of a record table, for as many columns as
 * StatisticsColumns describes. Each part picks its counts and hands AddRow, directly or through
 * AddValues, AddPlayerValues or AddRanks, a function that returns the text for one column. The
 * lines gather in `rows` in the order of the calls. MakeStatisticsRows sets up the three columns
 * of the career page, puts the career lines first and moves the finished rows out.
 */
#include "frontend/pilots/statistics_rows.h"

#include <algorithm>
#include <charconv>
#include <numeric>
#include <utility>

#include "base/text_table.h"
#include "frontend/ui/fonts.h"
#include "frontend/ui/text_numbers.h"

namespace {

enum Text {
    kTextCareerScore = 11,
    kTextMelee = 13,
    kTextCombat = 14,
    kTextTraining = 189,
    kTextCraftDestroyed = 297,
    kTextRank = 348,
    kTextProgress = 349,
    kTextKills = 350,
    kTextOfPlayers = 351,
    kTextComputerPilots = 352,
    kTextAssists = 353,
    kTextInspections = 354,
    kTextGunHits = 355,
    kTextWarheadHits = 356,
    kTextCraftByType = 358,
    kTextAverages = 359,
    kTextLosses = 360,
    kTextCraftLost = 361,
    kTextToPlayers = 362,
    kTextToComputerPilots = 363,
    kTextToHazards = 364,
    kTextToMines = 365,
    kTextToCollisions = 366,
    kTextLossesByRank = 534,
};

// Used for zeros when `dashes` is set, but whatever it says by the averages and by columns before
// `first_with_players`.
constexpr const char* kNoValue = "----";

template <class Counts>
int Sum(const Counts& counts)
{
    return std::accumulate(counts.begin(), counts.end(), 0);
}

// Nine in 4 missions are 2.25, cut to one decimal by to_chars. `missions` must be at least 1,
// which count_missions in AddAverages ensures.
std::string FormatAverage(int sum, int missions)
{
    char digits[32];
    const auto end =
        std::to_chars(std::begin(digits), std::end(digits), static_cast<double>(sum) / missions,
                      std::chars_format::fixed, 1);
    // The end pointer is needed because to_chars does not terminate the digits.
    return {digits, end.ptr};
}

std::string FormatAverageKills(int kills, int shared, int missions)
{
    // This is a free function that knows nothing of `columns_`, so two zeros give dashes even
    // where `dashes` is off.
    if (!kills && !shared) return kNoValue;
    return FormatAverage(kills, missions) + " (" + FormatAverage(shared, missions) + ')';
}

}  // namespace

// ---- Values

std::string StatisticsRows::FormatCount(int count) const
{
    // Zero gives "----" with dashes and "0" without them; other counts are the same either way.
    return count || !columns_.dashes ? std::to_string(count) : kNoValue;
}

std::string StatisticsRows::FormatKills(int kills, int shared, std::string_view gap) const
{
    // Both counts must be zero for dashes, so shared kills alone still show.
    if (!kills && !shared && columns_.dashes) return kNoValue;
    // The `::` is needed: without it the name would find this method again, and the call would
    // never end.
    return ::FormatKills(kills, shared, gap);
}

std::string StatisticsRows::FormatShare(std::int32_t hits, std::int32_t shots) const
{
    // With no shots the division below is impossible, so the answer is fixed here: dashes, or "0%"
    // where zeros are shown.
    if (shots == 0) return columns_.dashes ? kNoValue : "0%";
    // Going through unsigned to 64 bits keeps times 100 from overflowing. The fraction is dropped:
    // 5 hits from 8 shots are 500 / 8, shown as "62%".
    const auto percent =
        std::uint64_t{static_cast<std::uint32_t>(hits)} * 100 / static_cast<std::uint32_t>(shots);
    return std::to_string(percent) + '%';
}

// ---- Lines

template <class Format>
void StatisticsRows::AddRow(std::string label, FrontColor color, std::size_t first_column,
                            Format&& format)
{
    // `row` points into `rows` and would be invalid once another row is added, so `format` may
    // only return text.
    RecordRow& row = rows.emplace_back();
    row.cells.push_back({kRecordLeft, std::move(label), color});
    // The number of positions in `x` decides how many columns a line has. The counts are read with
    // the same index, so `x` must not be longer than they are.
    for (std::size_t column = first_column; column < columns_.x.size(); ++column)
        row.cells.push_back({columns_.x[column], format(column)});
}

template <class Format>
void StatisticsRows::AddValues(int text, Format&& format)
{
    AddRow(GetFrontText(text), front_colors.yellow, 0, format);
}

template <class Format>
void StatisticsRows::AddPlayerValues(int text, Format&& format)
{
    AddValues(text, [&](std::size_t column) {
        // Columns before `first_with_players` get dashes without a call to `format`; with 0 there,
        // no column is skipped.
        return column < columns_.first_with_players ? std::string(kNoValue) : format(column);
    });
}

// Adds a line for each rank that has a value, from the highest down, and a header above them.
template <class HasValue, class Format>
void StatisticsRows::AddRanks(int header, HasValue&& has_value, Format&& format)
{
    const std::size_t first = columns_.first_with_players;
    bool has_header = false;
    // Counts from kHighestRank down to 0. The test runs before the decrement, since an unsigned
    // number can't fall below zero.
    for (std::size_t rank = kHighestRank + 1; rank-- > 0;) {
        // Looks at each column that the line will show, so a rank with a count in just one of them
        // is still listed. Any number but zero turns the flag on.
        bool has_any = false;
        for (std::size_t column = first; column < columns_.x.size(); ++column)
            has_any |= has_value(column, rank);
        if (!has_any) continue;
        // The header waits for the first rank that has a value, so a part without one adds
        // nothing, not even the empty line.
        if (!std::exchange(has_header, true)) AddHeader(header, first);
        AddRow(InColor(TextColor::LightBlue, GetRankTitle(static_cast<int>(rank))), kWhite, first,
               [&](std::size_t column) { return format(column, rank); });
    }
}

void StatisticsRows::AddHeader(int text, std::size_t first_column)
{
    // The empty line separates the heading from the part above it.
    rows.emplace_back();
    RecordRow& row = rows.emplace_back();
    row.cells.push_back({kRecordLeft, GetFrontText(text), front_colors.yellow});
    // The loop runs over `heads` and not `x`, so a table without heads gets the label alone. Since
    // `x` is read with the same index, there must not be more heads than positions.
    for (std::size_t column = first_column; column < columns_.heads.size(); ++column)
        row.cells.push_back(
            {columns_.x[column], GetFrontText(columns_.heads[column]), front_colors.yellow});
}

// ---- Parts

void StatisticsRows::AddKills()
{
    AddHeader(kTextKills);
    AddValues(kTextCraftDestroyed, [&](std::size_t column) {
        return FormatKills(stats_.kills[column], Sum(stats_.type_shared_kills[column]));
    });
    // Without other players the split into players and computer pilots is left out, and the total
    // above stands by itself.
    if (columns_.other_players) {
        AddPlayerValues(kTextOfPlayers, [&](std::size_t column) {
            return FormatKills(Sum(stats_.player_kills[column]),
                               Sum(stats_.player_shared_kills[column]));
        });
        AddValues(kTextComputerPilots, [&](std::size_t column) {
            return FormatKills(Sum(stats_.computer_kills[column]),
                               Sum(stats_.computer_shared_kills[column]));
        });
    }
    AddValues(kTextAssists,
              [&](std::size_t column) { return FormatCount(Sum(stats_.type_assists[column])); });
    AddValues(kTextInspections,
              [&](std::size_t column) { return FormatCount(stats_.inspections[column]); });
    AddValues(kTextGunHits, [&](std::size_t column) {
        return FormatShare(stats_.laser_hits[column], stats_.laser_shots[column]);
    });
    AddValues(kTextWarheadHits, [&](std::size_t column) {
        return FormatShare(stats_.warhead_hits[column], stats_.warhead_shots[column]);
    });
}

void StatisticsRows::AddKillsByRank()
{
    // Full or shared kills are each enough to list a rank. The empty gap replaces the default
    // space, so that the pairs read "3(1)".
    AddRanks(
        kTextPilotsByRank,
        [&](std::size_t column, std::size_t rank) {
            return stats_.player_kills[column][rank] || stats_.player_shared_kills[column][rank];
        },
        [&](std::size_t column, std::size_t rank) {
            return FormatKills(stats_.player_kills[column][rank],
                               stats_.player_shared_kills[column][rank], "");
        });
}

void StatisticsRows::AddKillsByCraft()
{
    bool has_header = false;
    // The length of the first column is used for both tables and all their columns, so they need
    // the same number of types.
    for (std::size_t type = 0; type < stats_.type_kills[0].size(); ++type) {
        // Looks through each column of one table, also those that have no position in `x`.
        const auto has_value = [&](const CraftTypeCounts& counts) {
            return std::ranges::any_of(counts,
                                       [&](const auto& column) { return column[type] != 0; });
        };
        if (!has_value(stats_.type_kills) && !has_value(stats_.type_shared_kills)) continue;
        // The old value of the flag lets the header through once, before the first type that has
        // kills.
        if (!std::exchange(has_header, true)) AddHeader(kTextCraftByType);
        AddRow(GetFrontText(kTextCraftNames + static_cast<int>(type)), front_colors.red, 0,
               [&](std::size_t column) {
                   return FormatKills(stats_.type_kills[column][type],
                                      stats_.type_shared_kills[column][type]);
               });
    }
}

void StatisticsRows::AddAverages()
{
    // Adds single and sequence missions, 4 and 2 making 6. At least 1 comes back, so a column
    // without missions divides by 1 and not by zero.
    const auto count_missions = [&](std::size_t column) {
        return std::max(stats_.missions[column] + stats_.sequence_missions[column], 1);
    };
    AddHeader(kTextAverages);
    AddValues(kTextCraftDestroyed, [&](std::size_t column) {
        return FormatAverageKills(stats_.kills[column], Sum(stats_.type_shared_kills[column]),
                                  count_missions(column));
    });
    AddPlayerValues(kTextOfPlayers, [&](std::size_t column) {
        return FormatAverageKills(Sum(stats_.player_kills[column]),
                                  Sum(stats_.player_shared_kills[column]), count_missions(column));
    });
    AddValues(kTextComputerPilots, [&](std::size_t column) {
        return FormatAverageKills(Sum(stats_.computer_kills[column]),
                                  Sum(stats_.computer_shared_kills[column]),
                                  count_missions(column));
    });
    AddValues(kTextAssists, [&](std::size_t column) {
        const int assists = Sum(stats_.type_assists[column]);
        // The zero is caught before the division, or the column would read "0.0".
        return assists ? FormatAverage(assists, count_missions(column)) : kNoValue;
    });
}

void StatisticsRows::AddLosses()
{
    // The table keeps references to counts that have one number for each column. A further cause
    // of this kind needs only another entry.
    const struct {
        int text;
        const CategoryCount& counts;
    } kCauses[] = {{kTextToHazards, stats_.hazard_losses},
                   {kTextToMines, stats_.mine_losses},
                   {kTextToCollisions, stats_.collision_losses}};

    AddHeader(kTextLosses);
    AddValues(kTextCraftLost,
              [&](std::size_t column) { return FormatCount(stats_.losses[column]); });
    // Who shot the craft down is told only where others can fly; the total and the causes below
    // are shown in either case.
    if (columns_.other_players) {
        AddValues(kTextToPlayers, [&](std::size_t column) {
            return FormatCount(Sum(stats_.losses_to_players[column]));
        });
        AddValues(kTextToComputerPilots, [&](std::size_t column) {
            return FormatCount(Sum(stats_.losses_to_computers[column]));
        });
    }
    for (const auto& cause : kCauses)
        AddValues(cause.text,
                  [&](std::size_t column) { return FormatCount(cause.counts[column]); });
}

void StatisticsRows::AddLossesByRank()
{
    // AddRanks uses this as its test and the second function reuses it for the text, so a listed
    // rank and its numbers come from the same counts.
    const auto get_losses = [&](std::size_t column, std::size_t rank) {
        return stats_.losses_to_players[column][rank];
    };
    AddRanks(kTextLossesByRank, get_losses, [&](std::size_t column, std::size_t rank) {
        return FormatCount(get_losses(column, rank));
    });
}

// ---- The career page

namespace {

// Works on the bare rows and reads `pilot` itself, because these lines have no columns and don't
// come from StatsBlock.
void AddCareer(std::vector<RecordRow>& rows)
{
    const auto rank = static_cast<std::size_t>(pilot.rank);
    const auto add = [&](int text, const char* after_text, const std::string& value) {
        rows.push_back(
            {{{kRecordLeft, InColor(TextColor::Yellow, GetFrontText(text)) + after_text + value}}});
    };
    add(kTextCareerScore, ": ", InColor(TextColor::Plain, std::to_string(pilot.career_score)));
    add(kTextRank, " ", InColor(TextColor::LightBlue, GetRankTitle(rank)));
    // At the highest rank there is no further promotion, and so no line for progress.
    if (rank < kHighestRank)
        add(kTextProgress, " ",
            InColor(TextColor::Plain, std::to_string(pilot.promotion_progress) + '%'));
}

}  // namespace

std::vector<RecordRow> MakeStatisticsRows()
{
    // The columns hold spans of these local arrays, so `table` must not leave the function. The
    // finished rows may, as they hold their own copies of positions and texts.
    constexpr int kX[] = {218, 288, 358}, kHeads[] = {kTextTraining, kTextMelee, kTextCombat};
    StatisticsRows table(pilot.Career().stats, {.x = kX, .heads = kHeads, .first_with_players = 1});
    // This comes before the other parts so that score and rank head the page.
    AddCareer(table.rows);
    table.AddKills();
    table.AddKillsByRank();
    table.AddKillsByCraft();
    table.AddAverages();
    table.AddLosses();
    table.AddLossesByRank();
    // The move saves a copy of every row; a returned member is not moved by itself.
    return std::move(table.rows);
}
