// The pages of the current pilot's records on the home screen, drawn only while there is a pilot. A
// page reads the record when it is told to rebuild, which it must be whenever the pilot, the career
// or the page has changed.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "frontend/ui/rects.h"

inline constexpr int kRecordLeft = 88, kRecordPitch = 15, kShownRecords = 21;
inline constexpr ScreenRect kRecordScrollBar{425, 107, 434, 433};

struct RecordCell {
    int x;
    std::string text;
    FrontColor color = kWhite;
    bool picture = false;  // the text names a bitmap
};
struct RecordRow {
    std::vector<RecordCell> cells;
    // A mission's row has an award in front of its title. A title that is too long ends in
    // `cut_mark`.
    std::string title = {};
    FrontColor title_color = kWhite;
    std::string_view cut_mark = {};
    std::string award = {};
    int award_tooltip = 0;
};

struct RecordTable {
    std::vector<RecordRow> rows;
    int first_row = 0;  // the first row on show; the scroll bar moves it
};

// Levels run from 1, the best, to 6; 0 is none. Missions earn citations, everything else medals.
struct Award {
    std::string bitmap;
    int text;  // its name
};

// ---- record_pages.cpp

void DrawPilotRecordPage(bool rebuild);                // the career in numbers
void DrawMissionRecordPage(bool rebuild);              // what was reached in each mission
std::string FormatElapsedTime(std::uint32_t seconds);  // "59:59", "25:00:00"
void DrawRecordRow(const RecordRow& row, int y);
void DrawRecordTable(RecordTable& table);

// ---- award_pages.cpp

void DrawMedalsPage(bool rebuild);
void DrawRanksPage(bool rebuild);

// ---- campaign_pages.cpp

void DrawCampaignAwardsPage(bool rebuild);
void DrawCampaignRecordPage(bool rebuild);  // the films that can be watched again

// ---- statistics_rows.cpp

std::vector<RecordRow> MakeStatisticsRows();

// ---- mission_record_page.cpp

std::vector<RecordRow> MakeMissionRecordRows();
Award GetMedal(int level);
// Returns the citation of the current career.
Award GetCitation(int level);
Award GetCitation(int level, int career);
