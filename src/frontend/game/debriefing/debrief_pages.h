// What the debriefing shows below its title. The pages only draw; the one that scrolls looks at the
// record when it is told to rebuild.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "frontend/game/debriefing/debrief_results.h"
#include "frontend/pilots/record_pages.h"
#include "frontend/ui/fonts.h"

void DrawDebriefStatsPage(const DebriefResults& results, int frame);
void DrawDebriefRankPage(const DebriefResults& results, bool rebuild);
void DrawBattleSummaryPage(std::string_view title);  // of the battle
void DrawTournamentStandingsPage(std::string_view title, const DebriefResults& results, int frame);
void DrawDebriefTextBox();  // what a campaign says after the mission

// ---- Their lines

std::vector<RecordRow> MakeFlightRows(const DebriefResults& results, int frame);
std::vector<RecordRow> MakeResultRows(const DebriefResults& results);  // the pilot's
std::vector<RecordRow> MakeStandingsRows(const DebriefResults& results, int frame);

struct CenteredLine {
    int height;  // down to the next line
    std::string text;
    int font = kFont;
    FrontColor color = kWhite;
    std::string picture = {};  // behind the text
};
std::vector<CenteredLine> MakeBattleLines(std::string_view title);
std::vector<CenteredLine> MakeTournamentLines(std::string_view title, const DebriefResults& results,
                                              int frame);

// ---- What they share

void DrawPageHeading(std::string_view text);
void DrawRecordRows(const std::vector<RecordRow>& rows, int y);  // those for which there is room
std::string FormatKills(int full, int shared, std::string_view between = "(");
std::string GetTeamName(int team);

struct ShownPilot {
    std::string line;
    FrontColor color = kWhite;
};
ShownPilot ShowPlayer(std::size_t slot, int frame);
ShownPilot ShowComputerPilot(std::size_t group, TextColor name_color = kTextCaller);
