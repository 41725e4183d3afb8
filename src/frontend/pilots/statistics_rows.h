// Statistics as lines of a record table. The Register shows a career with a column for training and
// campaigns, one for melees and tournaments, and one for combat and battles; the debriefing shows
// one flight, which is counted in the first column whatever it was.
#pragma once

#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "frontend/pilots/record_pages.h"
#include "profile/pilot_record.h"

struct StatisticsColumns {
    std::span<const int> x;
    std::span<const int> heads{};      // texts; a flight has none
    std::size_t first_with_players{};  // the first column with games that have other players
    bool other_players = true;         // there are lines about other players and computer pilots
    bool dashes = true;                // dashes stand in place of zeros
};

class StatisticsRows {
public:
    StatisticsRows(const StatsBlock& stats, const StatisticsColumns& columns)
        : stats_(stats), columns_(columns)
    {
    }

    void AddKills();
    void AddKillsByRank();
    void AddKillsByCraft();
    void AddAverages();
    void AddLosses();
    void AddLossesByRank();

    // Adds an empty line and a heading.
    void AddHeader(int text, std::size_t first_column = 0);

    std::vector<RecordRow> rows;

private:
    // These add a line: a label, and what `format` returns for each column.
    template <class Format>
    void AddRow(std::string label, FrontColor color, std::size_t first_column, Format&& format);
    template <class Format>
    void AddValues(int text, Format&& format);
    template <class Format>
    void AddPlayerValues(int text, Format&& format);  // dashes where nobody else flies
    template <class HasValue, class Format>
    void AddRanks(int header, HasValue&& has_value, Format&& format);

    std::string FormatCount(int count) const;
    std::string FormatKills(int kills, int shared, std::string_view gap = " ") const;
    std::string FormatShare(std::int32_t hits, std::int32_t shots) const;

    const StatsBlock& stats_;
    const StatisticsColumns columns_;
};
