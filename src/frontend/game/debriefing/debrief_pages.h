// What the debriefing shows below its title. The pilot's own result looks at the record only when
// it is told to rebuild.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "frontend/game/debriefing/debrief_results.h"
#include "frontend/pilots/record_pages.h"
#include "frontend/ui/fonts.h"

struct CenteredLine {
    int height;  // pixels down to the next line
    std::string text;
    int font = kFont;
    FrontColor color = kWhite;
    std::string picture = {};  // behind the text
};

struct ShownPilot {
    std::string line;
    FrontColor color = kWhite;
};

// ---- debrief_team_pages.cpp

void DrawDebriefStatsPage(const DebriefResults& results, int frame);
std::vector<RecordRow> MakeFlightRows(const DebriefResults& results, int frame);
std::vector<RecordRow> MakeStandingsRows(const DebriefResults& results, int frame);
std::string GetTeamName(int team);
ShownPilot DescribePlayer(std::size_t slot, int frame);
ShownPilot DescribeComputerPilot(std::size_t group, TextColor::Code name_color = TextColor::Plain);

// ---- debrief_rank_page.cpp

void DoDebriefRankPage(const DebriefResults& results, bool rebuild);
// Makes the rows of the pilot's own result.
std::vector<RecordRow> MakeResultRows(const DebriefResults& results);

// ---- debrief_sequence_pages.cpp

// `title` is the battle's.
void DrawBattleSummaryPage(std::string_view title);
void DrawTournamentStandingsPage(std::string_view title, const DebriefResults& results, int frame);
// Shows what a campaign says after the mission.
void DoDebriefTextBox();
std::vector<CenteredLine> MakeBattleLines(std::string_view title);
std::vector<CenteredLine> MakeTournamentLines(std::string_view title, const DebriefResults& results,
                                              int frame);
void DrawPageHeading(std::string_view text);
// Draws as many of the rows as there is room for.
void DrawRecordRows(const std::vector<RecordRow>& rows, int y);
